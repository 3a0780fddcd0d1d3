#pragma once

#include <optional>
#include <span>

#include "base/point.h"

namespace qor {

// From the lesson's picture to what it speaks of, on the screen.
struct TutorialLine {
    IntPoint from, to;
};

struct TutorialLesson {
    const char *tab, *title, *picture;
    const char* text;       // marked up
    const char* objective;  // done before the next lesson comes; may be empty
    std::optional<TutorialLine> on1024x768 = {}, on1024x912 = {}, on1280x752 = {};

    const std::optional<TutorialLine>& line() const;
};

// What each of them asks for, by its place.
namespace Lesson {
enum { WELCOME, BARS, TOWERS, ECONOMY, UNITS, SEND_UNITS, EDITING_PATH, UPGRADES };
}
std::span<const TutorialLesson> tutorialLessons();

}  // namespace qor
