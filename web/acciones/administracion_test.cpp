/*
 * Drives the admin web endpoints through the test fixture and checks what reaches the change log
 * and which sentence comes back. The helpers post an operation by name and read the logged
 * `despues` texts straight from the log's database.
 */
#include "comun/texto.h"
#include "pruebas/web/cambios.h"

namespace tendora::web {
namespace {

class ForwardTest : public ChangesTest {
protected:
    Reply run(std::string name, std::string_view datos)
    {
        return admin.post("/api/admin/" + name, {{"datos", Json::parse(datos)}});
    }

    Texts logged_data()
    {
        return open_bitacora(config.ruta_bitacora)->values<std::string>("SELECT despues FROM acciones").value();
    }
};

// An object loses its `nip` key, while a list loses the PIN by position: index 1 when creating,
// index 2 when saving. `[2]` is too short to hold one and is logged unchanged.
TEST_F(ForwardTest, NoPinReachesTheChangeLogInEitherForm)
{
    run("usuario_crear", R"({"nombre": "Luz", "nip": "907381", "rol": "empleada"})");
    run("usuario_crear", R"(["Eva", "907381", "empleada"])");
    run("usuario_guardar", R"([2, "Ana", "907381", "empleada", true])");
    run("usuario_guardar", "[2]");
    EXPECT_EQ(logged_data(), (Texts{R"({"nombre":"Luz","rol":"empleada"})", R"(["Eva","empleada"])",
                                    R"([2,"Ana","empleada",true])", "[2]"}));
    EXPECT_TRUE(change_log().at(0).starts_with("administración | Usuario nuevo |"));
}

TEST_F(ForwardTest, OnlyWellFormedNamesThatChangeSomethingAreWrittenDown)
{
    for (const std::string& name : Texts{"Ver_caja", "caja2", std::string(41, 'a')})
        EXPECT_EQ(run(name, "null").error(), "Esa operación no existe.");
    run("ver_caja", "null");
    EXPECT_EQ(change_log(), Texts());

    // The text has 703 characters, so the log keeps 600 and an ellipsis. The ñ takes two bytes, so
    // a cut by bytes would give another result.
    const std::string long_text = "\"ñ" + std::string(700, 'a') + "\"";
    run("ver", long_text);
    EXPECT_EQ(logged_data(), Texts{first_characters(long_text, 600) + "…"});
}

TEST_F(ForwardTest, AMonthIsTwoNumbersWithinBounds)
{
    // Malformed text gives 400, while two readable numbers out of range give 422. Month 4294967295
    // must not wrap round to a small number.
    const std::pair<std::string, int> cases[]{{"2026-", 400},     {"-2026-3", 400},      {"2026-3-1", 400},
                                              {"2026-%203", 400}, {"2147483648-1", 400}, {"2026-4294967295", 422},
                                              {"1999-12", 422},   {"%2B2026-13", 422}};
    for (const auto& [month, status] : cases) {
        const Reply reply = admin.get("/api/pagos?mes=" + month);
        EXPECT_EQ(reply.status, status) << month;
        EXPECT_EQ(reply.error(), "Mes no válido.") << month;
    }
}

} // namespace
} // namespace tendora::web
