#pragma once

#include <optional>
#include <span>

#include "display/settings.h"

namespace qor {

// A line from the picture of a lesson to the part of the screen that the lesson explains.
struct TutorialLine {
    IntPoint from, to;
};

struct TutorialLesson {
    const char *tab, *title, *picture;
    const char* text;  // HTML
    const char* task;  // what the player must do to reach the next lesson; may be empty
    PerLayout<std::optional<TutorialLine>> line = {};
};

namespace Lesson {
enum { WELCOME, BARS, TOWERS, ECONOMY, UNITS, SEND_UNITS, EDITING_PATH, UPGRADES, COUNT };
}
std::span<const TutorialLesson, Lesson::COUNT> tutorialLessons();

}  // namespace qor
