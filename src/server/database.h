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

// Stores everything that must outlive a request, because several servers can share a database. Binary data is
// stored as base64, because SQLite and PostgreSQL have different types for it.
class Database {
public:
    // The address is "sqlite3://db=FILE" or "postgresql://dbname=qor user=...".
    explicit Database(const std::string& address);

    // Runs `work` in a transaction. With a shared database, `work` runs again after a conflict or a lost
    // connection.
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
                // Throw only a part of the message, because the rest contains data that players have sent.
                const bool isDiskFull = error.get_error_category() == soci::soci_error::system_error;
                if (tries == 1 || isDiskFull) throw Error(error.get_error_message());
                reconnect();
            }
        }
    }

    bool isShared() const { return m_isShared; }

private:
    static constexpr int MAX_TRIES = 50;  // transactions of other servers can cause conflicts repeatedly

    void reconnect();

    std::mutex m_mutex;
    soci::session m_session;
    bool m_isShared;
};

// Calls `row` for each row of the result, whose columns are then in the variables bound to the statement.
template <class Row>
void forRows(soci::statement statement, Row row) {
    statement.execute();
    while (statement.fetch()) row();
}

}  // namespace qor::server
