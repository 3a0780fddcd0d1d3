#pragma once

#include "base/amf/aliases.h"
#include "base/amf/input.h"
#include "base/amf/output.h"

namespace qor::amf {

// An object that reads and writes its own fields. Its class needs an alias (see aliases.h) and a default
// constructor.
struct Record : Object {
    virtual void write(Output& out) const = 0;
    virtual void read(Input& in) = 0;
};

// The form of lists in messages between the game and the server.
struct ArrayCollection : Record {
    void write(Output& out) const override { out.writeValue(source); }
    void read(Input& in) override { source = in.readValue(); }
    Value source;
};

// Reads or writes the members of a NamedRecord, for example by `members("_x", m_x);`. When reading, missing
// members keep their values, and unknown members are ignored.
class Members {
public:
    template <class T>
    void operator()(const char* name, T& field) {
        if (m_writing)
            m_values.emplace_back(name, field);
        else if (const Value* value = m_values.find(name))
            field = Convert<T>::from(*value);
    }

private:
    friend class Input;
    friend class Output;
    Members(NamedValues& values, bool writing) : m_values(values), m_writing(writing) {}

    NamedValues& m_values;
    bool m_writing;
};

// A record whose members are stored with their names.
struct NamedRecord : Object {
    virtual void members(Members& members) = 0;
};

template <class T>
Bytes toBytes(const T& object) {
    Output out;
    out.writeObject(object);
    return out.take();
}
inline Bytes toBytes(const Value& value) {
    Output out;
    out.writeValue(value);
    return out.take();
}
// Throws DataError if the object has another type than T. Bytes after the object are ignored.
template <class T>
std::shared_ptr<T> fromBytes(std::span<const uint8_t> bytes) {
    return Input(bytes).readObject<T>();
}

template <class T>
std::shared_ptr<T> deepCopy(const T& object) {
    return fromBytes<T>(toBytes(object));
}

}  // namespace qor::amf
