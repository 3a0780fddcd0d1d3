#pragma once

#include <optional>
#include <span>

#include "display/settings.h"

namespace qor {

// A line from the lesson's picture to the part of the screen that it explains.
struct TutorialLine {
    IntPoint from, to;
};

struct TutorialLesson {
    const char *tab, *title, *picture;
    const char* text;  // HTML
    const char* task;  // opens the next lesson when completed; may be empty
    // On 1024x600 there are no lines, because the window is right above the console.
    PerLayout<std::optional<TutorialLine>> line = {};
};

// Indexes of the lessons.
namespace Lesson {
enum { WELCOME, BARS, TOWERS, ECONOMY, UNITS, SEND_UNITS, EDITING_PATH, UPGRADES, COUNT };
}
std::span<const TutorialLesson, Lesson::COUNT> tutorialLessons();

}  // namespace qor
