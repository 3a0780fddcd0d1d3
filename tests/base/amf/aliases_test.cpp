#include "base/amf/aliases.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "base/amf/fields.h"

namespace qor::amf {
namespace {

struct Owner {
    int side;
};

struct Action {
    virtual ~Action() = default;
    std::string m_said;
};

struct GiveUnits : Action {
    GiveUnits(Owner* owner, int tick, double share, const std::string& name, std::vector<int> units,
              std::shared_ptr<GridPointRecord> place) {
        m_said = fmt::format("{} {} {} '{}' {} {}", owner ? owner->side : 0, tick, share, name, units.size(),
                             place ? place->point._x : -1);
    }
};

class AliasesTest : public testing::Test {
protected:
    AliasesTest() {
        for (int twice = 0; twice < 2; ++twice)
            m_aliases.addMade<Action, GiveUnits, Owner*, int, double, const std::string&, std::vector<int>,
                              std::shared_ptr<GridPointRecord>>("actions.GiveUnits", "GiveUnits",
                                                                {"all", nullptr, nullptr});
    }
    std::string make(const std::vector<Value>& arguments) {
        return m_aliases.make<Action>("actions.GiveUnits", arguments)->m_said;
    }

    Aliases m_aliases;
    Owner m_owner{2};
};

TEST_F(AliasesTest, FindsClassesBothWays) {
    EXPECT_EQ(m_aliases.find(typeid(GiveUnits))->alias, "actions.GiveUnits");
    EXPECT_EQ(m_aliases.find("actions.GiveUnits")->name, "GiveUnits");
    EXPECT_EQ(m_aliases.find("GiveUnits"), nullptr);
    EXPECT_THROW(m_aliases.add<Owner>("actions.GiveUnits", "Owner"), ArgumentError);
    EXPECT_THROW(m_aliases.add<GiveUnits>("actions.Other", "Other"), ArgumentError);
    EXPECT_EQ(m_aliases.find("actions.Other"), nullptr);
}

TEST_F(AliasesTest, MakesObjectsFromLooseValues) {
    const auto place = std::make_shared<GridPointRecord>(GridPoint{9, 1});
    const auto units = std::make_shared<Array>(std::vector<Value>{1, 2.5});
    EXPECT_EQ(make({&m_owner, 17.9, 1, "some", units, place}), "2 17 1 'some' 2 9");
    EXPECT_EQ(make({nullptr, 3, 0.5}), "0 3 0.5 'all' 0 -1");
}

TEST_F(AliasesTest, RefusesArgumentsThatDontFit) {
    EXPECT_THROW(make({&m_owner, 17}), DataError);
    EXPECT_THROW(make({&m_owner, "17", 1}), DataError);
    EXPECT_THROW(make({&m_aliases, 17, 1}), DataError);
    EXPECT_THROW(make({&m_owner, 17, 1, "", nullptr, nullptr, 7}), DataError);
    EXPECT_THROW(make(std::vector<Value>(21)), IllegalOperationError);
    EXPECT_THROW(m_aliases.make<Owner>("actions.GiveUnits"), DataError);
    EXPECT_THROW(m_aliases.make<Action>("actions.Unknown"), DataError);
}

}  // namespace
}  // namespace qor::amf
