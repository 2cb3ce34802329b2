#pragma once
#include "engine/SceneObject.h"

#include <optional>
#include <string>
#include <vector>

// What the command line asks for.
struct Options {
  struct Setting {
    std::string key;
    std::string value;
  };

  bool headless = false;
  bool requests = false;  // plays a day by them
  bool courses = false;   // lists them
  std::string course;     // to play by touches
  bool help = false;
  bool gallery = false;
  std::string scene;        // to walk about in
  std::optional<int> play;  // the stage to fight
  std::optional<int> seed;
  std::string party;           // raid or duel
  int players = 4;             // of the raid
  std::string name;            // to sign in by
  int days = 0;                // that the stand-in server's clock is ahead
  std::string picture;         // the file for the last frame
  std::string pictures;        // the folder for those of a tour
  std::string server;          // the address of the version document; empty for the stand-in server's
  std::optional<long> frames;  // without it the client runs until it is told to stop
  std::optional<int> random;   // minutes of random play
  std::vector<Setting> settings;

  bool IsTrial() const {
    return requests || play || random || !course.empty() || !party.empty();
  }  // with an account that nobody keeps
};

std::string Usage();

// Throws std::invalid_argument with a text for the user.
Options ReadOptions(int count, const char* const* arguments);

// Applies the settings of the device and its folders to the present world.
void ApplyDeviceSettings(const Options& options);

// Applies the settings of the managers to the first scene's trees, which hold the root object and lie outside the
// scene.
void ApplyManagerSettings(const Options& options, const std::vector<Ref<SceneObject>>& trees);
