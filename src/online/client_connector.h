#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/amf/record.h"
#include "online/direct_link.h"

namespace qor {

// The way to one other member of the room. Each message arrives there once and in its turn, also when a
// connection breaks in between: what he hasn't confirmed is sent again once both are back.
class ClientConnector : public IDirectLink::IUser {
public:
    // How it reaches him, and whom it tells.
    struct IWays {
        virtual ~IWays() = default;
        // Calls a method on him through the server.
        virtual void relay(const std::string& client, const char* method, std::vector<amf::Value> fields) = 0;
        // Past the server.
        virtual std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::IUser& user) = 0;
        virtual void connected(const std::string& client) = 0;
        virtual void received(const std::string& client, const std::string& method,
                              const amf::Bytes& payload) = 0;
    };

    // `session` tells this member from one who bore the same name before: they share no messages.
    ClientConnector(IWays& ways, std::string client, const std::string& session)
        : m_ways(ways), m_client(std::move(client)), m_session(session) {}

    void _connect();  // he is in the room
    void _close();
    bool _isConnected() const { return m_isConnected; }

    // Past the server from now on, where that can be. Both must want it: each learns the other's addresses.
    void speakDirectly();
    bool isDirect() const { return m_direct && m_direct->isUp(); }

    // Waits while he is away. Before he was ever there, or when he has missed too much, there is nobody to
    // wait for.
    void _send(const std::string& method, const amf::Bytes& payload);

    // Through the server, what went only past it: before one leaves, it may have got lost.
    void passAll();

    // What he called through the server. Throws DataError.
    void receive(const std::string& method, const std::vector<amf::Value>& fields);

private:
    using Clock = std::chrono::steady_clock;
    struct Message {
        std::string method;
        std::shared_ptr<amf::ByteArray> payload;
        bool isPassed = false;  // through the server, since both are there
        Clock::time_point since = Clock::now();

        size_t size() const { return method.size() + payload->bytes.size(); }
    };

    void meet(const std::string& session, int delivered);
    void forget();
    void pass(int index, Message& message);
    void confirmed(int index);
    void arrived(int index, Message message);

    void invite(const std::string& invitation) override;
    amf::Bytes say() override;
    void hear(const amf::Bytes& said) override;
    void fallSilent() override { passAll(); }

    IWays& m_ways;
    const std::string m_client, m_session;
    std::string m_farSession;  // empty: nobody waits for him
    bool m_isConnected = false;

    // Messages are numbered from 1 on, in each direction.
    int m_confirmed = 0;
    std::deque<Message> m_unconfirmed;
    size_t m_repeated = 0;            // because he had gone
    int m_delivered = 0, m_told = 0;  // of his, and as far as he knows
    std::map<int, Message> m_early;
    size_t m_earlyBytes = 0;

    std::unique_ptr<IDirectLink> m_direct;  // while he is connected
    int m_said = 0;                         // the last message that it carried
};

}  // namespace qor
