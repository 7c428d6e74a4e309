/*
 * Checks that four lists show their headings whole beside an open detail, and that a long customer
 * name is not cut. The store is filled with long names and five-figure amounts, so that the
 * columns need their full width. Each list is opened in a small window and then drawn again in a
 * larger one, where further columns are expected.
 */
#include "db/apartados/apartados.h"
#include "db/clientes/clientes.h"
#include "db/ventas/ventas.h"
#include "estado/tickets.h"
#include "pruebas/almacen/clientela.h"
#include "pruebas/mostrador/mostrador.h"
#include "servicios/enlaces.h"
#include "servicios/sesion.h"

#include <algorithm>
#include <functional>

namespace tendora {
namespace {

TEST_F(TillTest, ListsShowTheirColumnsAndWholeNamesBesideADetail)
{
    constexpr std::string_view name = "María Sánchez Heredia";
    ASSERT_TRUE(app.db.run("UPDATE users SET name='Sarai Robles Villalobos' WHERE id=?1", rosa.id));
    begin_shift();
    const Id maria = register_customer_by_phone(app.db, rosa, name, "6141234567").value();
    // 12'345'00 is 12,345.00 in centavos. The sale is on credit, so the same customer has a debt,
    // a ticket and, after the next step, a layaway to fill the four lists.
    const Id ticket = register_credit_sale(app.db, rosa, app.shift->id, garment_of(12'345'00), {maria}).value();
    ASSERT_TRUE(
        create_layaway(app.db, rosa, app.shift->id, maria, garment_of(12'300'00), date_in_days(9), 0, "efectivo"));

    struct List {
        std::function<void()> open;
        std::vector<std::string_view> headings;
        std::vector<std::string_view> spare; ///< not in the smallest window
    };
    const List lists[]{
        {[&] { open_customer_profile(app, maria); },
         {"Nombre", "Teléfono", "Debe", "Monedero"},
         {"Límite", "Apartados"}},
        {[&] { open_credit_account(app, maria); },
         {"Cliente", "Saldo", "Debe desde", "Vence"},
         {"Teléfono", "Límite"}},
        {[&] { open_layaway(app, maria, std::nullopt); },
         {"Cliente", "Apart.", "Resta", "Vence", "Estado"},
         {"Lugar", "Total"}},
        {[&] {
             select_ticket(app, ticket);
             app.tickets.show_all = true;
             go_to_screen(app, Screen::Tickets);
         },
         {"Ticket", "Fecha", "Atendió", "Tipo", "Cliente", "Total", "Estado"},
         {}},
    };
    const auto expect_heading = [&](std::string_view text) {
        const Drawn* heading = till.find(text);
        // Inside a lambda this leaves only the lambda, so the remaining headings are still checked
        // after one is missing.
        ASSERT_TRUE(heading) << text << '\n' << till.everything();
        EXPECT_EQ(heading->kind, DrawnKind::button) << text;
        // The seen part being as large as the whole rectangle means that nothing of the heading is
        // clipped.
        EXPECT_EQ(heading->seen.size(), heading->rect.size()) << text;
    };
    for (const List& list : lists) {
        till.context().set_screen({1100, 680});
        list.open();
        till.picture();
        std::ranges::for_each(list.headings, expect_heading);

        till.context().set_screen({1366, 800});
        till.picture();
        std::ranges::for_each(list.headings, expect_heading);
        // Only asked for in the larger window; the small one is free to leave these columns out.
        std::ranges::for_each(list.spare, expect_heading);

        const auto is_name = [&](const Drawn& drawn) {
            return drawn.text == name && drawn.kind != DrawnKind::option; // which stands for the whole row
        };
        const auto count_names = [&] { return std::ranges::count_if(till.context().drawn(), is_name); };
        const auto names = count_names();
        // The pointer rests on the first drawn copy of the name. A cut name would be shown in full
        // beside the pointer, which adds a copy: a count that goes from 2 to 3 gives the cut away.
        till.move(std::ranges::find_if(till.context().drawn(), is_name)->rect.center());
        till.wait(1);
        EXPECT_EQ(count_names(), names) << "it had to be cut below " << list.headings.front();
    }
}

} // namespace
} // namespace tendora
