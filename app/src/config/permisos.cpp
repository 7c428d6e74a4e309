/*
 * Draws the settings tab with the shop's rules as cards in two columns: what employees may do,
 * withdrawals, layaway and credit terms, alerts and the wallet. The cards share one SettingsForm,
 * app.config.form, and each setting is tied to it by its text key, such as "perm_discounts". The
 * controls change that form in place and the save bar at the top handles it as a whole, so a new
 * setting needs its key in the form as well as a line in a card.
 */
#include "config/permisos.h"

#include "config/celular.h"
#include "config/formulario.h"
#include "widgets/ajustes.h"
#include "widgets/campos.h"

namespace tendora {
namespace {

// The three flags sit in an inner column without gaps, so they read as one list; the number below
// belongs to the card itself and keeps the card's usual spacing.
void draw_employees_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Lo que pueden hacer los empleados", [&](Ui& card) {
        card.column({.gap = Vec{0, 0}}, [&](Ui& list) {
            draw_flag_setting(list, form, {"perm_discounts", "Dar descuentos"});
            draw_flag_setting(list, form, {"perm_cancel", "Cancelar ventas y hacer cambios (mismo día)"});
            draw_flag_setting(list, form, {"perm_reports", "Ver reportes"});
        });
        draw_number_setting(card, form,
                            {"max_discount_pct", "Descuento máximo sin NIP de administración (%, 0 = sin tope)"});
    });
}

void draw_withdrawals_card(Ui& ui, SettingsForm& form)
{
    // The texts are passed without keys, so their order matters to what "withdraw_policy" means:
    // keep it when rewording one.
    static constexpr std::string_view policies[]{"Libres (solo se registra quién, cuánto y por qué)",
                                                 "Con tope: arriba del tope necesitan el NIP de administración",
                                                 "Todos necesitan el NIP de administración"};
    wide_card(ui, "Retiros de efectivo de los empleados", [&](Ui& card) {
        // Reads, draws and writes back in one step, so the choice is set again with each picture,
        // clicked or not.
        set_choice(form, "withdraw_policy", radio_list(card, get_choice(form, "withdraw_policy"), policies));
        // Shown whatever the policy is, though only the second one speaks of a limit.
        draw_number_setting(card, form, {"withdraw_limit", "Tope de retiro sin NIP"});
    });
}

void draw_terms_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Apartados y crédito", [&](Ui& card) {
        draw_number_setting(card, form, {"layaway_days", "Días para liquidar un apartado"});
        draw_number_setting(card, form, {"layaway_min_pct", "Anticipo mínimo (%)"});
        draw_number_setting(card, form, {"credit_days", "Días de crédito"});
    });
}

void draw_alerts_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Avisos", [&](Ui& card) {
        draw_number_setting(card, form, {"alert_days", "Avisar de apartados que vencen en los próximos (días)"});
        draw_number_setting(card, form, {"credit_warn_days", "Avisar de crédito cuando falten (días para el mes)"});
        draw_number_setting(card, form, {"cash_alert", "Recomendar un retiro arriba de (0 = sin aviso)"});
    });
}

// The fields and labels form one sentence, and wrapping lets it break in a narrow card. With
// reward 50 and every 1000 it reads: "Dar 50 de monedero por cada 1000 en compras".
void draw_wallet_rule_row(Ui& ui, std::string& reward, std::string& every)
{
    ui.row({.wrap = true}, [&](Ui& row) {
        label(row, "Dar");
        money_field(row, reward, {.width = 110, .select_all = true, .name = "Se gana"});
        label(row, "de monedero por cada");
        money_field(row, every, {.width = 130, .select_all = true, .name = "Por cada (en compras)"});
        label(row, "en compras (sin importar el tiempo).", {.whole = true});
    });
}

void draw_wallet_notice_row(Ui& ui, std::string& notify)
{
    ui.row({.wrap = true}, [&](Ui& row) {
        label_wrapped(row, "Recomendar avisarle por WhatsApp cuando su monedero llegue a");
        money_field(row, notify, {.width = 110, .select_all = true, .name = "Aviso de monedero"});
        label(row, "(0 = sin aviso)", {.whole = true});
    });
}

void draw_wallet_card(Ui& ui, SettingsForm& form)
{
    wide_card(ui, "Monedero", [&](Ui& card) {
        draw_flag_setting(card, form, {"wallet_on", "Monedero encendido"});
        // The rows edit the form's own strings by reference. at() creates no entry, so the form
        // must already hold these keys when the card is drawn.
        draw_wallet_rule_row(card, form.typed.at("wallet_reward"), form.typed.at("wallet_every"));
        separator(card);
        draw_wallet_notice_row(card, form.typed.at("wallet_notify"));
    });
}

} // namespace

void draw_permissions_tab(App& app, Ui& ui)
{
    SettingsForm& form = app.config.form;
    const auto draw_left = [&](Ui& side) {
        draw_employees_card(side, form);
        draw_withdrawals_card(side, form);
        draw_terms_card(side, form);
    };
    const auto draw_right = [&](Ui& side) {
        draw_alerts_card(side, form);
        draw_wallet_card(side, form);
        draw_page_address_card(app, side);
    };
    // Drawn before the cards, so a click on it meets the form as the previous picture left it.
    draw_save_bar(app, ui);
    draw_card_columns(ui, draw_left, draw_right);
}

} // namespace tendora
