#include "app/courses/Course.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <ranges>

static std::vector<Course>& Courses() {
  static std::vector<Course> courses;
  return courses;
}

AddCourse::AddCourse(Course course) { Courses().push_back(std::move(course)); }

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
