#include "base/amf/input.h"

#include <algorithm>
#include <bit>

#include "base/amf/record.h"
#include "base/amf/zip.h"

namespace qor::amf {
namespace {

constexpr int nestingLimit = 100;
constexpr size_t memoryLimit = 64 << 20, memoryOfSmallest = 1 << 20;
constexpr size_t memoryOfByte = 50;  // honest data take at most 14

// No text from outside may be anything but UTF-8: whatever shows it relies on that.
bool isUtf8(std::span<const uint8_t> text) {
    for (size_t i = 0; i < text.size();) {
        const uint8_t first = text[i++];
        if (first < 0x80) continue;
        const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
        uint32_t code = first & (0x3F >> more);
        if (first < 0xC2 || first > 0xF4 || text.size() - i < static_cast<size_t>(more)) return false;
        for (int k = 0; k < more; ++k, ++i) {
            if ((text[i] & 0xC0) != 0x80) return false;
            code = code << 6 | (text[i] & 0x3F);
        }
        const uint32_t least = more == 3 ? 0x10000 : more == 2 ? 0x800 : 0x80;
        if (code < least || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000)) return false;
    }
    return true;
}

}  // namespace

Input::Input(std::span<const uint8_t> bytes)
    : m_bytes(bytes), m_memoryLeft(std::min(memoryLimit, memoryOfSmallest + memoryOfByte * bytes.size())) {}

// The outermost value clears the tables when it is done, also when it fails.
struct Input::Nested {
    explicit Nested(Input& input) : in(input) {
        in.reach(in.m_depth + 1);
        ++in.m_depth;
    }
    ~Nested() {
        if (--in.m_depth > 0) return;
        in.m_deepest = 0;
        in.m_texts.clear();
        in.m_traits.clear();
        in.m_objects.clear();
    }
    Input& in;
};

// References count as what they stand for: a chain of them would end the stack when it is freed, and a record
// copies the list to which it refers.
void Input::reach(int depth) {
    if (depth > nestingLimit) throw DataError("records nested too deep");
    m_deepest = std::max(m_deepest, depth);
}

std::span<const uint8_t> Input::readRaw(size_t size) {
    if (size > left()) throw DataError("the data end too early");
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
    const uint64_t high = readUint();
    return high << 32 | readUint();
}

double Input::readDouble() { return std::bit_cast<double>(readLong()); }

std::string Input::readUtf8(size_t size) {
    const auto text = readRaw(size);
    if (!isUtf8(text)) throw DataError("a text that is no UTF-8");
    return {text.begin(), text.end()};
}

int32_t Input::readCount() {
    const int32_t count = readInt();
    if (count < 0) throw DataError("a list of less than nothing");
    return count;
}

uint32_t Input::readNumber29() {
    uint32_t value = 0;
    for (int i = 0; i < 3; ++i) {
        const uint8_t byte = readByte();
        value = value << 7 | (byte & 0x7F);
        if (byte < 0x80) return value;
    }
    return value << 8 | readByte();
}

// Few bytes can mean much, in memory and work: small objects, references to long texts.
void Input::charge(size_t bytes) {
    if (bytes > m_memoryLeft) throw DataError("data that take too much memory");
    m_memoryLeft -= bytes;
}

std::string Input::readShared() {
    const uint32_t head = readNumber29();
    if (head & 1) {
        std::string text = readUtf8(head >> 1);
        if (!text.empty()) m_texts.push_back(text);
        return text;
    }
    if (head >> 1 >= m_texts.size()) throw DataError("a reference to a text that never came");
    const std::string& text = m_texts[head >> 1];
    charge(text.size());
    return text;
}

