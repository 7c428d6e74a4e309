#include "comun/sqlite.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace tendora {
namespace {

Connection open_memory()
{
    auto connection = Connection::open(":memory:", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    EXPECT_TRUE(connection);
    EXPECT_TRUE(connection->run_batch("CREATE TABLE t(id INTEGER PRIMARY KEY, name TEXT, amount INTEGER)"));
    return std::move(*connection);
}

TEST(Sqlite, ReadsAreStrict)
{
    Connection db = open_memory();
    ASSERT_TRUE(db.run("INSERT INTO t(name, amount) VALUES(?1,?2)", "María", 5));
    ASSERT_TRUE(db.run("INSERT INTO t(name, amount) VALUES(?1,?2)", std::optional<std::string>{}, "x"));

    EXPECT_EQ(db.value<std::string>("SELECT name FROM t WHERE id=?1", 1).value(), "María");
    EXPECT_EQ(db.value<std::string>("SELECT name FROM t WHERE id=9").error().code, AppError::no_row);
    EXPECT_FALSE(db.value<std::string>("SELECT name FROM t WHERE id=2"));
    EXPECT_EQ(db.value<std::optional<std::string>>("SELECT name FROM t WHERE id=2").value(), std::nullopt);
    EXPECT_FALSE(db.value<std::int64_t>("SELECT amount FROM t WHERE id=?1 OR id=?2", 1));
    const auto amounts = db.rows("SELECT amount FROM t ORDER BY id", [](const Row& row) { return row.integer(0); });
    EXPECT_FALSE(amounts) << "one unreadable row fails the whole list";
    EXPECT_FALSE(db.run("DELETE FROM t WHERE id=1; DELETE FROM t")) << "the second would never run";
}

TEST(Sqlite, AnAbandonedTransactionLeavesNothing)
{
    Connection db = open_memory();
    int told = 0;
    {
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(tx);
        ASSERT_TRUE(db.run("INSERT INTO t(name) VALUES('a')"));
        db.after_commit([&] { ++told; });
    }
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM t").value(), 0);
    {
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(db.run("INSERT INTO t(name) VALUES('a')"));
        db.after_commit([&] { ++told; });
        EXPECT_EQ(told, 0);
        ASSERT_TRUE(tx->commit());
    }
    EXPECT_EQ(told, 1);
    db.after_commit([&] { ++told; });
    EXPECT_EQ(told, 2) << "without a transaction there is nothing to wait for";
}

TEST(Sqlite, ACommitThatFailsTellsNobody)
{
    Connection db = open_memory();
    ASSERT_TRUE(
        db.run_batch("PRAGMA foreign_keys=ON; CREATE TABLE child(parent INTEGER REFERENCES t(id) DEFERRABLE "
                     "INITIALLY DEFERRED)"));
    int told = 0;
    {
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(db.run("INSERT INTO child VALUES(7)"));
        db.after_commit([&] { ++told; });
        EXPECT_FALSE(tx->commit());
    }
    EXPECT_EQ(told, 0);
    EXPECT_FALSE(db.in_transaction());
    EXPECT_EQ(db.value<std::int64_t>("SELECT COUNT(*) FROM child").value(), 0);
}

TEST(Sqlite, TheSameStatementMayRunInsideItself)
{
    Connection db = open_memory();
    ASSERT_TRUE(db.run("INSERT INTO t(name, amount) VALUES('a', 1), ('b', 2)"));
    const std::string sql = "SELECT amount FROM t ORDER BY id";
    const auto sums = db.rows(sql, [&](const Row& outer) {
        const auto inner = db.rows(sql, [](const Row& row) { return row.integer(0); }).value();
        std::int64_t sum = 0;
        for (const auto amount : inner)
            sum += amount * outer.integer(0);
        return sum;
    });
    EXPECT_EQ(sums.value(), (std::vector<std::int64_t>{3, 6}));
}

} // namespace
} // namespace tendora
