/*
 * Tests how objects are turned into bytes and back. Disc and Drawing write their fields by
 * position, so read must take them in the order of write, whereas Options names its members and
 * can cope with absent and additional ones. The fixture registers the aliases of these types
 * before a test and resets them afterwards. The tests then make round trips with deepCopy or with
 * toBytes and fromBytes, or compare single fields with fixed bytes.
 */
#include "base/amf/record.h"

#include <gmock/gmock.h>

#include "base/amf/fields.h"
#include "base/amf/polygons.h"
#include "base/amf/queue.h"
#include "hex.h"

namespace qor::amf {
namespace {

struct Shape {
    virtual ~Shape() = default;
    virtual int size() const = 0;
};

// Record makes a Disc writable, while Shape, which doesn't derive from Record, lets Drawing keep
// it by its interface.
struct Disc : Record, Shape {
    Disc() = default;
    Disc(int radius, std::string label) : m_radius(radius), m_label(std::move(label)) {}
    void write(Output& out) const override {
        out.writeInt(m_radius);
        out.writeText(m_label);
    }
    void read(Input& in) override {
        // An integer division: 10 in the bytes becomes 5 if the flag is set. write has no
        // counterpart to it.
        m_radius = in.convertTicks ? in.readInt() / 2 : in.readInt();
        m_label = in.readText();
    }
    int size() const override { return m_radius; }
    int m_radius = 0;
    std::string m_label;
};

struct Options : NamedRecord {
    // Options supplies just this list for both writing and reading, so a name changed here changes
    // the bytes as well.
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
    // Must stay in step with write, as nothing in the bytes names the fields. The options are read
    // as optional because a Drawing without them comes back with null.
    void read(Input& in) override {
        m_shapes = in.readObjects<Shape>();
        m_options = in.readOptional<Options>();
        m_note = in.readValue();
    }
    std::vector<std::shared_ptr<Shape>> m_shapes;
    std::shared_ptr<Options> m_options;
    Value m_note;
};

class RecordTest : public testing::Test {
protected:
    void SetUp() override {
        aliases().add<Disc>("test::Disc", "Disc");
        aliases().add<Options>("test.Options", "Options");
        aliases().add<Drawing>("test.Drawing", "Drawing");
    }
    // The aliases are shared by the whole program, so those left over would reach the next test.
    void TearDown() override { aliases().reset(); }
};

TEST_F(RecordTest, ObjectThatOccursTwiceIsReadAsOneObject) {
    // The label has five letters but seven bytes in UTF-8, so a length counted in letters would
    // cut it short.
    const auto disc = std::make_shared<Disc>(3, "žlutý");
    Drawing drawing;
    drawing.m_shapes = {disc, std::make_shared<Disc>(4, ""), disc};
    drawing.m_options = std::make_shared<Options>();
    // 1 << 30 is too large for the 29-bit integers of AMF3 and must still come back exactly.
    drawing.m_options->m_place = std::make_shared<IntPointRecord>(IntPoint{-7, 1 << 30});
    // The same text as the alias of Options, so it occurs both as a class name and as a plain
    // value.
    drawing.m_note = "test.Options";

    const auto read = deepCopy(drawing);
    ASSERT_EQ(read->m_shapes.size(), 3u);
    // Compares pointers: the copy must hold one Disc in both places, not two equal ones.
    EXPECT_EQ(read->m_shapes[0], read->m_shapes[2]);
    EXPECT_EQ(read->m_shapes[1]->size(), 4);
    EXPECT_EQ(dynamic_cast<Disc&>(*read->m_shapes[0]).m_label, "žlutý");
    EXPECT_EQ(read->m_options->m_place->point, (IntPoint{-7, 1 << 30}));
    EXPECT_EQ(read->m_note, Value("test.Options"));

    drawing.m_options = nullptr;
    EXPECT_EQ(deepCopy(drawing)->m_options, nullptr);
}

TEST_F(RecordTest, NamedRecordToleratesMissingAndUnknownMembers) {
    // A GenericObject can carry any alias and members, so it can send an Options that Options
    // itself would not write.
    GenericObject sent;
    sent.alias = "test.Options";
    sent.members = {{"_volume", 1}, {"_name", nullptr}, {"_added", "later"}};
    const auto options = fromBytes<Options>(toBytes(sent));
    // The integer 1 is accepted for a double, null turns the text into "" instead of the default
    // "unnamed", and the unknown "_added" is ignored.
    EXPECT_EQ(options->m_volume, 1.0);
    EXPECT_EQ(options->m_name, "");
    EXPECT_FALSE(options->m_muted);

    // A text isn't converted to a boolean; a member of the wrong type makes the whole object
    // unreadable.
    sent.members = {{"_muted", "yes"}};
    EXPECT_THROW(fromBytes<Options>(toBytes(sent)), DataError);
}

TEST_F(RecordTest, TicksAreOnlyConvertedIfTheInputSaysSo) {
    const Disc disc(10, "");
    const Bytes bytes = toBytes(disc);
    Input file(bytes);
    // The bytes hold 10 in both cases. With the flag, Disc::read halves it to 5; deepCopy leaves
    // it at 10.
    file.convertTicks = true;
    EXPECT_EQ(file.readObject<Disc>()->m_radius, 5);
    EXPECT_EQ(deepCopy(disc)->m_radius, 10);
}

TEST_F(RecordTest, RecordsWithOtherThanTheAllowedAliasesAreRefused) {
    const AliasSet allowed{"test.Options"};
    const Bytes disc = toBytes(Disc(1, "")), options = toBytes(Options());
    Input in(disc);
    // The input keeps a pointer, so the set must outlive it.
    in.allowed = &allowed;
    EXPECT_THROW(in.readValue(), DataError);
    in = Input(options);
    // The assignment replaced the whole input, including the pointer to the set, which is
    // therefore given again.
    in.allowed = &allowed;
    EXPECT_TRUE(in.readObject<Options>());
}

TEST_F(RecordTest, NamedRecordOfAnUnknownClassIsReadAsGenericObject) {
    // Must happen before the reset, because writing a Disc needs its alias, as the last
    // expectation shows.
    const Bytes disc = toBytes(Disc(1, "")), options = toBytes(Options());
    aliases().reset();
    const auto generic = fromBytes<GenericObject>(options);
    EXPECT_EQ(generic->alias, "test.Options");
    EXPECT_EQ(*generic->members.find("_volume"), Value(0.5));
    // A Disc has no member names in its bytes, so without its class they can't be interpreted.
    EXPECT_THROW(fromBytes<Object>(disc), DataError);
    EXPECT_THROW(toBytes(Disc(1, "")), IllegalOperationError);
}

TEST_F(RecordTest, FieldsHaveTheExpectedBytes) {
    Output out;
    _serializeIntPoint({-1, 2}, out);
    _serializeVectorOfBools({true, false}, out);
    _serializeVectorOfStrings({"ab"}, out);
    _serializePoint({0.5, -2}, out);
    out.writeFloat(1.5f);
    // Numbers have a fixed size with the highest byte first, so -1 takes four bytes. A vector
    // starts with a count of four bytes, a text with a length of two.
    EXPECT_EQ(out.bytes(), hex("ffffffff00000002 000000020100 0000000100026162"
                               "3fe0000000000000c000000000000000 3fc00000"));
    Input in(out.bytes());
    EXPECT_EQ(_deserializeIntPoint(in), (IntPoint{-1, 2}));
    EXPECT_EQ(_deserializeVectorOfBools(in), (std::vector{true, false}));
    EXPECT_EQ(_deserializeVectorOfStrings(in), std::vector<std::string>{"ab"});
    EXPECT_EQ(_deserializePoint(in), (Point{0.5, -2}));
    EXPECT_EQ(in.readFloat(), 1.5f);
    // The length of a text has 16 bits, which end at 65535.
    EXPECT_THROW(out.writeText(std::string(65536, 'x')), ArgumentError);
}

TEST_F(RecordTest, PolygonsAreReadAsFieldsAndAsObjects) {
    const PseudoPolygon outline({10, 20}, {{0, 0}, {5, 0}, {5, 5}});
    Output out;
    _serializePseudoPolygon(outline, out);
    // 16 bytes for the position, 4 for the count and 3 * 16 for the corners make 68.
    EXPECT_EQ(out.bytes().size(), 68u);
    Input plain(out.bytes());
    EXPECT_EQ(_deserializePseudoPolygon(plain)._getRectangle(), outline._getRectangle());

    const auto read = deepCopy(PseudoPolygonRecord(outline));
    EXPECT_EQ(read->polygon->_getRectangle(), outline._getRectangle());
    EXPECT_EQ(read->polygon->_getAllLines().size(), 3u);

    // Written field by field, because the constructor of PseudoPolygon refuses two corners itself.
    // Bad input must lead to a DataError instead.
    Output twoCorners;
    _serializePoint({0, 0}, twoCorners);
    _serializeVectorOfPoints({{0, 0}, {5, 0}}, twoCorners);
    Input in(twoCorners.bytes());
    EXPECT_THROW(_deserializePseudoPolygon(in), DataError);

    Output rectangle;
    // Fractions are cut towards zero: 1.9 becomes 1, -1.9 becomes -1 and 10.5 becomes 10.
    _serializeRectangle(rectangle, {1.9, -1.9, 10.5, 3});
    EXPECT_EQ(rectangle.bytes(), hex("00000001 ffffffff 0000000a 00000003"));
}

TEST_F(RecordTest, QueueKeepsItsOrder) {
    Queue queue;
    for (const char* text : {"a", "b", "c"}) queue._offer(text);
    queue._removeItem("b");
    const auto read = deepCopy(queue);
    EXPECT_EQ(read->length(), 2);
    EXPECT_EQ(read->_poll(), Value("a"));
    EXPECT_EQ(read->_remove(), Value("c"));
    // On an empty queue _poll returns a default Value, whereas _remove throws.
    EXPECT_EQ(read->_poll(), Value());
    EXPECT_THROW(read->_remove(), IllegalOperationError);
}

}  // namespace
}  // namespace qor::amf
