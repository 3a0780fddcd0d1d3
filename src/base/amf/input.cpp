/*
 * Decodes big-endian numbers, texts and AMF values from a span of bytes, all of which pass through
 * readRaw(). readValue() returns simple values directly and hands objects to readBuiltIn() or
 * readInstance(), which call it again for nested values. Texts, classes and objects are numbered
 * in order of appearance, and references use these numbers, so the tables must grow in the same
 * order as in Output. They are cleared when the outermost value ends, while the memory budget
 * lasts for the whole life of the Input.
 */
#include "base/amf/input.h"

#include <algorithm>
#include <bit>

#include "base/amf/compression.h"
#include "base/amf/record.h"

namespace qor::amf {
namespace {

constexpr int MAX_DEPTH = 100;
// Limits for the memory that reading uses. Valid data need up to 14 bytes of memory for each byte.
constexpr size_t MAX_MEMORY = 64 << 20, BASE_MEMORY = 1 << 20, MEMORY_PER_BYTE = 50;

// All texts are checked when they are read, because the functions that display them need valid UTF-8.
bool isUtf8(std::span<const uint8_t> text) {
    for (size_t i = 0; i < text.size();) {
        const uint8_t first = text[i++];
        if (first < 0x80) continue;
        // The first byte tells how many bytes follow, and the mask keeps its payload bits. For E2
        // 82 AC, `more` is 2 and `code` goes from 0x2 to 0x82 to 0x20AC.
        const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
        uint32_t code = first & (0x3F >> more);
        // Must come before the loop, which reads `more` bytes without checking the end. Stray
        // continuation bytes (0x80 to 0xBF) get `more` = 1 above and fail here.
        if (first < 0xC2 || first > 0xF4 || text.size() - i < static_cast<size_t>(more)) return false;
        for (int k = 0; k < more; ++k, ++i) {
            if ((text[i] & 0xC0) != 0x80) return false;
            code = code << 6 | (text[i] & 0x3F);
        }
        // Rejects numbers stored in more bytes than they need: E0 80 80 gives 0, but three bytes
        // must give at least 0x800. Surrogates are rejected, too.
        const uint32_t least = more == 3 ? 0x10000 : more == 2 ? 0x800 : 0x80;
        if (code < least || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) return false;
    }
    return true;
}

}  // namespace

// The budget grows with the input: 1000 bytes allow 1 MiB + 50,000 bytes. From about 1.3 MB of
// input on, the limit of 64 MiB applies.
Input::Input(std::span<const uint8_t> bytes)
    : m_bytes(bytes), m_memoryLeft(std::min(MAX_MEMORY, BASE_MEMORY + MEMORY_PER_BYTE * bytes.size())) {}

// Counts how deeply values are nested. When the outermost value is complete, the destructor clears the
// reference tables.
struct Input::Nested {
    // If checkDepth() throws, m_depth is still unchanged, which is right because the destructor
    // won't run then.
    explicit Nested(Input& input) : in(input) {
        in.checkDepth(in.m_depth + 1);
        ++in.m_depth;
    }
    ~Nested() {
        if (--in.m_depth > 0) return;
        in.m_maxDepth = 0;
        in.m_texts.clear();
        in.m_traits.clear();
        in.m_objects.clear();
    }
    Input& in;
};

// Too deeply nested objects would overflow the stack when destroyed. References can nest objects, too.
void Input::checkDepth(int depth) {
    if (depth > MAX_DEPTH) throw DataError("objects are nested too deeply");
    m_maxDepth = std::max(m_maxDepth, depth);
}

std::span<const uint8_t> Input::readRaw(size_t size) {
    // Comparing with bytesLeft() avoids adding `size` to the position, which could overflow. The
    // result is a view into m_bytes, not a copy.
    if (size > bytesLeft()) throw DataError("unexpected end of data");
    m_position += size;
    return m_bytes.subspan(m_position - size, size);
}

uint8_t Input::readByte() { return readRaw(1)[0]; }

uint16_t Input::readShort() {
    const auto bytes = readRaw(2);
    return static_cast<uint16_t>(bytes[0] << 8 | bytes[1]);
}

uint32_t Input::readUint() {
    const auto bytes = readRaw(4);
    return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

float Input::readFloat() { return std::bit_cast<float>(readUint()); }

uint64_t Input::readLong() {
    // The high half needs its own statement, because C++ doesn't fix which operand of | is
    // evaluated first.
    const uint64_t high = readUint();
    return high << 32 | readUint();
}

double Input::readDouble() { return std::bit_cast<double>(readLong()); }

std::string Input::readUtf8(size_t size) {
    const auto text = readRaw(size);
    if (!isUtf8(text)) throw DataError("a text is not valid UTF-8");
    return {text.begin(), text.end()};
}

int32_t Input::readCount() {
    const int32_t count = readInt();
    if (count < 0) throw DataError("a list has a negative length");
    return count;
}

// Reads AMF's variable-length integer of 29 bits.
uint32_t Input::readNumber29() {
    // The first three bytes hold 7 bits each, and their top bit says that another byte follows. A
    // fourth byte holds 8 bits, which makes 29. For example, 0x82 0x2C is 2 << 7 | 44 = 300.
    uint32_t value = 0;
    for (int i = 0; i < 3; ++i) {
        const uint8_t byte = readByte();
        value = value << 7 | (byte & 0x7F);
        if (byte < 0x80) return value;
    }
    return value << 8 | readByte();
}

// Without this limit, a few bytes could fill the memory, for example by many references to a long text.
void Input::useMemory(size_t bytes) {
    if (bytes > m_memoryLeft) throw DataError("the data need too much memory");
    m_memoryLeft -= bytes;
}

// Reads a string, or a reference to an earlier string.
std::string Input::readShared() {
    // The low bit separates a text from a reference: 0x07 announces a text of 3 bytes, 0x02 refers
    // to m_texts[1].
    const uint32_t head = readNumber29();
    if (head & 1) {
        std::string text = readUtf8(head >> 1);
        // Output gives the empty text no index either. Storing it here would shift all later
        // references.
        if (!text.empty()) m_texts.push_back(text);
        return text;
    }
    if (head >> 1 >= m_texts.size()) throw DataError("a reference to an unknown text");
    const std::string& text = m_texts[head >> 1];
    useMemory(text.size());
    return text;
}

Value Input::readValue() {
    const Nested nested(*this);
    useMemory(sizeof(Value));
    const uint8_t marker = readByte();
    switch (marker) {
        case 0x00:
            return Undefined{};
        case 0x01:
            return nullptr;
        case 0x02:
            return false;
        case 0x03:
            return true;
        case 0x04:
            // Moves bit 28 into the sign bit and back, so that 0x1FFFFFFF becomes -1.
            return static_cast<int32_t>(readNumber29() << 3) >> 3;
        case 0x05:
            return readDouble();
        case 0x06:
            return readShared();
        case 0x07:
        case 0x08:
        case 0x09:
        case 0x0A:
        case 0x0B:
        case 0x0C:
        case 0x0D:
        case 0x0E:
        case 0x0F:
        case 0x10:
        case 0x11:
            break;
        default:
            throw DataError("unknown AMF type " + std::to_string(marker));
    }

    const uint32_t head = readNumber29();
    if (!(head & 1)) {
        if (head >> 1 >= m_objects.size()) throw DataError("a reference to an unknown object");
        const Read& read = m_objects[head >> 1];
        // The slot stays empty until its object is complete, so an empty slot means that the
        // reference lies inside the object it refers to.
        if (!read.object) throw DataError("an object contains itself");
        checkDepth(m_depth + read.levels);
        // The object is shared, not copied, but its full size is charged again. So objects that
        // each hold the previous one twice double the charge at each level and soon use up the
        // budget.
        useMemory(read.size);
        return read.object;
    }
    const size_t slot = m_objects.size(), position = m_position, memoryLeft = m_memoryLeft;
    useMemory(sizeof(GenericObject));
    // Takes the slot before the contents are read, because nested objects must get higher indexes.
    // They also may reallocate the vector, so the slot is kept as an index.
    m_objects.emplace_back();
    // Restarts the maximum at the current depth, to measure only this object. An array at depth 3
    // that holds only numbers reaches depth 4, so its `levels` is 1. The outer maximum is merged
    // back below.
    const int outerMaxDepth = std::exchange(m_maxDepth, m_depth);
    std::shared_ptr<Object> object = marker == 0x0A ? readInstance(head) : readBuiltIn(marker, head >> 1);
    m_objects[slot] = {object, m_maxDepth - m_depth, m_position - position + memoryLeft - m_memoryLeft};
    m_maxDepth = std::max(m_maxDepth, outerMaxDepth);
    return object;
}

Bytes Input::readCompressed() {
    Bytes bytes = decompress(readObject<ByteArray>()->bytes, m_memoryLeft);
    // Charges the unpacked size, so that many small ByteArrays with large contents share one
    // budget.
    useMemory(bytes.size());
    return bytes;
}

// Reads an object of a type that AMF defines, such as a date or an array. `count` is the number of its items,
// or of its bytes for texts and ByteArrays.
std::shared_ptr<Object> Input::readBuiltIn(uint8_t marker, uint32_t count) {
    const auto checkCount = [&](size_t itemSize) {
        // Dividing avoids an overflow of count * itemSize. With 7999 bytes left, 1000 doubles are
        // refused because 7999 / 8 is 999.
        if (count > bytesLeft() / itemSize) throw DataError("a list is longer than the data");
    };
    const auto readNumbers = [&]<class Vector>(std::shared_ptr<Vector> vector, auto read) {
        vector->fixed = readBool();
        // Must come before resize(), which would otherwise allocate whatever size the data claim.
        checkCount(sizeof vector->items[0]);
        vector->items.resize(count);
        for (auto& item : vector->items) item = (this->*read)();
        return vector;
    };
    const auto readItems = [&](std::vector<Value>& items) {
        checkCount(1);
        for (uint32_t i = 0; i < count; ++i) items.push_back(readValue());
    };

    switch (marker) {
        case 0x07:
        case 0x0B: {
            const auto xml = std::make_shared<Xml>();
            xml->text = readUtf8(count);
            xml->document = marker == 0x07;
            return xml;
        }
        case 0x08:
            return std::make_shared<Date>(readDouble());
        case 0x09: {
            const auto array = std::make_shared<Array>();
            // The named members come before the items, although the number of items is already in
            // the head.
            readNamed(array->named);
            readItems(array->items);
            return array;
        }
        case 0x0C: {
            const auto bytes = readRaw(count);
            return std::make_shared<ByteArray>(Bytes(bytes.begin(), bytes.end()));
        }
        case 0x0D:
            return readNumbers(std::make_shared<IntVector>(), &Input::readInt);
        case 0x0E:
            return readNumbers(std::make_shared<UintVector>(), &Input::readUint);
        case 0x0F:
            return readNumbers(std::make_shared<RealVector>(), &Input::readDouble);
        case 0x10: {
            const auto vector = std::make_shared<ObjectVector>();
            vector->fixed = readBool();
            vector->type = readShared();
            readItems(vector->items);
            return vector;
        }
        // Only 0x11 gets here, because readValue() rejects unknown markers and sends 0x0A to
        // readInstance().
        default: {
            const auto dictionary = std::make_shared<Dictionary>();
            dictionary->weak = readBool();
            checkCount(2);
            for (uint32_t i = 0; i < count; ++i) {
                // The key is read in its own statement, so that it is surely read before the
                // value.
                Value key = readValue();
                dictionary->entries.emplace_back(std::move(key), readValue());
            }
            return dictionary;
        }
    }
}

// Reads an object of a class that AMF itself doesn't define. If the class is unknown, returns a
// GenericObject.
std::shared_ptr<Object> Input::readInstance(uint32_t head) {
    const std::shared_ptr<const Traits> traits = readTraits(head);
    const bool isAllowed = !allowed || allowed->contains(traits->alias);
    const Aliases::Entry* entry = isAllowed ? aliases().find(traits->alias) : nullptr;
    std::shared_ptr<Object> object = entry && entry->create ? entry->create() : nullptr;

    if (traits->isRecord) {
        auto* record = dynamic_cast<Record*>(object.get());
        // An unknown record can't become a GenericObject: its fields have no names or types in the
        // data, so there is no way to find its end.
        if (!record) throw DataError("'" + traits->alias + "' isn't the alias of a record");
        record->read(*this);
        return object;
    }

    // A known class that isn't a NamedRecord also ends up as a GenericObject if the data describe
    // it by names.
    auto* plain = dynamic_cast<NamedRecord*>(object.get());
    const auto generic = plain ? nullptr : std::make_shared<GenericObject>();
    NamedValues read;
    NamedValues& values = plain ? read : generic->members;
    for (const std::string& name : traits->names) {
        // The data hold the names once per class, but each object gets its own copies, so each
        // object is charged for them.
        useMemory(name.size());
        values.emplace_back(name, readValue());
    }
    if (traits->dynamic) readNamed(values);
    if (plain) {
        Members members(values, false);
        plain->members(members);
        return object;
    }
    useMemory(traits->alias.size());
    generic->alias = traits->alias;
    // Members from this index on are the dynamic ones. Output::writeInstance() uses it to split
    // them again.
    generic->sealed = traits->names.size();
    generic->dynamic = traits->dynamic;
    return generic;
}

// Reads the description of a class, or a reference to an earlier description.
std::shared_ptr<const Input::Traits> Input::readTraits(uint32_t head) {
    // Bit 1 is 0 for a reference, whose index starts at bit 2: 0x05 refers to m_traits[1].
    // Otherwise bits 2 and 3 are flags and the number of names follows, so 0x23 describes a class
    // with 2 names and no flags.
    if (!(head & 2)) {
        if (head >> 2 >= m_traits.size()) throw DataError("a reference to an unknown class");
        return m_traits[head >> 2];
    }
    const auto traits = std::make_shared<Traits>();
    traits->isRecord = head & 4;
    traits->dynamic = head & 8;
    traits->alias = readShared();
    const uint32_t count = traits->isRecord ? 0 : head >> 4;
    // Each name takes at least one byte, so a larger count can't be valid.
    if (count > bytesLeft()) throw DataError("a list is longer than the data");
    for (uint32_t i = 0; i < count; ++i) traits->names.push_back(readShared());
    m_traits.push_back(traits);
    return traits;
}

// Reads pairs of a name and a value, up to an empty name.
void Input::readNamed(NamedValues& named) {
    for (std::string name = readShared(); !name.empty(); name = readShared()) {
        Value value = readValue();
        named.emplace_back(std::move(name), std::move(value));
    }
}

}  // namespace qor::amf
