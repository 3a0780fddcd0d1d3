#pragma once

#include <optional>
#include <span>

#include "display/settings.h"

namespace qor {

// From the lesson's picture to what it speaks of, on the screen.
struct TutorialLine {
    IntPoint from, to;
};

struct TutorialLesson {
    const char *tab, *title, *picture;
    const char* text;  // marked up
    const char* task;  // done before the next lesson comes; may be empty
    // On 1024 x 600 the window lies over half of what it would point at.
    PerLayout<std::optional<TutorialLine>> line = {};
};

// What each of them asks for, by its place.
namespace Lesson {
enum { WELCOME, BARS, TOWERS, ECONOMY, UNITS, SEND_UNITS, EDITING_PATH, UPGRADES, COUNT };
}
std::span<const TutorialLesson, Lesson::COUNT> tutorialLessons();

}  // namespace qor
