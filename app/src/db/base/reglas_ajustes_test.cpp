/*
 * Checks both outcomes of `check_settings`: the exact sentence of a refusal, and the form in which
 * accepted texts are to be stored. Several cases depend on what the fixture's store yields for
 * keys outside the batch, namely 30 days of credit and a wallet that is on.
 */
#include "db/base/reglas_ajustes.h"
#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

using SettingBounds = CashTest;

TEST_F(SettingBounds, RefuseEachWithItsSentence)
{
    const std::string wallet = "Para el monedero escribe cuánto se gana y por cada cuánto en compras.";
    // Each batch is judged by itself and none is saved, so the cases do not affect one another. An
    // empty sentence means the batch is accepted: a reward of 0 passes once the wallet is turned
    // off beside it.
    const std::pair<SettingPairs, std::string> cases[]{
        {{{"business_name", "  "}}, "Escribe el nombre del negocio."},
        {{{"paper_chars", "40"}}, "Elige el ancho del papel."},
        {{{"drawer_pin", ""}}, "Elige el pin del cajón."},
        {{{"withdraw_policy", "Tope"}}, "Elige cómo funcionan los retiros."},
        {{{"layaway_days", "366"}}, "Días para liquidar un apartado: escribe un número de 0 a 365."},
        {{{"layaway_min_pct", "101"}}, "Anticipo mínimo: escribe un número de 0 a 100."},
        {{{"credit_days", "0"}}, "Días de crédito: escribe un número de 1 a 365."},
        {{{"max_discount_pct", "-1"}}, "Descuento máximo: escribe un número de 0 a 100."},
        {{{"lock_minutes", "241"}}, "Minutos para bloquear la caja: escribe un número de 0 a 240."},
        {{{"alert_days", ""}}, "Días de aviso de apartados: escribe un número de 0 a 60."},
        {{{"credit_warn_days", "31"}}, "Días de aviso de crédito: escribe un número de 0 a 30."},
        {{{"credit_days", "10"}, {"credit_warn_days", "12"}},
         "Días de aviso de crédito: escribe un número de 0 a 10."},
        {{{"withdraw_limit", "-5"}}, "Tope de retiro: la cantidad no es válida."},
        {{{"cash_alert", "1.234"}}, "Aviso de efectivo: la cantidad no es válida."},
        {{{"cash_alert", "12,50"}}, "Aviso de efectivo: la cantidad no es válida."},
        {{{"wallet_every", "x"}}, "Monedero, cada cuánto en compras: la cantidad no es válida."},
        {{{"wallet_reward", "x"}}, "Monedero, cuánto se gana: la cantidad no es válida."},
        {{{"wallet_notify", "x"}}, "Monedero, aviso: la cantidad no es válida."},
        {{{"wallet_reward", "0"}}, wallet},
        {{{"wallet_every", ""}}, wallet},
        {{{"wallet_on", "0"}, {"wallet_reward", "0"}}, ""},
        {{{"respaldos_v2", ""}}, "Un ajuste no es válido."},
        {{}, "No cambiaste nada."},
    };
    for (const auto& [pairs, refusal] : cases)
        EXPECT_EQ(message(check_settings(db, pairs)), refusal);
}

TEST_F(SettingBounds, GiveWhatIsToBeStored)
{
    // The name loses its leading space and is then cut to 60 characters: 59 letters and "ñ", which
    // stays whole although UTF-8 gives it two bytes. In "$1,500.5" the comma separates thousands,
    // so it is accepted.
    const SettingPairs typed{{"business_name", " " + std::string(59, 'a') + "ñandú"},
                             {"lock_minutes", " +0240 "},
                             {"withdraw_limit", "$1,500.5"},
                             {"cash_alert", ""},
                             {"perm_cancel", "true"},
                             {"perm_reports", "sí"}};
    const SettingPairs stored{{"business_name", std::string(59, 'a') + "ñ"},
                              {"lock_minutes", "240"},
                              {"withdraw_limit", "1500.50"},
                              {"cash_alert", "0"},
                              {"perm_cancel", "1"},
                              {"perm_reports", "0"}};
    EXPECT_EQ(check_settings(db, typed), stored);

    // `set_setting` puts the text in without `check_settings`, which would refuse it as new, as
    // the cases above show.
    ASSERT_TRUE(set_setting(db, "cash_alert", "12,50")); // as it has always been read
    // In cents: 125000, or 1250 pesos, because the comma is ignored rather than read as a decimal
    // point.
    EXPECT_EQ(get_money_setting(db, "cash_alert"), 1'250'00);
    EXPECT_EQ(check_settings(db, {{"cash_alert", "12,50"}}), (SettingPairs{{"cash_alert", "1250"}}));
}

} // namespace
} // namespace tendora
