/*
 * Pins down when a remembered read goes back to the store and what is given meanwhile. The fixture
 * stores one note, remembers it and sets a shared read counter to zero; the tests then write,
 * begin pictures and compare both the texts and the counter. Where reads run in other threads, the
 * tests wait for the tasks before they begin the next picture, because a finished result is only
 * taken up there.
 */
#include "comun/fechas.h"
#include "db/base/abrir.h"
#include "db/base/lecturas.h"
#include "db/base/vigia.h"
#include "db/ventas/carrito.h"
#include "pruebas/almacen/almacen.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

#include <semaphore>

namespace tendora {
namespace {

int reads = 0;

Result<std::string> read_note(Db& db, std::string_view key)
{
    ++reads;
    return db.value<std::string>("SELECT value FROM settings WHERE key=?1", key);
}

void write_note(Db& db, std::string_view key, std::string_view value)
{
    ASSERT_TRUE(db.run("INSERT OR REPLACE INTO settings(key,value) VALUES(?1,?2)", key, value));
}

class RememberedReads : public testing::Test {
protected:
    void SetUp() override
    {
        write_note(db, "a", "uno");
        db.memory().start_picture(db);
        // Read once here, so "a" is already known when the counter goes back to zero. Tests that
        // expect no read, or only one, count on it.
        note("a");
        reads = 0;
    }
    void TearDown() override { set_clock_for_tests({}); }

    std::string note(const std::string& key) { return remembered(db, read_note, key).value_or("-"); }

