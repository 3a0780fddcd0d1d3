#pragma once

#include <memory>
#include <string>

#include "base/amf/value.h"
#include "online/network.h"

namespace qor {

// A direct connection to another member of the room, by encrypted UDP datagrams, if the routers allow it.
// Packets may get lost, but never arrive twice or in the wrong order.
class IDirectLink {
public:
    struct ICallbacks {
        virtual ~ICallbacks() = default;
        // Must send the invitation to the peer through the server. Called again with a new invitation
        // when this machine's public address is known.
        virtual void sendInvitation(const std::string& invitation) = 0;
        // Returns the next packet, of at most MAX_PACKET bytes. Called at least ten times a second while the
        // link is up. Packets must repeat what the peer hasn't confirmed.
        virtual amf::Bytes writePacket() = 0;
        virtual void readPacket(const amf::Bytes& packet) = 0;  // may throw DataError
        virtual void linkLost() = 0;
    };
    static constexpr size_t MAX_PACKET = 1200;  // bytes

    virtual ~IDirectLink() = default;
    virtual void acceptInvitation(const std::string& invitation) = 0;  // from the peer; throws DataError
    virtual bool isUp() const = 0;  // whether packets arrive in both directions
    virtual void sendNow() = 0;
};

class DirectLink : public IDirectLink {
public:
    DirectLink(Network& network, const NetConnection2::Addresses& addresses, ICallbacks& callbacks);
    ~DirectLink() override;

    void acceptInvitation(const std::string& invitation) override;
    bool isUp() const override;
    void sendNow() override;

private:
    struct Socket;
    std::shared_ptr<Socket> m_socket;  // null if this machine can't send datagrams
};

}  // namespace qor
