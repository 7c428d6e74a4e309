/// What several programs on one file, and a power cut at any moment, may do to the store: nothing.
#include "db/base/abrir.h"
#include "db/base/esquema.h"
#include "db/respaldos/respaldos.h"
#include "pruebas/mundo/carpeta.h"
#include "pruebas/mundo/programa.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <array>
#include <chrono>
#include <csignal>
#include <functional>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace tendora {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

/// Kills the program after that time; false when it had ended before.
bool kill_after(pid_t program, std::chrono::microseconds time)
{
    std::this_thread::sleep_for(time);
    // SIGKILL cannot be caught: no destructor runs, no transaction is rolled back and no
    // connection is closed.
    kill(program, SIGKILL);
    int status = 0;
    // Until this call an ended program keeps its process number, so the signal above cannot reach
    // another one.
    waitpid(program, &status, 0);
    return WIFSIGNALED(status);
}

// Enough rows for the update to take a while, so that a cut can fall in the middle of it.
constexpr int layaways = 2000;

void make_first_store(const fs::path& path)
{
    Db db(*Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE));
    ASSERT_TRUE(migrate_schema(db, 1));
    ASSERT_TRUE(db.run("INSERT INTO products(id,code,description,price,stock) VALUES(1,'a','Falda',100,7)"));
    // Counts from 1 to ?1 and makes one row of each number. Quantity 3 at 100 is what the update
    // must turn into a price of 300.
    ASSERT_TRUE(db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<?1) "
                       "INSERT INTO layaway_items(layaway_id,product_id,description,qty,price) "
                       "SELECT i, 1, 'Falda', 3, 100 FROM n",
                       layaways));
}

void expect_whole_store(Db& db)
{
    EXPECT_EQ(db.value<std::string>("PRAGMA integrity_check"), "ok");
    EXPECT_EQ(read_user_version(db), schema_version);
    // The product "Falda" with its stock of 7 has become a category, and its layaway lines point
    // there with 3 x 100 = 300. A step left out or done twice would show in these values.
    EXPECT_EQ(db.value<std::string>("SELECT group_concat(name||stock) FROM categories"), "Falda7");
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM layaway_items WHERE price=300 AND category_id=1"), layaways);
}

TEST(PowerCuts, InTheMiddleOfAnUpdateLoseNothing)
{
    const TestFolder folder;
    const fs::path original = folder / "original.db";
    const fs::path path = folder / "tienda.db";
    make_first_store(original);
    // Migrates directly, without the copy that `open_database` makes first, so the cut falls on
    // the update. WAL mode is set before, as in a real store.
    const auto update = [&] {
        Db db(*Connection::open(path, SQLITE_OPEN_READWRITE));
        return db.run_batch("PRAGMA journal_mode=WAL") && migrate_schema(db);
    };
    bool interrupted = true;
    // Waits 10, 15, 22, 33 ms and so on, until an update ends before its cut. That last round
    // checks the uninterrupted update too.
    for (auto time = 10ms; interrupted; time = time * 3 / 2) {
        // These belong to the store of the round before; beside a fresh copy, SQLite could take
        // the old log for its own.
        fs::remove(folder / "tienda.db-wal");
        fs::remove(folder / "tienda.db-shm");
        fs::copy_file(original, path, fs::copy_options::overwrite_existing);
        interrupted = kill_after(start_program(update), time);
        // Has to recover what the cut left and then finish the update.
        auto db = open_database(path);
        ASSERT_TRUE(db) << display_app_error(db.error());
        expect_whole_store(*db);
    }
}

TEST(SeveralPrograms, UpdateOneFileTogether)
{
    const TestFolder folder;
    // The first file has to be updated from version 1, the second does not exist yet and has to be
    // created.
    for (const auto* name : {"vieja.db", "nueva.db"}) {
        if (name == std::string_view("vieja.db"))
            make_first_store(folder / name);
        std::vector<pid_t> programs;
        // All three are started before the first is waited for, so they compete for the file.
        for (int i = 0; i < 3; ++i)
            programs.push_back(start_program([&] { return open_database(folder / name).has_value(); }));
        for (const pid_t program : programs)
            EXPECT_TRUE(ended_well(program)) << name;
    }
    Db db = *open_database(folder / "vieja.db");
    expect_whole_store(db);
}

/// A ticket with two lines, or nothing.
Result<void> sell(Db& db)
{
    auto tx = TRY(Transaction::begin(db));
    TRY(db.run("INSERT INTO sales(shift_id,user_id,created_at,kind,total) VALUES(1,1,'','venta',200)"));
    // Taken before the lines go in, since each insert changes it.
    const std::int64_t sale = db.last_insert_id();
    for (int line = 0; line < 2; ++line)
        TRY(db.run("INSERT INTO sale_items(sale_id,description,qty,price) VALUES(?1,'Falda',1,100)", sale));
    return tx.commit();
}

