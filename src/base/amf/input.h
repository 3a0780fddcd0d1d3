#pragma once

#include <climits>
#include <functional>
#include <set>
#include <span>

#include "base/amf/aliases.h"

namespace qor::amf {

using AliasSet = std::set<std::string, std::less<>>;

// Reads data that Output has written. All functions throw DataError if the data are invalid.
class Input {
public:
    // `bytes` must outlive this object.
    explicit Input(std::span<const uint8_t> bytes);

    // Whether to convert durations from reference ticks (1/30 s) to ticks of the battle. Set this for files
    // of game data, but not for copies of objects, whose durations are already converted.
    bool convertTicks = false;
    // Version of the file, for nested records whose format depends on it.
    int fileVersion = INT_MAX;
    // The aliases of the classes that the data may contain; null allows all classes. Other classes are
    // treated as unknown.
    const AliasSet* allowed = nullptr;

    size_t bytesLeft() const { return m_bytes.size() - m_position; }

    uint8_t readByte();
    bool readBool() { return readByte() != 0; }
    int32_t readInt() { return static_cast<int32_t>(readUint()); }
    uint16_t readShort();
    uint32_t readUint();
    uint64_t readLong();
    int32_t readCount();  // the length of a list; never negative
    float readFloat();
    double readDouble();
    std::string readText() { return readUtf8(readShort()); }
    std::string readUtf8(size_t size);
    std::span<const uint8_t> readRaw(size_t size);

    Value readValue();
    Bytes readCompressed();  // reads a ByteArray and decompresses its contents

    // Throws DataError for null, while readOptional() returns null.
    template <class T>
    std::shared_ptr<T> readObject() {
        std::shared_ptr<T> object = readOptional<T>();
        if (!object) throwWrongType(nullptr, typeid(T));
        return object;
    }
    template <class T>
    std::shared_ptr<T> readOptional() {
        return Convert<std::shared_ptr<T>>::from(readValue());
    }

    // Reads an int32 count, then calls `read` for each item. Doesn't reserve memory, because the count may be
    // wrong.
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
        std::vector<std::string> names;  // names of the members that all objects of the class have
        bool dynamic = false;            // whether objects of the class may have additional members
        bool isRecord = false;           // whether the class derives from Record, so it reads its own fields
    };

    uint32_t readNumber29();
    std::string readShared();
    std::shared_ptr<Object> readBuiltIn(uint8_t marker, uint32_t count);
    std::shared_ptr<Object> readInstance(uint32_t head);
    std::shared_ptr<const Traits> readTraits(uint32_t head);
    void readNamed(NamedValues& named);
    void checkDepth(int depth);
    void useMemory(size_t bytes);

    std::span<const uint8_t> m_bytes;
    size_t m_position = 0;
    int m_depth = 0;     // nesting depth of the value that is being read
    int m_maxDepth = 0;  // largest m_depth so far inside the object that is being read
    size_t m_memoryLeft;

    // Strings, classes and objects read so far. The data can refer to them by index.
    std::vector<std::string> m_texts;
    std::vector<std::shared_ptr<const Traits>> m_traits;
    struct Read {
        std::shared_ptr<Object> object;  // null while the object is being read
        int levels = 0;                  // levels of objects that are nested in this object
        size_t size = 0;                 // memory of the object and all nested objects, in bytes
    };
    std::vector<Read> m_objects;
};

}  // namespace qor::amf
