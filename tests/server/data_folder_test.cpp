#include <signal.h>
#include <sys/resource.h>

#include <fstream>

#include "base/files.h"
#include "online/messages.h"
#include "server/accounts.h"
#include "server/battles.h"
#include "server/certificate.h"
#include "temporary_folder.h"
#include "tools/server_load/player.h"

namespace qor::server {
namespace {

// While it exists, no file can grow beyond `size` bytes.
struct FullDisk {
    explicit FullDisk(rlim_t size) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit full{size, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual); }
    rlimit usual{};
};

TEST(DataFolderTest, FullDiskLeavesNoIncompleteFiles) {
    const TemporaryFolder folder;
    for (const rlim_t size : {0, 300}) {  // 300 bytes are enough for the key, but not for the certificate
        const FullDisk full(size);
        EXPECT_THROW(ownCertificate(folder.path), DataError);
    }
    std::ofstream(folder.path + "/certificate.pem").flush();  // an earlier version could leave an empty file
    EXPECT_EQ(fingerprint(ownCertificate(folder.path)).size(), 64u);

    const std::string file = folder.path + "/file";
    writeFile(file, "old");
    {
        const FullDisk full(10);
        EXPECT_THROW(writeFile(file, std::string(11, 'x')), DataError);
    }
    EXPECT_EQ(readTextFile(file), "old");
}

TEST(DataFolderTest, PathMayContainSpaces) {
    if (std::getenv("QOR_SERVER")) GTEST_SKIP() << "they lie in a database of their own";
    const TemporaryFolder folder;
    const std::string path = folder.path + "/My Disk";
    const tools::RunningServer server(path);
    EXPECT_TRUE(std::filesystem::exists(path + "/players.db"));
}

// Returns all columns with their tables and types.
std::vector<std::string> columnsOf(const std::string& address) {
    soci::session sql(address);
    const soci::rowset<std::string> columns =
        (sql.prepare
         << "select t.name || '.' || c.name || ' ' || c.type || iif(c.\"notnull\", ' not null', '')"
            " from sqlite_master t join pragma_table_info(t.name) c where t.type = 'table'"
            " order by 1");
    return {columns.begin(), columns.end()};
}

// If you change a table or a stored record, keep existing data readable.
TEST(DataFolderTest, DatabaseOfAnEarlierVersionKeepsItsData) {
    const Messages messages;
    const TemporaryFolder folder;
    const std::string address = "sqlite3://db=" + folder.path + "/players.db";
    {
        soci::session earlier(address);
        std::ifstream tables("tests/server/players.sql");
        for (std::string line; std::getline(tables, line);) earlier << line;
        earlier << "alter table players drop column refusal";  // as if this column were new
    }
    Database database(address);
    const std::string empty = "sqlite3://db=" + folder.path + "/new.db";
    Database{empty};
    EXPECT_EQ(columnsOf(address), columnsOf(empty));
    EXPECT_NE(Accounts(database).login("Alice", "secret of Alice").ticket, "");

    // The stored data has one finished battle and one that has only begun.
    Battles battles(database);
    SendBattleEndRequest report;
    report.GameID = "697692dfc49b4cbc8bb54cf2854efb19";
    for (const char* name : {"Alice", "Robert"}) {
        report.BattleRecordList.push_back(std::make_shared<BattleRecord>());
        report.BattleRecordList.back()->ProfileName = name;
    }
    report.BattleRecordList[0]->IsWinner = true;
    battles.end("Alice", report);
    const auto statistics = battles.statistics("Alice");
    EXPECT_EQ(statistics->WonBattlesCount, 2);
    EXPECT_EQ(statistics->MatchArchiveList.size(), 2u);
}

}  // namespace
}  // namespace qor::server
