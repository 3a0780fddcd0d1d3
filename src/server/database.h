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

// All that outlives a request, so that several servers can share one and any of them may be killed. Bytes are
// stored in base 64: the databases agree on texts only.
class Database {
public:
    // "sqlite3://db=FILE" or "postgresql://dbname=qor user=..."
    explicit Database(const std::string& address);

    // Runs `work` as a whole: what it throws leaves nothing behind, and once this returns, nothing is lost.
    // Where several servers meet, or the database was away, it may run more than once.
    template <class Work>
    auto transact(Work work) {
        const std::lock_guard alone(m_mutex);
        for (int tries = m_isShared ? MOST_TRIES : 1;; --tries) {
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
                // Its whole text would show what players have sent.
                const bool isDiskFull = error.get_error_category() == soci::soci_error::system_error;
                if (tries == 1 || isDiskFull) throw Error(error.get_error_message());
                reconnect();
            }
        }
    }

    bool isShared() const { return m_isShared; }  // with other servers

private:
    static constexpr int MOST_TRIES = 50;  // other servers' transactions may come in between again and again

    void reconnect();

    std::mutex m_mutex;
    soci::session m_session;
    bool m_isShared;
};

// Calls `row` for each row, after its columns have been stored in the variables that the statement names.
template <class Row>
void forRows(soci::statement statement, Row row) {
    statement.execute();
    while (statement.fetch()) row();
}

}  // namespace qor::server
