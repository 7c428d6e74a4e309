/*
 * Follows what one administrator's page hears on its event stream while the till's data, the date,
 * the database file or the session changes. Most steps run a tick and compare everything received
 * since the last look, so an empty string proves that nothing was repeated.
 */
#include "pruebas/web/web.h"

namespace tendora::web {
namespace {

using namespace std::chrono_literals;

class LiveTest : public WebTest {
protected:
    std::string after_a_tick()
    {
        tick();
        return page->take();
    }

    // Opened before any tick, so its first event is that of a till not yet read.
    std::shared_ptr<HeardStream> page = admin.get("/api/vivo").stream;
};

TEST_F(LiveTest, APageHearsOfEachChangeOnce)
{
    EXPECT_EQ(page->take(), "event: cambio\ndata: 0\n\n");
    EXPECT_EQ(after_a_tick(), "event: cambio\ndata: 0-0\n\n");
    EXPECT_EQ(after_a_tick(), "");

    // The second counter follows the highest audit id, so the chosen 7 comes back as "0-7".
    ASSERT_TRUE(db.run("INSERT INTO audit(id,at,user_id,action,detail) VALUES(7,'',1,'x','')"));
    EXPECT_EQ(after_a_tick(), "event: cambio\ndata: 0-7\n\n");
    EXPECT_EQ(employee.get("/api/vivo").stream->take(), "event: cambio\ndata: 0-7\n\n");

    // A notice arrives without a tick.
    admin.post("/api/oculto", {{"oculto", true}});
    EXPECT_EQ(page->take(), "event: nota\ndata: 1\n\n");
}

TEST_F(LiveTest, APageLeftOpenOverMidnightHearsOfTheNewDay)
{
    set_clock_for_tests(DateTime{{2026, 3, 5}, 23, 59, 59});
    after_a_tick();
    EXPECT_EQ(after_a_tick(), "");
    // The counters are unchanged, yet the new day sends them again, because a page may be showing
    // today's figures.
    set_clock_for_tests(DateTime{{2026, 3, 6}});
    EXPECT_EQ(after_a_tick(), "event: cambio\ndata: 0-0\n\n");
    EXPECT_EQ(after_a_tick(), "");
    set_clock_for_tests({});
}

TEST_F(LiveTest, AnUnreadableTillIsToldAndLoggedOnceAndEndsNoSession)
{
    after_a_tick();
    std::filesystem::rename(config.ruta_base, folder / "aparte.db");
    EXPECT_EQ(after_a_tick(), "event: problema\ndata: base\n\n");
    EXPECT_EQ(after_a_tick(), "");
    const Reply refusal = admin.get("/api/yo");
    EXPECT_EQ(refusal.status, 503);
    EXPECT_EQ(refusal.error(), "No se encontró la base de datos en " + config.ruta_base.string() +
                                   ". Cierra el programa de la caja y vuelve a abrirlo.");
    // Two ticks and a refused request leave one line.
    EXPECT_EQ(logged().size(), 1u);

    std::filesystem::rename(folder / "aparte.db", config.ruta_base);
    EXPECT_EQ(after_a_tick(), "event: cambio\ndata: 0-0\n\n");
    EXPECT_EQ(logged().back(), "La base de datos se puede leer otra vez.");
    EXPECT_EQ(admin.get("/api/yo").status, 200);
}

TEST_F(LiveTest, AQuietPageIsKeptAliveUntilItsSessionEnds)
{
    after_a_tick();
    pass(14s);
    EXPECT_EQ(after_a_tick(), "");
    // 14 and 1 make the 15 seconds of silence; the keep-alive then starts the wait afresh.
    pass(1s);
    EXPECT_EQ(after_a_tick(), ":\n\n");
    EXPECT_EQ(after_a_tick(), "");

    // The stream and its keep-alives did not prolong the session.
    pass(30min);
    EXPECT_EQ(after_a_tick(), "event: salir\ndata: 1\n\n");
    EXPECT_FALSE(page->is_open());
    // The test holds the last reference, so the server has let go of the stream.
    EXPECT_EQ(page.use_count(), 1);
    EXPECT_EQ(get_page_viewers(*hub), Texts{});
}

} // namespace
} // namespace tendora::web
