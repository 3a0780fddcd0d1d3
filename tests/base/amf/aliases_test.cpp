/*
 * Checks that an alias and a type belong to each other exclusively, and that a class can be looked
 * up by either.
 */
#include "base/amf/aliases.h"

#include <gtest/gtest.h>

namespace qor::amf {
namespace {

TEST(AliasesTest, ClassesAreFoundByAliasAndByType) {
    struct Owner {};
    struct GiveUnits {};
    Aliases aliases;
    // Repeating the same registration is allowed; only a conflicting one throws.
    for (int twice = 0; twice < 2; ++twice) aliases.add<GiveUnits>("actions.GiveUnits", "GiveUnits");
    EXPECT_EQ(aliases.find(typeid(GiveUnits))->alias, "actions.GiveUnits");
    EXPECT_EQ(aliases.find("actions.GiveUnits")->name, "GiveUnits");
    EXPECT_EQ(aliases.find("GiveUnits"), nullptr);
    EXPECT_THROW(aliases.add<Owner>("actions.GiveUnits", "Owner"), ArgumentError);
    EXPECT_THROW(aliases.add<GiveUnits>("actions.Other", "Other"), ArgumentError);
    // The refused registration must leave no entry behind.
    EXPECT_EQ(aliases.find("actions.Other"), nullptr);
}

}  // namespace
}  // namespace qor::amf