    // Declared before `db`, so the connection is destroyed first and the folder that holds its
    // file afterwards.
    TestFolder folder;
    Db db = *open_database(folder / "tienda.db");
};

TEST_F(RememberedReads, AskTheStoreOnlyForWhatIsNotKnown)
{
    write_note(db, "b", "dos");
    for (int picture = 0; picture < 3; ++picture) {
        db.memory().start_picture(db);
        EXPECT_EQ(note("a") + note("b") + note("a"), "unodosuno");
    }
    // Nine questions cost two reads: the write of "b" outdated "a" as well, so the first picture
    // reads both once, and the connection's own write does not move `data_version` for the later
    // pictures.
    EXPECT_EQ(reads, 2);
}

TEST_F(RememberedReads, SeeEveryChangeWhoeverMadeIt)
{
    write_note(db, "a", "propia");
    EXPECT_EQ(note("a"), "propia");

    Db phone = *open_database(folder / "tienda.db");
    write_note(phone, "a", "ajena");
    // The other connection's write does not show in this one's `total_changes`, so it is noticed
    // here, whereas the own write above was seen by the very next question.
    db.memory().start_picture(db);
    EXPECT_EQ(note("a"), "ajena");

    reads = 0;
    set_clock_for_tests(DateTime{{2031, 5, 6}, 0, 0, 1});
    db.memory().start_picture(db);
    note("a");
    EXPECT_EQ(reads, 1) << "another day may change any answer";

    db = *open_memory_database();
    EXPECT_EQ(note("a"), "-");
}

TEST_F(RememberedReads, RememberNothingOfATransaction)
{
    {
        const auto tx = Transaction::begin(db);
        write_note(db, "a", "a medias");
        EXPECT_EQ(note("a"), "a medias");
    }
    // The transaction ended without a commit. Inside it the remembered count was -1, which differs
    // from the count outside, so this question forgets the half-made text and reads again.
    EXPECT_EQ(note("a"), "uno");
}

TEST_F(RememberedReads, SurviveTheSavedDraft)
{
    ASSERT_TRUE(save_draft(db, "x"));
    note("a");
    // The count stays at zero only if the rows written for the draft are reported to
    // `ignore_changes`, which keeps the difference that `notice_own_changes` compares the same.
    // The next write must still be noticed.
    EXPECT_EQ(reads, 0);
    write_note(db, "a", "otra");
    EXPECT_EQ(note("a"), "otra");
}

TEST_F(RememberedReads, StayValidWhileThePictureIsDrawn)
{
    // The reference must outlive both the write and the change of store. No picture may begin
    // before its last use, since `start_picture` destroys the answers set aside.
    const Result<std::string>& before = remembered(db, read_note, "a");
    write_note(db, "a", "cambiada por un clic");
    EXPECT_EQ(note("a"), "cambiada por un clic");
    db = *open_memory_database();
    note("a");
    EXPECT_EQ(*before, "uno");
}

TEST_F(RememberedReads, AskAgainWhatFailedInTheNextPicture)
{
    note("falta");
    note("falta");
    EXPECT_EQ(reads, 1);
    db.memory().start_picture(db);
    note("falta");
    note("a");
    // Beginning a picture erased the failure alone: "falta" is read a second time, while "a" still
    // comes from the read in `SetUp`.
    EXPECT_EQ(reads, 2);
}

TEST_F(RememberedReads, ThatAreSlowShowTheLastAnswerMeanwhile)
{
    int woken = 0;
    db.memory().wake = [&] { ++woken; };
    const auto slow_note = [&](const std::string& key) {
        const auto* answer = remembered_in_background(db, read_note, key);
        return answer ? answer->value_or("falla") : "nada";
    };
    const auto next_picture = [&] {
        wait_for_tasks();
        db.memory().start_picture(db);
    };
    EXPECT_EQ(slow_note("a"), "nada");
    next_picture();
    EXPECT_EQ(slow_note("a"), "uno");

    write_note(db, "a", "dos");
    EXPECT_EQ(slow_note("a"), "uno");
    wait_for_tasks();
    write_note(db, "a", "tres"); // too late for the answer that lies ready
    next_picture();
    EXPECT_EQ(slow_note("a"), "dos");
    next_picture();
    EXPECT_EQ(slow_note("a"), "tres");
    next_picture();
    EXPECT_EQ(slow_note("b"), "nada") << "another question's answer is none";
    next_picture();
    EXPECT_EQ(slow_note("b"), "falla");
    next_picture();
    // The four are "a" as "uno", "dos" and "tres", and the failed "b". Each ran as one task and
    // woke once; the repeated questions in between started nothing.
    EXPECT_EQ(std::pair(reads, woken), std::pair(4, 4)) << "at rest nothing is worked out";

    db = *open_memory_database();
    write_note(db, "a", "en memoria");
    EXPECT_EQ(slow_note("a"), "en memoria");

    write_note(db, "lastre", std::string(9 << 20, 'x')); // a copy of that size is read beside the window too
    write_note(db, "c", "recibida");
    db = *open_received_copy(*take_image(db), [](Db&) { return Result<void>(); });
    next_picture();
    EXPECT_EQ(slow_note("c"), "nada");
    next_picture();
    EXPECT_EQ(slow_note("c"), "recibida");
    // From here the connection's count differs from `origin.changes`, so `reader_of` gives no
    // function and the read runs at once on `db` itself. Its result still waits for
    // `start_picture`, which is why the old text is given once more.
    write_note(db, "c", "cambiada");
    EXPECT_EQ(slow_note("c"), "recibida");
    next_picture();
    EXPECT_EQ(slow_note("c"), "cambiada") << "the bytes it came from do not know of that";
}

TEST_F(RememberedReads, ThatWouldBlinkWaitForTheirFirstAnswerAlone)
{
    const auto note_of = [&](const std::string& key) {
        return remembered_and_renewed(db, read_note, key).value_or("falla");
    };
    EXPECT_EQ(note_of("a") + note_of("b"), "unofalla");
    // The first answer also sets `begun_at`, so the same call finds nothing outdated and starts no
    // task.
    EXPECT_EQ(reads, 2) << "and nobody reads it a second time";
    write_note(db, "a", "dos");
    EXPECT_EQ(note_of("a"), "uno");
    wait_for_tasks();
    db.memory().start_picture(db);
    EXPECT_EQ(note_of("a"), "dos");
}

TEST_F(RememberedReads, OfASearchKeepWhatTheLastOneFound)
{
    write_note(db, "ab", "dos");
    write_note(db, "abc", "tres");
    const auto found = [&](const std::string& search) {
        const auto searched = searched_in_background(db, read_note, search);
        const std::string text = searched.answer ? searched.answer->value_or("falla") : "nada";
        return searched.is_last_one ? "antes " + text : text;
    };
    const auto next_picture = [&] {
        wait_for_tasks();
        db.memory().start_picture(db);
    };
    EXPECT_EQ(found("a"), "nada");
    EXPECT_EQ(found("ab"), "nada") << "the first is still worked on";
    next_picture();
    EXPECT_EQ(found("ab"), "antes uno");
    EXPECT_EQ(found("abc"), "antes uno");
    next_picture();
    // "a" and "ab" were both last touched in the previous picture. `last` compares with >=, so the
    // tie goes to the one added later, "ab".
    EXPECT_EQ(found("abc"), "antes dos");
    next_picture();
    EXPECT_EQ(found("abc"), "tres");
    EXPECT_EQ(found("ab"), "dos");
    EXPECT_EQ(reads, 3);
}

TEST_F(RememberedReads, AreWokenByACommitOfAnotherConnection)
{
    // Declared before the thread, whose destructor asks it to stop and joins it, so the semaphore
    // still exists for any late release.
    std::counting_semaphore<> changes(0);
    const std::jthread watch = watch_store(db.file(), [&] { changes.release(); });
    write_note(db, "a", "ajena");
    EXPECT_TRUE(changes.try_acquire_for(std::chrono::seconds(20)));
}

} // namespace
} // namespace tendora
