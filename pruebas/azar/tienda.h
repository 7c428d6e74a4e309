/// The shop in which free hands play, and what stands in for the world around it. All of it falls by the dice of
/// one seed, so that it can be played again.
#pragma once

#include "db/base/ajustes.h"
#include "db/pagos/horas_extra.h"
#include "db/pagos/sueldos.h"
#include "db/usuarios/usuarios.h"
#include "muestra/azar.h"
#include "muestra/demo.h"
#include "plataforma/maquina.h"
#include "plataforma/navegador.h"
#include "plataforma/selector.h"
#include "pruebas/web/web.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

namespace tendora::model {

// Four digits, and let_everybody_in gives it to user 3 in place of everybodys_pin.
inline constexpr std::string_view short_pin = "1234";

// The constructor puts pretended things in place of the machine, browser, file dialog and clock,
// then fills the database; the destructor takes them away again. They are set through free
// functions, outside this object, so one left behind would reach whatever runs next. Subclasses
// play by calling use_phone and let_time_pass, and by throwing the same dice.
class ShopOfChance : public web::WebTest {
protected:
    explicit ShopOfChance(std::int64_t seed) : dice(static_cast<std::uint64_t>(seed))
    {
        // HOME and the working directory both lead to the test's own folder, so that files named
        // by a relative path, or by one built on HOME, end up there.
        set_machine_for_tests(PretendedMachine{.environment = {{"HOME", folder.path()}}});
        std::filesystem::current_path(folder.path());
        set_browser_for_tests([](const std::string&) { return true; });
        set_file_dialog_for_tests([this](const FileQuestion& question) { return choose_file(question); });
        // Nothing passes, but the clock is set for the first time: m_passed starts at 36000
        // seconds, which is 10:00 on 5 March 2026. It must come before the seeding, or the records
        // would be dated by another clock.
        let_time_pass(0);
        db.run("DELETE FROM users").value();
        seed_lived_in_data(db).value();
        label_garments();
        let_everybody_in();
        // Read after let_everybody_in, which makes users 1 to 3 active. The list must not be
        // empty, for its first name is needed below.
        const std::vector<User> staff = list_active_staff(db).value();
        for (const User& user : staff) {
            save_pay_profile(db, rosa, {.user_id = user.id, .weekly = 1'400'00, .start_day = "2026-03-01"}).value();
            add_overtime(db, rosa, user.id, today_text(), 60, 50'00, "").value();
        }
        // Shift 1 has its cut before the next one is opened with 500.00 in the drawer. Play thus
        // begins with a closed shift to look at and an open one, which cut_from_phone needs.
        close_shift(db, rosa, everybodys_pin, {.shift_id = 1, .counted = 700'00}).value();
        open_shift(db, rosa, 500'00).value();
        web::set_page_viewers(*hub, {staff.front().name});
    }

    ~ShopOfChance() override
    {
        // Tasks in the background may still ask for the clock, the files or the dialog, so they
        // end while all of that still stands.
        wait_for_tasks();
        std::filesystem::current_path("/");
        set_file_dialog_for_tests({});
        set_browser_for_tests({});
        set_machine_for_tests({});
        set_clock_for_tests(std::nullopt);
    }

    /// Whatever has been done to the staff. One of them has too short a NIP, and must change it.
    void let_everybody_in()
    {
        // ?1 is the hash of the usual NIP and ?2 that of the short one, which goes to user 3. User
        // 2 becomes an employee, 1 and 3 administrators. Calling it again undoes a changed role,
        // NIP or deactivation of these three; users from 4 on stay as they are.
        db.run("UPDATE users SET pin_hash=CASE id WHEN 3 THEN ?2 ELSE ?1 END, active=1,"
               " role=CASE id WHEN 2 THEN 'empleada' ELSE 'admin' END WHERE id<4",
               cheap_pin_hash(everybodys_pin), cheap_pin_hash(short_pin))
            .value();
        // Taken after the update, so that it goes by the NIP and role just set.
        admin = phone_of(rosa);
    }

    /// Of several kinds: a maker's, one that could be a phone, and the shop's own, which could be a price.
    void label_garments()
    {
        // They go to categories 1 to 4 in this order, so category 4 gets 1025. They are text,
        // since the second begins with a zero that a number would lose. The update also makes the
        // four active again, whatever has been done to them.
        constexpr std::string_view codes[]{"7501031311309", "0751031311309", "6147510313", "1025"};
        for (Id id = 1; id <= std::ssize(codes); ++id)
            db.run("UPDATE categories SET barcode=?2, active=1 WHERE id=?1", id,
                   codes[static_cast<std::size_t>(id - 1)])
                .value();
    }

    // Adds to the total and works out the whole moment anew from it, so nothing has to be carried
    // from minutes to hours or days. With a total of 93784 seconds, one day is full, which gives 6
    // March; the 7384 left over make 2 hours, 3 minutes and 4 seconds. The total must not fall
    // below zero, or the remainders would be negative.
    void let_time_pass(std::int64_t seconds)
    {
        constexpr std::int64_t minute = 60;
        constexpr std::int64_t hour = 60 * minute;
        constexpr std::int64_t day = 24 * hour;
        m_passed += seconds;
        const auto part = [&](std::int64_t whole, std::int64_t unit) {
            return static_cast<int>(m_passed % whole / unit);
        };
        set_clock_for_tests(
            DateTime{add_days({2026, 3, 5}, m_passed / day), part(day, hour), part(hour, minute), part(minute, 1)});
    }

    /// Some operation on some record. Every one finds what it needs in the same body. Returns what was asked and
    /// answered.
    std::pair<std::string, web::Reply> use_phone()
    {
        // The operation is thrown first, then the same body is filled whichever it is, so the
        // number of throws up to the end of the body doesn't depend on the operation.
        const std::string_view name = dice.pick(m_operations).name;
        const auto some_id = [&] { return 1 + dice.below(9); };
        const auto yes_or_no = [&] { return dice.chance(50) ? "1" : "0"; };
        // One throw serves all the fields for money, so price, total and payment agree with each
        // other. It gives whole pesos, from 0 to 499.00.
        const Cents some = dice.below(500) * 100;
        // config_guardar reads its fields as names of settings, so it gets a body of its own.
        const Json settings{
            {"perm_reports", yes_or_no()}, {"perm_cancel", yes_or_no()}, {"perm_discounts", yes_or_no()}};
        // The ids go from 1 to 9, each with its own throw, so some name a record that isn't there
        // or the same one twice, and the program has to answer that too. Braces are evaluated from
        // left to right, which keeps the throws in the same order for the same seed. Moving a line
        // with a throw changes what every seed plays.
        const Json data{{"id", some_id()},
                        {"cliente", some_id()},
                        {"usuario", some_id()},
                        {"conservar", some_id()},
                        {"otro", some_id()},
                        {"nombre", dice.chance(50) ? "Falda" : "Olga Marín"},
                        {"limite", some},
                        {"telefono", fmt::format("614123456{}", dice.below(9))},
                        {"monto", some},
                        {"precio", some},
                        {"total", some},
                        {"pagado", 0},
                        {"pago", some},
                        {"base", some},
                        {"semanal", some},
                        {"horas", 48},
                        {"piezas", some_id()},
                        {"minutos", 60},
                        {"existencia", some_id()},
                        {"letra", nullptr},
                        {"forma", "efectivo"},
                        {"origen", "caja"},
                        {"motivo", "Banco"},
                        {"nota", "Desde el celular"},
                        {"dia", today_text()},
                        {"nip", std::string(dice.chance(20) ? everybodys_pin : "")},
                        {"activo", dice.chance(70)},
                        {"rol", dice.chance(50) ? "admin" : "empleada"},
                        {"hombre", dice.chance(50)}};
        const std::optional<Shift> shift = get_open_shift(db).value();
        // A cut is an action, with another address than the operations, so it is put in the place
        // of the one picked, about 8 times in 100. Without an open shift this die isn't thrown at
        // all.
        const bool cuts = shift && dice.chance(8);
        web::Reply reply = cuts ? cut_from_phone(*shift)
                                : admin.post(fmt::format("/api/admin/{}", name),
                                             {{"datos", name == "config_guardar" ? settings : data},
                                              {"motivo", "Desde el celular"}});
        // What the request has set going is finished and taken in before the answer goes back, so
        // the next step doesn't race with it.
        wait_for_tasks();
        tick();
        return {cuts ? "corte" : fmt::format("{} {}", name, data["id"].dump()), std::move(reply)};
    }

    // One time in five the dialog is closed without a choice. A question about saving first adds
    // its own path to the list, and then any path of the list may be the answer, so that a save
    // can also fall on an earlier file. Before the first save, opening gets the name nada.db.
    ChosenFile choose_file(const FileQuestion& question)
    {
        if (dice.chance(20))
            return std::nullopt;
        if (question.purpose == FileQuestion::Save)
            m_saved.push_back(question.folder / question.name);
        return m_saved.empty() ? "nada.db" : dice.pick(m_saved);
    }

    // The subclasses throw these too. One extra throw anywhere shifts all that follow, so a seed
    // repeats a run just as long as the throws stay the same.
    Dice dice;

private:
    // The expected cash is worked out right before the request and sent twice: in centavos as the
    // fingerprint, such as "50000" for 500.00, and formatted as the amount counted. The cut
    // therefore comes out with no difference, and the fingerprint fits the drawer as it is now.
    web::Reply cut_from_phone(const Shift& shift)
    {
        const Cents drawer = expected_cash(get_shift_summary(db, shift.id).value());
        return admin.post("/api/accion", {{"tipo", "corte"},
                                          {"id", shift.id},
                                          {"huella", std::to_string(drawer)},
                                          {"monto", format_cents_plain(drawer)},
                                          {"nip", everybodys_pin},
                                          {"motivo", "Desde el celular"},
                                          {"confirmar", true}});
    }

    const std::span<const web_admin::Operation> m_operations = web_admin::list_operations();
    std::int64_t m_passed = 10 * 60 * 60; ///< since the first midnight, in seconds
    std::vector<std::filesystem::path> m_saved;
};

} // namespace tendora::model
