#include "app/courses/Course.h"

#include "core/DataManager.h"
#include "core/Global.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>

static std::vector<Course>& Courses() {
  static std::vector<Course> courses;
  return courses;
}

AddCourse::AddCourse(Course course) { Courses().push_back(std::move(course)); }

const Database::game::GameTables& State() { return *Global::DataManager()->GameDataTable(); }

void Expect(bool isSo, const std::string& otherwise) {
  if (!isSo) throw std::runtime_error(otherwise);
}

const std::vector<Course>& AllCourses() {
  std::ranges::sort(Courses(), {}, &Course::name);
  return Courses();
}

const Course& FindCourse(std::string_view name) {
  const auto& all = AllCourses();
  const auto found = std::ranges::find(all, name, &Course::name);
  if (found != all.end()) return *found;
  const auto names = all | std::views::transform(&Course::name);
  throw std::invalid_argument(fmt::format("There is no course {}, but: {}.", name, fmt::join(names, ", ")));
}
