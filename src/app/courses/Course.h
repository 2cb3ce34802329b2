#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class Player;
namespace Database::game {
struct GameTables;
}

// In place of a touch: the game ends and starts again, and the player must have then what he had before.
inline constexpr std::string_view kStartAgain = "StartAgain";

struct CourseStep {
  const char* screen;               // names its picture, and the step in the log
  std::string_view touch;           // a text, a widget's name, or the operation that it calls
  double stay = 0.7;                // seconds, until what flies in has come to rest
  std::string_view meanwhile = {};  // touched as long as there is nothing else to touch
  std::string_view types = {};      // on the keyboard, after the touch
};

// A way through the game's screens that `--tour NAME` plays by touches. Notices that come between two steps are read
// and closed.
struct Course {
  std::string name;
  std::vector<CourseStep> steps;
  // What the player has already done. Without it the course begins at the first splash, else in the lobby.
  std::function<void(Player&)> prepare = {};
  std::function<void()> check = {};  // at the end; throws std::runtime_error with what is wrong
  bool isLed = false;                // by quests and tutorials, whose windows come over the screens
  bool fights = false;               // else monsters fall at once, and battles take no time
  bool isShort = true;               // takes some seconds, so that it is played after each change
};

// In a file of `courses/`, outside all functions: makes a course known.
//
//   const AddCourse shops({.name = "shops", .steps = {{"lobby", "Store"}, {"store", "UIBackButton"}}, ...});
struct AddCourse {
  explicit AddCourse(Course course);
};

// For what a course checks: the player's state as the client knows it, and what must be so.
const Database::game::GameTables& State();
void Expect(bool isSo, const std::string& otherwise);

inline constexpr std::string_view kAllCourses = "all";  // in place of a course's name
const std::vector<Course>& AllCourses();                // by their names
const Course& FindCourse(std::string_view name);        // throws std::invalid_argument with the names that there are
