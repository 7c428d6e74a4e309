/*
 * Runs the database of phone changes and notices against a real file and checks what is read back.
 * The clock is fixed by hand wherever a date or an age matters, so the expected texts are exact.
 * The cases cover a missing file, a damaged or locked one, the results of changes, and the life of
 * a notice.
 */
#include "comun/archivos.h"
#include "comun/fechas.h"
#include "pruebas/web/web.h"
#include "web/datos/bitacora.h"

namespace tendora::web {
namespace {

class BitacoraTest : public WebTest {
protected:
    // Clears the fixed clock even when an ASSERT has ended the test early, so that no later test
    // runs at that time.
    ~BitacoraTest() override { set_clock_for_tests({}); }

    const std::filesystem::path file = config.ruta_bitacora;
};

TEST_F(BitacoraTest, AMissingFileReadsAsEmptyAndIsMadeForItsOwnerAlone)
{
    std::filesystem::remove(file); // the server made it when it started
    using std::filesystem::perms;
    // Reading must not create the file, which the check after these two reads proves; opening it
    // with `open_bitacora` does.
    EXPECT_TRUE(list_action_entries(file, "").value().empty());
    EXPECT_TRUE(list_shift_adjustments(file).empty());
    EXPECT_FALSE(std::filesystem::exists(file));

    EXPECT_EQ(open_bitacora(file)->value<int>("SELECT COUNT(*) FROM sqlite_master WHERE type='table'"), 7);
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);
}

TEST_F(BitacoraTest, ADamagedFileIsSetAsideForANewOneAndALockedOneIsNot)
{
    // Twenty rows of 3000 characters take some 60,000 bytes, so damage that starts at byte 8192 is
    // sure to hit stored rows.
    const auto write = [&] { return insert_action_entry(file, {.despues = std::string(3000, 'x')}); };
    const auto count_files = [&] { return list_file_names(file.parent_path())->size(); };
    const auto damage = [&](std::size_t from) { // as a failing disk does
        std::string bytes = read_file(file).value();
        std::fill(bytes.begin() + static_cast<std::ptrdiff_t>(from), bytes.end(), '\x7f');
        ASSERT_TRUE(write_file(file, bytes, Access::OwnerOnly));
    };
    for (int i = 0; i < 20; ++i)
        ASSERT_TRUE(write());
    const std::size_t files = count_files();
    {
        Connection other = open_bitacora(file).value();
        // A lock makes the write fail just as damage would, but the file has to stay: the count of
        // files is unchanged, and the next id is 21, after the twenty rows from before.
        ASSERT_TRUE(other.run_batch("BEGIN EXCLUSIVE"));
        EXPECT_EQ(write().error().text, "No se pudo preparar la bitácora de la web. No se hizo ningún cambio.");
        EXPECT_EQ(count_files(), files);
    }
    EXPECT_EQ(write(), 21);

    std::size_t aside = 0;
    for (const std::size_t from : {8192, 0}) { // some pages, then all of it
        // `aside` goes up first, so the rounds run at 10:00:01 and 10:00:02 and expect one and two
        // files set aside.
        set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 0, static_cast<int>(++aside)});
        damage(from);
        // Id 1 shows that the row went into a new, empty database.
        EXPECT_EQ(write(), 1);
        EXPECT_EQ(count_files(), files + aside);
        const auto notices = list_recent_notices(file).value();
        ASSERT_EQ(notices.size(), 1U);
        EXPECT_TRUE(notices[0].texto.contains("actívalos otra vez en cada celular"));
        EXPECT_EQ(logged("La bitácora estaba dañada").size(), aside);
    }
}

TEST_F(BitacoraTest, OnlyAChangeThatWasDoneAdjustsItsShift)
{
    set_clock_for_tests(DateTime{{2026, 3, 5}, 10, 0, 0});
    for (const auto& [shift, result] : {std::pair{3, "hecho"}, {3, "hecho"}, {4, "NIP incorrecto"}})
        set_action_result(file, insert_action_entry(file, {.turno_original = shift}).value(), result);
    ASSERT_TRUE(insert_action_entry(file, {.turno_original = 5}));

    Texts shown;
    // Row 1 repeats row 2, so `id>1` leaves one row each for done, failed and still pending.
    const auto rows = list_action_entries(file, "WHERE id>1 ORDER BY id").value();
    for (const ActionLogRow& row : rows)
        shown.push_back(row.resultado);
    EXPECT_EQ(shown, (Texts{"Hecho", "No se hizo: NIP incorrecto", "Sin terminar (revisa en la caja)"}));
    EXPECT_EQ(list_shift_adjustments(file), (std::map<std::int64_t, std::string>{{3, "2026-03-05 10:00:00"}}));
}

TEST_F(BitacoraTest, ANoticeIsOverdueAfterTenMinutesAndStaysUntilItIsSeenAndTheDayIsOver)
{
    set_clock_for_tests(DateTime{{2026, 3, 5}, 13, 0, 0});
    const auto id = insert_notice(file, ana.id, "Ana", "Falta cambio").value();
    ASSERT_TRUE(insert_notice(file, alert_sender_id, "Alerta", "Retiro"));

    set_clock_for_tests(DateTime{{2026, 3, 5}, 13, 9, 59});
    EXPECT_FALSE(list_recent_notices(file)->at(1).vencida);
    set_clock_for_tests(DateTime{{2026, 3, 5}, 13, 10, 0});
    // Newest first puts Ana's notice at index 1. It turns overdue at exactly ten minutes, while
    // the alert of the same age does not.
    EXPECT_TRUE(list_recent_notices(file)->at(1).vencida);
    EXPECT_FALSE(list_recent_notices(file)->at(0).vencida);

    EXPECT_EQ(mark_notice_seen(file, id, 1, "Rosa").value(), Seen::First);
    // The second person gets `Again` and is still recorded as having seen it, but `visto_por`
    // keeps the first name, Rosa.
    EXPECT_EQ(mark_notice_seen(file, id, 3, "Maite").value(), Seen::Again);
    EXPECT_EQ(list_seen_notice_ids(file, 3), std::set{id});
    EXPECT_EQ(
        write_json(list_recent_notices(file)->at(1)),
        R"({"id":1,"fecha":"05/03/2026","hora":"1:00 p. m.","de":"Ana","texto":"Falta cambio","visto_por":"Rosa",)"
        R"("visto_hora":"1:10 p. m.","alerta":false,"en":"2026-03-05 13:00:00","vencida":false,"yo_visto":false})");

    set_clock_for_tests(DateTime{{2026, 3, 6}});
    // Ana's notice was seen and is from yesterday, so it drops out; the unseen alert remains.
    EXPECT_EQ(list_recent_notices(file)->size(), 1u);
}

} // namespace
} // namespace tendora::web
