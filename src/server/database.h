#pragma once

#include <soci/soci.h>

#include <chrono>
#include <mutex>
#include <string>
#include <vector>

#include "base/errors.h"

namespace qor::server {

// Milliseconds since 1970.
using Time = long long;
inline Time now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

// Holds everything that outlives a request, so that several servers can share a database and any of them may
// be killed. Binary data is stored as base64, because SQLite and PostgreSQL have different types for it.
class Database {
public:
    // The address is "sqlite3://db=FILE" or "postgresql://dbname=qor user=...".
    explicit Database(const std::string& address);

    // Runs `work` in a transaction. If `work` throws, nothing changes; once this returns, the changes are
    // durable. With a shared database `work` may run more than once, after a conflict or a lost connection.
    template <class Work>
    auto transact(Work work) {
        const std::lock_guard lock(m_mutex);
        for (int tries = m_isShared ? MAX_TRIES : 1;; --tries) {
            try {
                soci::transaction transaction(m_session);
                if constexpr (std::is_void_v<decltype(work(m_session))>) {
                    work(m_session);
                    return transaction.commit();
                } else {
                    auto result = work(m_session);
                    transaction.commit();
                    return result;
                }
            } catch (const soci::soci_error& error) {
                // The complete message would contain data that players have sent.
                const bool isDiskFull = error.get_error_category() == soci::soci_error::system_error;
                if (tries == 1 || isDiskFull) throw Error(error.get_error_message());
                reconnect();
            }
        }
    }

    bool isShared() const { return m_isShared; }  // several servers may use it

private:
    static constexpr int MAX_TRIES = 50;  // transactions of other servers can cause conflicts repeatedly

    void reconnect();

    std::mutex m_mutex;
    soci::session m_session;
    bool m_isShared;
};

// Calls `row` for each row. Its columns are then in the variables that are bound to the statement.
template <class Row>
void forRows(soci::statement statement, Row row) {
    statement.execute();
    while (statement.fetch()) row();
}

}  // namespace qor::server
