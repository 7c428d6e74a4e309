/*
 * Checks the reading and saving of config.toml, the daily log, and the Spanish texts for times and
 * days. The first two run on real files: ConfigTest holds a folder of its own, and each log test
 * points the process-wide log at its folder with init_web_logging. The clock is shared as well, so
 * a test that fixes it gives it back with an empty value.
 */
#include "comun/archivos.h"
#include "pruebas/mundo/carpeta.h"
#include "web/base/config.h"
#include "web/base/registro.h"
#include "web/base/textos.h"

#include <gtest/gtest.h>

namespace tendora::web {
namespace {

class ConfigTest : public testing::Test {
protected:
    Result<Config> load(std::string_view text)
    {
        EXPECT_TRUE(write_file(file, text));
        return load_web_config(folder.path());
    }

    TestFolder folder;
    std::filesystem::path file = folder / "config.toml";
};

TEST_F(ConfigTest, TheExampleHoldsTheDefaults)
{
    const auto values = [](const Config& c) {
        return std::tuple(c.ruta_base, c.ip, c.puerto, c.dias_por_vencer, c.stock_bajo, c.minutos_sesion,
                          c.dias_registros, c.ruta_bitacora, c.dominio);
    };
    // No file exists yet, so this call writes the example and reads it back. The empty file loaded
    // next takes its values from the code alone. The two must agree, so a default changed in one
    // place has to be changed in the other.
    const Config example = load_web_config(folder.path()).value();
    EXPECT_TRUE(std::filesystem::exists(file));
    EXPECT_EQ(values(example), values(load("").value()));
    EXPECT_EQ(example.ruta_bitacora, folder / "bitacora.db");
}

TEST_F(ConfigTest, ValuesAreTidiedAndNonsenseIsAFailure)
{
    const Config config =
        load("otra = [1]\nminutos_sesion = 99999\ndias_por_vencer = -1\ndominio = ' https://http://Tienda.MX// '")
            .value();
    EXPECT_EQ(config.minutos_sesion, 1440);
    EXPECT_EQ(config.dias_por_vencer, 0);
    EXPECT_EQ(config.dominio, "tienda.mx");

    EXPECT_EQ(load("\npuerto = 'ocho'").error().text,
              "No se pudo leer config.toml: en la línea 2 debe ir un número entero.");
    EXPECT_TRUE(
        load("\nip = \"").error().text.starts_with("No se pudo leer config.toml: hay un error en la línea 2 ("));
}

TEST_F(ConfigTest, SavingTheAddressKeepsEveryOtherLine)
{
    // A comment and the longer key ipx are not taken for ip, a replaced line keeps its carriage
    // return, and an added one goes above the first table, as below [otra] it would belong to that
    // table.
    const std::pair<std::string, std::string> cases[]{
        {"# ip = 1\r\n  ip= '1.1.1.1'\r\nipx = 2\r\n", "# ip = 1\r\nip = \"10.0.0.7\"\r\nipx = 2\r\n"},
        {"puerto = 1\n", "puerto = 1\nip = \"10.0.0.7\"\n"},
        {"[otra]\nip = 1\n", "ip = \"10.0.0.7\"\n[otra]\nip = 1\n"}};
    for (const auto& [before, after] : cases) {
        ASSERT_TRUE(load(before));
        ASSERT_TRUE(save_page_ip(folder.path(), " 10.0.0.7 "));
        EXPECT_EQ(read_file(file), after);
    }
    for (const auto ip : {"", "10.0.0", "10.0.0.256", "::1", "10.0.0.7\"\npuerto = 1"})
        EXPECT_FALSE(save_page_ip(folder.path(), ip)) << ip;
    // A refused address leaves the file as the last good save left it.
    EXPECT_EQ(read_file(file), cases[2].second);
}

TEST(Log, AnEntryIsOneLineAndOnlyItsOwnOldFilesGo)
{
    const TestFolder folder;
    init_web_logging(folder.path(), 30);
    for (const auto name : {"tendora-web.2026-02-03.log", "tendora-web.2026-02-04.log", "otro.2020-01-01.log"})
        ASSERT_TRUE(write_file(folder / "registros" / name, ""));
    // Thirty days before 5 March 2026 is 3 February: the file of that day goes, that of the 4th
    // stays.
    set_clock_for_tests(DateTime{{2026, 3, 5}, 9, 7, 1});
    log_failed_attempt("uno\n{}", "\x1b[dos");
    set_clock_for_tests({});

    EXPECT_EQ(read_file(folder / "registros/tendora-web.2026-03-05.log"),
              "05/03/2026 09:07:01  WARN tendora_web: uno[dos\n");
    EXPECT_EQ(list_file_names(folder / "registros"),
              (std::vector<std::string>{"otro.2020-01-01.log", "tendora-web.2026-02-04.log",
                                        "tendora-web.2026-03-05.log"}));
}

TEST(Log, ADayHasRoomForOnlySoManyFailedAttemptsAlsoAfterARestart)
{
    const TestFolder folder;
    set_clock_for_tests(DateTime{{2026, 3, 5}, 9, 7, 1});
    const std::string name(1000, 'x');
    // Each entry is 1040 bytes, so the 1009th crosses 1,048,576 and is the last one written, in
    // the third run. No run writes more than 400, so the limit is reached only if the file is
    // counted again after init_web_logging.
    for (int run = 0; run < 4; ++run) {
        init_web_logging(folder.path(), 30);
        for (int i = 0; i < 400; ++i)
            log_failed_attempt("{}", name);
        log_info("Entró Rosa");
        write_log(LogLevel::Warning, "Aviso push a Rosa: no llegó", "tendora_web::push");
    }
    set_clock_for_tests(DateTime{{2026, 3, 6}, 0, 0, 0});
    log_failed_attempt("otro día");
    set_clock_for_tests({});
    EXPECT_TRUE(read_file(folder / "registros/tendora-web.2026-03-06.log").value().contains("otro día\n"));
    const std::string log = read_file(folder / "registros/tendora-web.2026-03-05.log").value();
    EXPECT_GT(log.size(), 1'000'000u);
    EXPECT_LT(log.size(), 1'060'000u);
    EXPECT_TRUE(log.contains("x (Hoy ya no se anotan más.)\n"));
    EXPECT_TRUE(log.ends_with("INFO tendora_web: Entró Rosa\n"
                              "05/03/2026 09:07:01  WARN tendora_web::push: Aviso push a Rosa: no llegó\n"));
}

TEST(WebTexts, TimesAndDays)
{
    EXPECT_EQ(time_text_12h("2026-03-05 00:05:00"), "12:05 a. m.");
    EXPECT_EQ(time_text_12h("2026-03-05 12:00"), "12:00 p. m.");
    EXPECT_EQ(time_text_12h("2026-03-05 9:05:00"), "");
    EXPECT_EQ(long_date_text({2026, 3, 4}), "Miércoles 4 de marzo");
}

} // namespace
} // namespace tendora::web
