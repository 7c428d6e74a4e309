/*
 * Runs the migration on stores in memory that are first brought to an older version, filled with
 * rows of that time and then taken to the current one. The cases cover converted data, a changed
 * setting, a failure halfway and a store from a later version.
 */
#include "db/base/esquema.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace tendora {
namespace {

// Uses EXPECT because gtest's ASSERT macros need a function that returns void.
Db open_at_version(std::int64_t version)
{
    Db db(*Connection::open(":memory:", SQLITE_OPEN_READWRITE));
    EXPECT_TRUE(migrate_schema(db, version));
    return db;
}

TEST(Schema, TurnsArticlesIntoCategories)
{
    Db db = open_at_version(1);
    ASSERT_TRUE(db.run_batch(R"(
        INSERT INTO products(id,code,description,category,price,stock,active) VALUES
            (1,'a','lisa',' Blusa ',15000,4,1), (2,'b','Blusa','',15000,3,1), (3,'c','rayada','Blusa',20000,-5,1),
            (4,'d','Falda',' ',15000,1,1), (5,'e','vieja','Blusa',15000,9,0), (6,'f','Gorra','',900,1,0);
        INSERT INTO sale_items(id,sale_id,product_id,description,qty,price) VALUES
            (1,1,2,'',2,15000), (2,1,3,'',1,20000), (3,1,5,'',1,15000), (4,1,6,'',1,900);
        INSERT INTO layaway_items(id,layaway_id,product_id,description,qty,price) VALUES (1,1,4,'',3,15000);
    )"));
    ASSERT_TRUE(migrate_schema(db));

    const auto lines = [&](const char* sql) { return *db.value<std::string>(sql); };
    // Blusa at 15000 has 4 + 3 = 7 pieces, without the 9 of the inactive article, and the stock of
    // -5 became 0.
    EXPECT_EQ(lines("SELECT group_concat(id||':'||name||':'||price||':'||stock||':'||sort, ' ') FROM categories"),
              "1:Blusa $150:15000:7:1 2:Blusa $200:20000:0:2 3:Falda:15000:1:3");
    EXPECT_EQ(lines("SELECT group_concat(ifnull(category_id,'-')||':'||price, ' ') FROM sale_items"),
              "1:15000 2:20000 1:15000 -:900");
    // The layaway line now holds its total, 3 * 15000; sale lines keep the price per piece.
    EXPECT_EQ(lines("SELECT category_id||':'||price FROM layaway_items"), "3:45000");
}

TEST(Schema, RaisesOnlyTheFormerDefaultLockTime)
{
    // Batch 9 changes only the exact text "5"; a time that the shop chose itself stays.
    for (const auto& [before, after] : {std::pair("5", "45"), std::pair("15", "15")}) {
        Db db = open_at_version(8);
        ASSERT_TRUE(db.run("INSERT INTO settings VALUES('lock_minutes',?1)", before));
        ASSERT_TRUE(migrate_schema(db));
        EXPECT_EQ(db.value<std::string>("SELECT value FROM settings"), after);
    }
}

TEST(Schema, ContinuesAfterAFailureWhereItStopped)
{
    Db db = open_at_version(3);
    ASSERT_TRUE(db.run("ALTER TABLE customers ADD COLUMN imported_since TEXT")); // the last column of batch 5
    // Batch 4 is committed, then batch 5 fails at its last statement because the column is already
    // there.
    EXPECT_FALSE(migrate_schema(db));
    EXPECT_EQ(read_user_version(db), 4);
    // imported_paid comes from the first statement of batch 5, which had succeeded before the
    // rollback.
    EXPECT_FALSE(db.run("SELECT imported_paid FROM layaways")) << "half of a batch was kept";

    ASSERT_TRUE(db.run("ALTER TABLE customers DROP COLUMN imported_since"));
    EXPECT_TRUE(migrate_schema(db));
    EXPECT_EQ(read_user_version(db), schema_version);
}

TEST(Schema, LeavesANewerStoreAlone)
{
    Db db(*Connection::open(":memory:", SQLITE_OPEN_READWRITE));
    ASSERT_TRUE(db.run("PRAGMA user_version=" + std::to_string(schema_version + 1)));
    EXPECT_TRUE(migrate_schema(db));
    // No table at all shows that not even the first batch ran.
    EXPECT_EQ(db.value<int>("SELECT COUNT(*) FROM sqlite_master"), 0);
}

} // namespace
} // namespace tendora