std::int64_t count_whole_tickets(const fs::path& path)
{
    Db db = *open_database(path);
    EXPECT_EQ(db.value<std::string>("PRAGMA integrity_check"), "ok");
    const auto tickets = db.value<std::int64_t>("SELECT COUNT(*) FROM sales");
    // The join counts lines that have a ticket, the next query all lines. With 3 tickets both must
    // be 6; a line without its ticket would raise only the second.
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM sales s JOIN sale_items i ON i.sale_id=s.id"),
              2 * *tickets);
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM sale_items"), 2 * *tickets);
    return *tickets;
}

TEST(PowerCuts, InTheMiddleOfSalesLoseNoneThatWasMade)
{
    const TestFolder folder;
    const fs::path path = folder / "tienda.db";
    // Created beforehand, so that the cuts fall on sales and not on the making of the tables.
    ASSERT_TRUE(open_database(path));
    std::int64_t sold = 0;
    // Five cuts, at 0, 7, 14, 21 and 28 ms, on the same file, so `sold` adds up over the rounds.
    for (auto time = 0ms; time < 30ms; time += 7ms) {
        std::array<int, 2> receipts{};
        ASSERT_EQ(pipe(receipts.data()), 0);
        const pid_t till = start_program([&] {
            Db db = *open_database(path);
            // The byte goes out only after the commit: each one is a receipt for a ticket that no
            // cut may take away.
            while (sell(db) && write(receipts[1], "x", 1) == 1) {
            }
            return false;
        });
        // With this end still open here, the second read below could wait forever for a byte when
        // the pipe is empty.
        close(receipts[1]);
        std::array<char, 65536> read_now{};
        // Waits for the first sale, so the time counts from a till that is already selling.
        ASSERT_EQ(read(receipts[0], read_now.data(), 1), 1) << "nothing was sold";
        EXPECT_TRUE(kill_after(till, time));
        // 1 for the receipt read above, and the rest from the pipe; with no more receipts the read
        // gives 0.
        sold += 1 + read(receipts[0], read_now.data(), read_now.size());
        close(receipts[0]);
        // Not equal: a cut between a commit and its receipt leaves one ticket more than was
        // counted.
        EXPECT_GE(count_whole_tickets(path), sold);
    }
}

TEST(PowerCuts, InTheMiddleOfARestoreLeaveTheOldDataOrTheNew)
{
    const TestFolder folder;
    for (const char* name : {"antes", "ahora"}) {
        Db db = open_database(folder / name).value();
        // Both stores get the same 2000 keys, and each value starts with the store's name. The
        // 1000 zeros behind it make the restore long enough to be cut.
        ASSERT_TRUE(db.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i+1 FROM n WHERE i<2000) "
                           "INSERT INTO settings(key,value) SELECT 'fila'||i, ?1||hex(zeroblob(500)) FROM n",
                           name));
    }
    const User admin{.id = 1, .role = "admin"};
    // Goes on with 5, 6, 7, 8, 10 ms until a restore ends before its cut; that round leaves the
    // loop at the bottom.
    for (auto time = 5ms;; time = time * 5 / 4) {
        const TestFolder shop;
        fs::copy_file(folder / "ahora", shop / "tienda.db");
        const pid_t program = start_program([&] {
            setenv("TMPDIR", shop.path().c_str(), 1); // what it leaves behind goes with the shop
            Db db = open_database(shop / "tienda.db").value();
            return restore_backup(db, admin, folder / "antes", shop / "respaldos").has_value();
        });
        const bool was_cut = kill_after(program, time);
        Db db = open_database(shop / "tienda.db").value();
        ASSERT_EQ(db.value<std::string>("PRAGMA integrity_check"), "ok");
        // Counts the rows and lists the different beginnings, each five letters long. A mixture
        // would show both names and match neither text.
        const auto found = db.value<std::string>(
            "SELECT COUNT(*)||group_concat(DISTINCT substr(value,1,5)) FROM settings WHERE key LIKE 'fila%'");
        // After a cut either state will do, but a restore that ended must have left the backup's
        // data.
        ASSERT_TRUE(found == "2000antes" || (was_cut && found == "2000ahora")) << found.value_or("unread");
        if (!was_cut)
            break;
    }
}

TEST(SeveralPrograms, SellWithoutARefusal)
{
    const TestFolder folder;
    const fs::path path = folder / "tienda.db";
    ASSERT_TRUE(open_database(path));
    constexpr int sales_each = 300;
    const auto sell_many = [&] {
        Db db = *open_database(path);
        // `sell` fails on any error, a locked file included, so one refusal ends the program
        // badly.
        for (int i = 0; i < sales_each; ++i)
            if (!sell(db))
                return false;
        return true;
    };
    const pid_t first = start_program(sell_many);
    const pid_t second = start_program(sell_many);
    EXPECT_TRUE(ended_well(first));
    EXPECT_TRUE(ended_well(second));
    EXPECT_EQ(count_whole_tickets(path), 2 * sales_each);
}

} // namespace
} // namespace tendora
