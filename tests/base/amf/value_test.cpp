/*
 * Checks the AMF encoding of values against fixed bytes. The first test reads a list with many
 * kinds of values, and the second builds such a list, compares its bytes and then reads and writes
 * them once more. The others cover what depends on earlier output: references between values,
 * descriptions of classes, and objects that contain themselves. There is no fixture, so the test
 * that registers an alias also has to reset it.
 */
#include <gmock/gmock.h>

#include "base/amf/fields.h"
#include "hex.h"

namespace qor::amf {
namespace {

using testing::ElementsAre;

template <class T, class... Args>
std::shared_ptr<T> with(Args&&... args) {
    return std::make_shared<T>(std::forward<Args>(args)...);
}

// The bytes were written by another library for AMF.
TEST(ValueTest, DataOfAnotherLibraryAreRead) {
    const Bytes bytes = hex(
        "093d01 03 02 0400 04ffffffff 047f 048100 04ff7f 04818000 04ffff7f 0480c08000 04bfffffff 04c0808000"
        "0541b0000000000000 053ff8000000000000 0601 060968656164 060dc5be6c75c5a5 0600"
        "0801426d1a94a2000000 0802 0c07 0102ff 0905 0361 060362 0203 01 0401 0402"
        "0d0500000000017fffffff 0e030080000000 0f05003fe0000000000000c000000000000000"
        "0a0b01 096e616d65 0600 0b636f756e74 0403 01 0a0e"
        "0a074f636f6d2e7a617276696e2e7574696c732e6d6174682e656c656d656e742e47726964506f696e74 "
        "0000000300000004"
        "0a05 0000000500000006 0a01 0b6f74686572 01 01");
    Input in(bytes);
    const auto list = in.readObject<Array>();
    // A length misread somewhere would leave bytes over or run out of them.
    EXPECT_EQ(in.bytesLeft(), 0u);

    const std::vector<Value>& items = list->items;
    ASSERT_EQ(items.size(), 30u);
    // The integers lie on both sides of the points where AMF3 needs another byte: 127 and 128,
    // 16383 and 16384, 2097151 and 2097152. 268435455 and -268435456 are the bounds of its 29
    // bits, so 268435456 arrives as a double.
    EXPECT_THAT(std::vector(items.begin(), items.begin() + 18),
                ElementsAre(true, false, 0, -1, 127, 128, 16383, 16384, 2097151, 2097152, 268435455,
                            -268435456, 268435456.0, 1.5, "", "head", "žluť", "head"));
    EXPECT_EQ(items[18].object<Date>()->milliseconds, 1e12);
    EXPECT_EQ(items[18], items[19]);
    EXPECT_EQ(items[20].object<ByteArray>()->bytes, (Bytes{1, 2, 255}));
    EXPECT_THAT(items[21].object<Array>()->items, ElementsAre(1, 2));
    // An array has two parts, values by position and values by name, and both must be filled from
    // the same object.
    EXPECT_EQ(items[21].object<Array>()->named, (NamedValues{{"a", "b"}, {"žluť", true}}));
    // Elements of integer vectors have full 32 bits, so these exceed what a single integer value
    // can hold.
    EXPECT_THAT(items[22].object<IntVector>()->items, ElementsAre(1, 2147483647));
    EXPECT_THAT(items[23].object<UintVector>()->items, ElementsAre(2147483648u));
    EXPECT_THAT(items[24].object<RealVector>()->items, ElementsAre(0.5, -2));
    EXPECT_EQ(items[25].object<GenericObject>()->members, (NamedValues{{"name", "head"}, {"count", 3}}));
    EXPECT_EQ(items[25], items[26]);
    EXPECT_EQ(items[28].object<GridPointRecord>()->point, (GridPoint{5, 6}));
    EXPECT_EQ(items[29].object<GenericObject>()->members, (NamedValues{{"other", nullptr}}));
}

// Mixes plain fields with AMF values: writeText puts the length and the letters directly into the
// record, whereas writeValue can refer to an equal text written earlier.
struct Wave : Record {
    void write(Output& out) const override {
        out.writeInt(7);
        out.writeText("head");
        out.writeValue("head");
        out.writeObjects(m_items);
    }
    // The expectations in here run when the second test below reads its expected bytes, so the
    // plain fields are checked too.
    void read(Input& in) override {
        EXPECT_EQ(in.readInt(), 7);
        EXPECT_EQ(in.readText(), "head");
        EXPECT_EQ(in.readValue(), Value("head"));
        m_items = in.readObjects<Object>();
    }
    std::vector<std::shared_ptr<Object>> m_items;
};

// The expected bytes were written by another library for AMF.
TEST(ValueTest, ValuesHaveTheSameBytesAsInAnotherLibrary) {
    aliases().add<Wave>("test.Wave", "Wave");
    const auto gun = with<GenericObject>();
    gun->alias = "test.Gun";
    gun->dynamic = false;
    // The number of members, counted from the front, that belong to the description of the class.
    // Here that is both, and as the object isn't dynamic, no more may follow.
    gun->sealed = 2;
    gun->members = {{"range", 5}, {"name", "head"}};
    // The same class but another object: the description of the class can be shared, the values
    // can't.
    const auto otherGun = with<GenericObject>(*gun);
    otherGun->members[0].second = 6;
    const auto both = with<GenericObject>();
    both->alias = "test.Both";
    // Only "range" belongs to the class; "more" is an additional member of this one object.
    both->sealed = 1;
    both->members = {{"range", 1}, {"more", nullptr}};
    const auto document = with<Xml>();
    document->text = "<a/>";
    document->document = true;
    const auto xml = with<Xml>();
    xml->text = "<b/>";
    const auto guns = with<ObjectVector>(std::vector<Value>{gun, nullptr});
    guns->type = "test.Gun";
    const auto dictionary = with<Dictionary>();
    dictionary->weak = true;
    // A key can be an object, and Undefined has to stay distinct from null.
    dictionary->entries = {{"head", 1}, {otherGun, Undefined{}}};
    const auto wave = with<Wave>();
    // A negative coordinate and one beyond 29 bits, in records that write their coordinates
    // differently.
    wave->m_items = {gun, with<GridPointRecord>(GridPoint{-3, 4}),
                     with<IntPointRecord>(IntPoint{5, 1 << 29})};
    const auto collection = with<ArrayCollection>();
    collection->source = with<Array>(std::vector<Value>{"x"});

    const Bytes expected = hex(
        "091b01 00 0a23 11746573742e47756e 0b72616e6765 096e616d65 0405 060968656164 0a01 0406 0606"
        "0a1b 13746573742e426f7468 02 0401 096d6f7265 01 01 07093c612f3e 0b093c622f3e 10050000 0a02 01"
        "110501 0606 0401 0a04 00 0a07 13746573742e57617665 00000007 000468656164 0606 00000003 0a02"
        "0a07 4f636f6d2e7a617276696e2e7574696c732e6d6174682e656c656d656e742e47726964506f696e74 fffffffd "
        "00000004"
        "0a23 4d636f6d2e7a617276696e2e7574696c732e6d6174682e656c656d656e742e496e74506f696e74 055f78 055f79"
        "0405 0541c0000000000000 0a10"
        "0a07 43666c65782e6d6573736167696e672e696f2e4172726179436f6c6c656374696f6e 090301 060378 060c 0a02");
    // gun occurs again in the vector, in the wave and at the end, wave follows itself, and
    // "test.Wave" was used as a class name before. These repetitions must become references.
    EXPECT_EQ(toBytes(with<Array>(std::vector<Value>{Undefined{}, gun, otherGun, both, document, xml, guns,
                                                     dictionary, wave, wave, collection, "test.Wave", gun})),
              expected);
    // Equal bytes after reading and writing show that details such as weak, document and sealed
    // survive.
    EXPECT_EQ(toBytes(Input(expected).readValue()), expected);
    aliases().reset();
}

TEST(ValueTest, OutermostValuesDoNotReferToEarlierValues) {
    Output out;
    out.writeValue("ab");
    out.writeInt(-2);
    out.writeValue("ab");
    // The second "ab" is written in full, as references don't reach beyond an outermost value. The
    // integer between them is a plain field of four bytes.
    EXPECT_EQ(out.bytes(), hex("06056162 fffffffe 06056162"));
}

TEST(ValueTest, ClassesWithSimilarMemberNamesAreDistinguished) {
    GenericObject two, one;
    two.dynamic = one.dynamic = false;
    two.members = {{"a", 1}, {"b", 2}};
    // The length is given because the text would otherwise end at its zero byte. Joined by a zero
    // byte, the names "a" and "b" would give this same text, so a writer that compared classes in
    // that way would confuse them.
    one.members = {{std::string("a\0b", 3), 3}};
    two.sealed = 2;
    one.sealed = 1;
    const auto list = with<Array>(std::vector<Value>{with<GenericObject>(two), with<GenericObject>(one)});
    const Bytes bytes = toBytes(list);
    EXPECT_EQ(Input(bytes).readObject<Array>()->items[1].object<GenericObject>()->members, one.members);
}

TEST(ValueTest, WritingAnObjectThatContainsItselfThrows) {
    const auto array = with<Array>();
    array->items = {array};
    // An object may occur repeatedly, but not within itself.
    EXPECT_THROW(toBytes(array), IllegalOperationError);
    // Breaks the cycle of shared pointers, which would otherwise keep the array alive for ever.
    array->items.clear();
}

}  // namespace
}  // namespace qor::amf
