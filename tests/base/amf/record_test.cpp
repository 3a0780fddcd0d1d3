#include "base/amf/record.h"

#include <gmock/gmock.h>

#include "base/amf/fields.h"

namespace qor::amf {
namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int size() const = 0;
};

struct Disc : Record, Shape {
    Disc() = default;
    Disc(int radius, std::string label) : m_radius(radius), m_label(std::move(label)) {}
    void write(Output& out) const override {
        out.writeInt(m_radius);
        out.writeText(m_label);
    }
    void read(Input& in) override {
        m_radius = in.convertTicks ? in.readInt() / 2 : in.readInt();
        m_label = in.readText();
    }
    int size() const override { return m_radius; }
    int m_radius = 0;
    std::string m_label;
};

struct Options : PlainRecord {
    void members(Members& members) override {
        members("_volume", m_volume);
        members("_muted", m_muted);
        members("_name", m_name);
        members("_place", m_place);
    }
    double m_volume = 0.5;
    bool m_muted = false;
    std::string m_name = "unnamed";
    std::shared_ptr<IntPointRecord> m_place;
};

struct Drawing : Record {
    void write(Output& out) const override {
        out.writeObjects(m_shapes);
        out.writeObject(m_options);
        out.writeValue(m_note);
    }
    void read(Input& in) override {
        m_shapes = in.readObjects<Shape>();
        m_options = in.readOptional<Options>();
        m_note = in.readValue();
    }
    std::vector<std::shared_ptr<Shape>> m_shapes;
    std::shared_ptr<Options> m_options;
    Value m_note;
};

class Records : public testing::Test {
protected:
    void SetUp() override {
        aliases().add<Disc>("test::Disc", "Disc");
        aliases().add<Options>("test.Options", "Options");
        aliases().add<Drawing>("test.Drawing", "Drawing");
    }
    void TearDown() override { aliases().reset(); }
};

TEST_F(Records, holdOthersAndKeepWhatStandsTwiceOneObject) {
    const auto disc = std::make_shared<Disc>(3, "žlutý");
    Drawing drawing;
    drawing.m_shapes = {disc, std::make_shared<Disc>(4, ""), disc};
    drawing.m_options = std::make_shared<Options>();
    drawing.m_options->m_place = std::make_shared<IntPointRecord>(IntPoint{-7, 1 << 30});
    drawing.m_note = "test.Options";

    const auto read = copy(drawing);
    ASSERT_EQ(read->m_shapes.size(), 3u);
    EXPECT_EQ(read->m_shapes[0], read->m_shapes[2]);
    EXPECT_EQ(read->m_shapes[1]->size(), 4);
    EXPECT_EQ(dynamic_cast<Disc&>(*read->m_shapes[0]).m_label, "žlutý");
    EXPECT_EQ(read->m_options->m_place->point, (IntPoint{-7, 1 << 30}));
    EXPECT_EQ(read->m_note, Value("test.Options"));

    drawing.m_options = nullptr;
    EXPECT_EQ(copy(drawing)->m_options, nullptr);
}

}  // namespace
}  // namespace qor::amf