Value Input::readValue() {
    const Nested nested(*this);
    charge(sizeof(Value));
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
            throw DataError("no kind of value has the number " + std::to_string(marker));
    }

    const uint32_t head = readNumber29();
    if (!(head & 1)) {
        if (head >> 1 >= m_objects.size()) throw DataError("a reference to an object that never came");
        const Read& read = m_objects[head >> 1];
        if (!read.object) throw DataError("an object that holds itself");
        reach(m_depth + read.levels);
        charge(read.size);
        return read.object;
    }
    const size_t slot = m_objects.size(), position = m_position, memoryLeft = m_memoryLeft;
    charge(sizeof(GenericObject));
    m_objects.emplace_back();
    const int deepest = std::exchange(m_deepest, m_depth);
    std::shared_ptr<Object> object = marker == 0x0A ? readInstance(head) : readBuiltIn(marker, head >> 1);
    m_objects[slot] = {object, m_deepest - m_depth, m_position - position + memoryLeft - m_memoryLeft};
    m_deepest = std::max(m_deepest, deepest);
    return object;
}

Bytes Input::readPacked() {
    Bytes bytes = unpack(readObject<ByteArray>()->bytes, m_memoryLeft);
    charge(bytes.size());
    return bytes;
}

// `count` is the number of items, or of bytes.
std::shared_ptr<Object> Input::readBuiltIn(uint8_t marker, uint32_t count) {
    const auto checkCount = [&](size_t itemSize) {
        if (count > left() / itemSize) throw DataError("a list longer than the data");
    };
    const auto readNumbers = [&]<class Vector>(std::shared_ptr<Vector> vector, auto read) {
        vector->fixed = readBool();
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
        default: {
            const auto dictionary = std::make_shared<Dictionary>();
            dictionary->weak = readBool();
            checkCount(2);
            for (uint32_t i = 0; i < count; ++i) {
                Value key = readValue();
                dictionary->entries.emplace_back(std::move(key), readValue());
            }
            return dictionary;
        }
    }
}

std::shared_ptr<Object> Input::readInstance(uint32_t head) {
    const std::shared_ptr<const Traits> traits = readTraits(head);
    const bool isAllowed = !allowed || allowed->contains(traits->alias);
    const Aliases::Entry* entry = isAllowed ? aliases().find(traits->alias) : nullptr;
    std::shared_ptr<Object> object = entry && entry->make ? entry->make() : nullptr;

    if (traits->selfWriting) {
        auto* record = dynamic_cast<Record*>(object.get());
        if (!record) throw DataError("'" + traits->alias + "' is no record that can be read here");
        record->read(*this);
        return object;
    }

    // An object of a class that isn't known can still be read, as what it says of itself.
    auto* plain = dynamic_cast<PlainRecord*>(object.get());
    const auto generic = plain ? nullptr : std::make_shared<GenericObject>();
    Named read;
    Named& values = plain ? read : generic->members;
    for (const std::string& name : traits->names) {
        charge(name.size());
        values.emplace_back(name, readValue());
    }
    if (traits->dynamic) readNamed(values);
    if (plain) {
        Members members(values, false);
        plain->members(members);
        return object;
    }
    charge(traits->alias.size());
    generic->alias = traits->alias;
    generic->sealed = traits->names.size();
    generic->dynamic = traits->dynamic;
    return generic;
}

std::shared_ptr<const Input::Traits> Input::readTraits(uint32_t head) {
    if (!(head & 2)) {
        if (head >> 2 >= m_traits.size()) throw DataError("a reference to a class that never came");
        return m_traits[head >> 2];
    }
    const auto traits = std::make_shared<Traits>();
    traits->selfWriting = head & 4;
    traits->dynamic = head & 8;
    traits->alias = readShared();
    const uint32_t count = traits->selfWriting ? 0 : head >> 4;
    if (count > left()) throw DataError("a list longer than the data");
    for (uint32_t i = 0; i < count; ++i) traits->names.push_back(readShared());
    m_traits.push_back(traits);
    return traits;
}

// Names with their values, ended by the empty name.
void Input::readNamed(Named& named) {
    for (std::string name = readShared(); !name.empty(); name = readShared()) {
        Value value = readValue();
        named.emplace_back(std::move(name), std::move(value));
    }
}

}  // namespace qor::amf
