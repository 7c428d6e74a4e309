/*
 * Exercises the SQLite layer against real databases, in memory or in a temporary folder. Most
 * tests take a fresh connection with the table `t` from the two helpers below, write through it
 * and then compare what strict reads give back. The transaction tests use inner blocks, because
 * leaving the block ends what was begun there; what they check after the brace is the state that
 * the destructor left.
 */
#include "comun/sqlite.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace tendora {
namespace {

// The database must not have a table `t` yet, so this can be called once per file. `id` is
// SQLite's row number: it counts up from 1 in order of insertion, and the tests name rows by it.
Connection open_file(const std::string& path)
{
    auto connection = Connection::open(path, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    EXPECT_TRUE(connection);
    EXPECT_TRUE(connection->run_batch("CREATE TABLE t(id INTEGER PRIMARY KEY, name TEXT, amount INTEGER)"));
    return std::move(*connection);
}

// SQLite gives each connection to `:memory:` a database of its own, which ends with the
// connection, so no test sees another's rows.
Connection open_memory()
{
    return open_file(":memory:");
}

TEST(Sqlite, ReadsAreStrict)
{
    Connection db = open_memory();
    ASSERT_TRUE(db.run("INSERT INTO t(name, amount) VALUES(?1,?2)", "María", 5));
    // The empty optional is bound as NULL. "x" stays a text in an INTEGER column, since SQLite
    // converts only texts that look like numbers; row 2 thus has a column of the wrong type for
    // both reads below.
    ASSERT_TRUE(db.run("INSERT INTO t(name, amount) VALUES(?1,?2)", std::optional<std::string>{}, "x"));

    EXPECT_EQ(db.value<std::string>("SELECT name FROM t WHERE id=?1", 1).value(), "María");
    EXPECT_EQ(db.value<std::string>("SELECT name FROM t WHERE id=9").error().code, AppError::no_row);
    EXPECT_FALSE(db.value<std::string>("SELECT name FROM t WHERE id=2"));
    EXPECT_EQ(db.value<std::optional<std::string>>("SELECT name FROM t WHERE id=2").value(), std::nullopt);
    // One value for two parameters: `bind_all` compares the numbers before anything is bound.
    // SQLite itself would take the unbound ?2 as NULL and answer with row 1.
    EXPECT_FALSE(db.value<std::int64_t>("SELECT amount FROM t WHERE id=?1 OR id=?2", 1));
    const auto amounts = db.rows("SELECT amount FROM t ORDER BY id", [](const Row& row) { return row.integer(0); });
    EXPECT_FALSE(amounts) << "one unreadable row fails the whole list";
    EXPECT_FALSE(db.run("DELETE FROM t WHERE id=1; DELETE FROM t")) << "the second would never run";
}

TEST(Sqlite, LikeMindsNoCaseAccentsOrQuotes)
{
    Connection db = open_memory();
    for (const char* name : {"José Ángel", "JOSE PEÑA", "Lucía 5%", "Lucía 50", "Ana O’Hara", "Ana O'Hara"})
        ASSERT_TRUE(db.run("INSERT INTO t(name) VALUES(?1)", name));
    // Gives the ids of the matching rows without a separator, so "12" means rows 1 and 2. Over no
    // rows `group_concat` is NULL, hence the optional.
    const auto found = [&](const char* pattern) {
        return db
            .value<std::optional<std::string>>("SELECT group_concat(id,'') FROM t WHERE name LIKE ?1 ESCAPE '\\'",
                                               pattern)
            .value();
    };
    EXPECT_EQ(found("%josé%"), "12") << "the pattern of one search must not serve the next";
    EXPECT_EQ(found("%ANGEL"), "1");
    EXPECT_EQ(found("j_se pena"), "2");
    // SQLite receives `\%`, a literal percent sign, so "Lucía 50" stays out, while `_` stands for
    // the one letter í.
    EXPECT_EQ(found("LUCI_ 5\\%"), "3");
    EXPECT_EQ(found("ucia%"), std::nullopt);
    EXPECT_EQ(found("%o'hara"), "56");
    // Here the pattern comes from a column and changes between rows of one run, so a kept pattern
    // would give wrong answers. Without ESCAPE, this also reaches the `like` of two arguments.
    EXPECT_EQ(db.value<std::string>("SELECT group_concat(name LIKE p) FROM t, (SELECT '%ANG%' p UNION ALL SELECT"
                                    " 'l%') WHERE id<4")
                  .value(),
              "1,0,0,0,0,1");
    EXPECT_EQ(db.value<std::optional<std::int64_t>>("SELECT NULL LIKE 'a'").value(), std::nullopt);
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
    // One, not two: the action handed over in the abandoned transaction was dropped and did not
    // wait for the next commit.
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
        // No row 7 exists in `t`, but the deferred foreign key is checked only at COMMIT, so the
        // insert succeeds and the commit fails.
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
    // The inner query has the same text while the outer one is still between rows; sharing one
    // prepared statement would reset the outer. The sums are 1*1 + 2*1 = 3 and 1*2 + 2*2 = 6.
    const auto sums = db.rows(sql, [&](const Row& outer) {
        const auto inner = db.rows(sql, [](const Row& row) { return row.integer(0); }).value();
        std::int64_t sum = 0;
        for (const auto amount : inner)
            sum += amount * outer.integer(0);
        return sum;
    });
    EXPECT_EQ(sums.value(), (std::vector<std::int64_t>{3, 6}));
}

TEST(Sqlite, NothingFollowsATransactionThatAFullDiskRolledBack)
{
    Connection db = open_memory();
    ASSERT_TRUE(db.run("PRAGMA max_page_count=8"));
    int told = 0;
    {
        auto tx = Transaction::begin(db);
        ASSERT_TRUE(db.run("INSERT INTO t(name) VALUES('venta')"));
        // Eight pages hold 32,768 bytes at SQLite's usual page size of 4096, far less than this
        // text.
        ASSERT_FALSE(db.run("INSERT INTO t(name) VALUES(?1)", std::string(100'000, 'x')));
        ASSERT_TRUE(sqlite3_get_autocommit(db.handle())) << "SQLite was to roll back by itself";

        // With autocommit on again, this insert would be committed alone, without the sale it
        // belongs to.
        EXPECT_FALSE(db.run("INSERT INTO t(name) VALUES('su aviso')"));
        EXPECT_FALSE(db.run_batch("INSERT INTO t(name) VALUES('su aviso')"));
        db.after_commit([&] { ++told; });
        EXPECT_TRUE(tx->commit().error().is_sql(SQLITE_FULL));
    }
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM t"), 0);
    // The refusal ends with the transaction it concerned: a new one commits, and does not run the
    // former's action either.
    EXPECT_TRUE(Transaction::begin(db)->commit());
    EXPECT_EQ(told, 0);
}

TEST(Sqlite, NothingIsWrittenIntoAFileThatWasMovedAway)
{
    const TestFolder folder;
    Connection db = open_file(folder / "tienda.db");
    EXPECT_TRUE(Transaction::begin(db)->commit());
    std::filesystem::rename(folder / "tienda.db", folder / "antes.db");
    const std::string refusal = "No se guardó: el archivo de los datos ya no está en su lugar, o ahora hay otro. "
                                "Cierra el programa y vuelve a abrirlo.";
    EXPECT_EQ(Transaction::begin(db).error().text, refusal);
    // The copy has the same content under the right name, yet it is another file than the one the
    // connection holds open.
    std::filesystem::copy_file(folder / "antes.db", folder / "tienda.db");
    EXPECT_EQ(Transaction::begin(db).error().text, refusal);
    EXPECT_FALSE(db.in_transaction());
}

TEST(Sqlite, ARefusalNamesWhatCannotBeWritten)
{
    const TestFolder folder;
    const std::string file = folder / "tienda.db";
    open_file(file);
    Connection db = Connection::open(file, SQLITE_OPEN_READONLY).value();
    EXPECT_EQ(db.run("DELETE FROM t").error().text,
              "No se puede escribir en el archivo " + file +
                  ". Revisa que sea de tu usuario y que su disco no esté protegido.");
    EXPECT_EQ(display_app_error(Connection::open(folder / "nada/tienda.db", SQLITE_OPEN_READONLY).error()),
              "No se pudo usar el archivo: no existe.");
}

TEST(Sqlite, TextsAreUtf8)
{
    Connection db = open_memory();
    // A Latin-1 ñ, a sequence cut short, an encoded surrogate and an overlong slash. The first
    // literal is split because `a` would otherwise count as a digit of the hex escape.
    for (const std::string_view damaged : {"Pe\xF1"
                                           "a",
                                           "\xC3", "\xED\xA0\x80", "\xC0\xAF"}) {
        const auto bytes = std::as_bytes(std::span(damaged));
        // The CAST takes the blob's bytes over unchecked, so the damage gets past binding and has
        // to be caught on reading.
        EXPECT_FALSE(db.value<std::string>("SELECT CAST(?1 AS TEXT)", Blob(bytes.begin(), bytes.end())));
        EXPECT_FALSE(db.run("INSERT INTO t(name) VALUES(?1)", damaged));
    }
    EXPECT_EQ(db.value<std::string>("SELECT ?1", "Peña \uFFFD 👗"), "Peña \uFFFD 👗");
}

TEST(Sqlite, AListStandsForItsValues)
{
    Connection db = open_memory();
    const std::vector<SqlValue> list{2, std::string("tres"), {}, 5, 6};
    // The list fills ?2 to ?6, and 7 lands on ?7. `typeof` stands around ?4 because joining a NULL
    // with || would make the whole result NULL.
    EXPECT_EQ(db.value<std::string>("SELECT ?1||?2||?3||typeof(?4)||?5||?6||?7", 1, list, 7), "12tresnull567");
    EXPECT_FALSE(db.value<int>("SELECT ?1+?2", list));
}

TEST(Sqlite, AReadTransactionSeesOneStateAndHoldsNobodyUp)
{
    const TestFolder folder;
    Connection till = *Connection::open(folder / "t.db", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    ASSERT_TRUE(till.run_batch("PRAGMA journal_mode=WAL; CREATE TABLE t(a)"));
    Connection phone = *Connection::open(folder / "t.db", SQLITE_OPEN_READONLY);
    {
        const auto reading = ReadTransaction::begin(phone);
        // This read comes before the till's insert; in WAL mode the writer can commit while the
        // reader keeps the state it began with.
        EXPECT_EQ(phone.value<int>("SELECT COUNT(*) FROM t"), 0);
        ASSERT_TRUE(till.run("INSERT INTO t VALUES(1)"));
        EXPECT_TRUE(ReadTransaction::begin(phone)) << "an inner one, which ends here";
        // Still 0: the end of the inner one must not have ended the outer.
        EXPECT_EQ(phone.value<int>("SELECT COUNT(*) FROM t"), 0);
    }
    EXPECT_EQ(phone.value<int>("SELECT COUNT(*) FROM t"), 1);
}

} // namespace
} // namespace tendora
