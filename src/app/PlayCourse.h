#pragma once
#include "app/Options.h"
#include "app/courses/Course.h"

#include <functional>
#include <string>

// Plays a course with servers and a new account of its own, as fast as it goes where nobody looks. Throws where a step
// can't be done, with what is on the screen instead, and where the log has an error.
void PlayCourse(const Course& course, const Options& options, const std::string& dataFolder,
                const std::function<bool()>& isToldToStop);
// Plays all of them one after the other. Throws too where they leave out a screen that players can reach.
void PlayAllCourses(const Options& options, const std::string& dataFolder, const std::function<bool()>& isToldToStop);
