#pragma once

#include <climits>
#include <functional>
#include <set>
#include <span>

#include "base/amf/aliases.h"

namespace qor::amf {

using AliasGroup = std::set<std::string, std::less<>>;

// Reads what Output writes, and trusts nothing: whatever can't be read throws DataError.
class Input {
public:
    // The bytes must outlive the input.
    explicit Input(std::span<const uint8_t> bytes);

    // Records that hold ticks convert them to the battle's speed when they come from files, not in copies.
    bool convertTicks = false;
    // Of the file, as its outermost record tells it: older files hold less, in nested records too.
    int fileVersion = INT_MAX;
    // When set, objects of all other aliases are treated as unknown.
    const AliasGroup* allowed = nullptr;

    size_t left() const { return m_bytes.size() - m_position; }

    uint8_t readByte();
    bool readBool() { return readByte() != 0; }
    int32_t readInt() { return static_cast<int32_t>(readUint()); }
    uint16_t readShort();
    uint32_t readUint();
    uint64_t readLong();
    int32_t readCount();  // of what follows: never below 0
    float readFloat();
    double readDouble();
    std::string readText() { return readUtf8(readShort()); }
    std::string readUtf8(size_t size);
    std::span<const uint8_t> readRaw(size_t size);

    Value readValue();
    Bytes readPacked();  // what a ByteArray unpacks to

    // An object of class T or derived from it; null is an error.
    template <class T>
    std::shared_ptr<T> readObject() {
        std::shared_ptr<T> object = readOptional<T>();
        if (!object) refuse(nullptr, typeid(T));
        return object;
    }
    template <class T>
    std::shared_ptr<T> readOptional() {
        return Convert<std::shared_ptr<T>>::from(readValue());
    }

    // An int32 count, then `read` that many times. Nothing is reserved: a false count meets the end of the
    // input.
    template <class Read>
    auto readList(Read read) {
        std::vector<decltype(read())> list;
        for (int32_t count = readCount(); count > 0; --count) list.push_back(read());
        return list;
    }
    template <class T>
    std::vector<std::shared_ptr<T>> readObjects() {
        return readList([this] { return readObject<T>(); });
    }

private:
    struct Nested;
    struct Traits {
        std::string alias;
        std::vector<std::string> names;
        bool dynamic = false;
        bool selfWriting = false;
    };

    uint32_t readNumber29();
    std::string readShared();
    std::shared_ptr<Object> readBuiltIn(uint8_t marker, uint32_t count);
    std::shared_ptr<Object> readInstance(uint32_t head);
    std::shared_ptr<const Traits> readTraits(uint32_t head);
    void readNamed(Named& named);
    void reach(int depth);
    void charge(size_t bytes);

    std::span<const uint8_t> m_bytes;
    size_t m_position = 0;
    int m_depth = 0;
    int m_deepest = 0;  // level that the present object reaches, references included
    size_t m_memoryLeft;

    std::vector<std::string> m_texts;
    std::vector<std::shared_ptr<const Traits>> m_traits;
    struct Read {
        std::shared_ptr<Object> object;  // null while it is being read
        int levels = 0;                  // of objects below it
        size_t size = 0;                 // with all that it holds
    };
    std::vector<Read> m_objects;
};

}  // namespace qor::amf
