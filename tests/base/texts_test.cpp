/*
 * Checks the texts for dates, which are shown as an age at first and as a local date later, and
 * for durations.
 */
#include "base/texts.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace qor;

TEST(Texts, RecentDatesAreShownAsAge) {
    const double minute = 60000, hour = 60 * minute, day = 24 * hour;
    const double now = 1331000000000;
    // The pairs lie one millisecond before and exactly at a change of unit. A date in the future
    // counts as "0 minutes ago".
    const struct {
        double age;
        const char* text;
    } cases[] = {{minute - 1, "0 minutes ago"}, {minute, "1 minute ago"},        {hour - 1, "59 minutes ago"},
                 {hour, "1 hour ago"},          {day - 1, "23 hours ago"},       {day, "1 day ago"},
                 {4 * day - 1, "3 days ago"},   {-5.5 * minute, "0 minutes ago"}};
    for (const auto& c : cases) EXPECT_EQ(_dateValidator(now - c.age, now), c.text);
    // From an age of exactly four days on, the date itself is shown.
    EXPECT_EQ(_dateValidator(now - 4 * day, now), _dateFormater(now - 4 * day));
}

TEST(Texts, DatesAreShownInLocalTime) {
    const double newYear = 1325376000000;  // start of 2012 in UTC
    // EST5 is five hours behind UTC, so midnight on 1 January is still 19:00 on 31 December.
    setenv("TZ", "EST5", 1);
    tzset();
    EXPECT_EQ(_dateFormater(newYear), "31 December 2011");
    // The time zone applies to the whole process, so it must not stay set for other tests.
    unsetenv("TZ");
    tzset();
}

TEST(Texts, DurationsOmitLargerUnitsThatAreZero) {
    // Seconds are rounded down, and hours aren't split into days: 360000 / 3600 = 100.
    const struct {
        double seconds;
        const char* text;
    } cases[] = {
        {59.9, "59s"}, {60, "1m 0s"}, {3600, "1h 0m 0s"}, {3725, "1h 2m 5s"}, {360000, "100h 0m 0s"}};
    for (const auto& c : cases) EXPECT_EQ(_formatTimeInterval(c.seconds), c.text);
}
