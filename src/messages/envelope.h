#pragma once

#include <map>

#include "base/amf/record.h"

namespace qor {

// What every request says beside its own fields, and every answer.
struct BaseRequest {
    std::string Ticket;  // empty before the login
    int V = 6;           // older clients are told to renew themselves
    std::string V2;      // the player's platform and the game's version
};
struct BaseResponse {
    std::string Message;
    int StatusCode = 200;  // 401 ends the player's session
    std::string Ticket;    // the player keeps his own where this is empty
};

// Reads or writes the fields of a record one after another, so that each record names them once.
class Fields {
public:
    explicit Fields(amf::Output& out) : m_out(&out) {}
    explicit Fields(amf::Input& in) : m_in(&in) {}

    void operator()(std::string& text);
    void operator()(int& number);
    void operator()(bool& flag);
    void operator()(double& real);
    void operator()(std::vector<int>& numbers);
    void operator()(std::map<std::string, int>& counts);

    template <class T>
    void operator()(std::shared_ptr<T>& object) {
        if (m_out)
            m_out->writeObject(object);
        else
            object = m_in->readOptional<T>();
    }
    template <class T>
    void operator()(std::vector<std::shared_ptr<T>>& objects) {
        if (m_out)
            m_out->writeObjects(objects);
        else
            objects = m_in->readObjects<T>();
    }

private:
    amf::Output* m_out = nullptr;
    amf::Input* m_in = nullptr;
};

// Records whose fields travel in their order, without names.
struct OrderedRecord : amf::Record {
    void write(amf::Output& out) const final {
        Fields to(out);
        const_cast<OrderedRecord*>(this)->all(to);  // writing changes nothing
    }
    void read(amf::Input& in) final {
        Fields from(in);
        all(from);
    }

protected:
    virtual void all(Fields& fields) { own(fields); }
    virtual void own(Fields&) {}
};

struct OrderedRequest : OrderedRecord, BaseRequest {
protected:
    void all(Fields& fields) final;
};
struct OrderedResponse : OrderedRecord, BaseResponse {
protected:
    void all(Fields& fields) final;
};

// Messages whose fields travel by their names.
struct NamedRequest : amf::PlainRecord, BaseRequest {
    void members(amf::Members& members) final;

protected:
    virtual void own(amf::Members&) {}
};
struct NamedResponse : amf::PlainRecord, BaseResponse {
    void members(amf::Members& members) final;

protected:
    virtual void own(amf::Members&) {}
};

// A list travels as the collection that all servers of this protocol send.
template <class T>
void listMember(amf::Members& members, const char* name, std::vector<T>& items) {
    const auto collection = std::make_shared<amf::ArrayCollection>();
    collection->source = std::make_shared<amf::Array>(std::vector<amf::Value>(items.begin(), items.end()));
    amf::Value value = collection;
    members(name, value);
    items = amf::Convert<std::vector<T>>::from(value);
}

}  // namespace qor
