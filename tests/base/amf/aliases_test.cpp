#include "base/amf/aliases.h"

#include <gtest/gtest.h>

namespace qor::amf {
namespace {

struct Owner {};
struct Action {};

TEST(AliasesTest, FindsClassesBothWays) {
    Aliases table;
    for (int twice = 0; twice < 2; ++twice) table.add<Action>("actions.Action", "Action");
    EXPECT_EQ(table.find(typeid(Action))->alias, "actions.Action");
    EXPECT_EQ(table.find("actions.Action")->name, "Action");
    EXPECT_EQ(table.find("Action"), nullptr);
    EXPECT_THROW(table.add<Owner>("actions.Action", "Owner"), ArgumentError);
    EXPECT_THROW(table.add<Action>("actions.Other", "Other"), ArgumentError);
    EXPECT_EQ(table.find("actions.Other"), nullptr);
}

}  // namespace
}  // namespace qor::amf
