#pragma once

#include <memory>
#include <string>

#include "base/amf/value.h"
#include "online/network.h"

namespace qor {

// The way to another member of the room past the server, where their routers let it be. What is said may get
// lost, but is never heard twice, nor after what was said later.
class IDirectLink {
public:
    struct IUser {
        virtual ~IUser() = default;
        // Must reach the other's link by way of the room. It comes again when more is known.
        virtual void invite(const std::string& invitation) = 0;
        // All that the other has to know now. While both hear each other it is asked for ten times a second.
        virtual amf::Bytes say() = 0;
        virtual void hear(const amf::Bytes& said) = 0;  // may throw DataError
        virtual void fallSilent() = 0;                  // the link was up, and isn't any more
    };
    static constexpr size_t MOST = 1200;  // bytes to say at once

    virtual ~IDirectLink() = default;
    virtual void accept(const std::string& invitation) = 0;  // of the other; throws DataError
    virtual bool isUp() const = 0;                           // both hear each other
    virtual void speak() = 0;                                // now, not only in its turn
};

class DirectLink : public IDirectLink {
public:
    DirectLink(Network& network, const NetConnection2::Ends& server, IUser& user);
    ~DirectLink() override;

    void accept(const std::string& invitation) override;
    bool isUp() const override;
    void speak() override;

private:
    struct Socket;
    std::shared_ptr<Socket> m_socket;
};

}  // namespace qor
