/*
 * Sends phone actions through the web interface and compares the answers, the shop's rows, the
 * change log and the audit texts with what is expected. The success tests let the till's own
 * functions do the same deed in a copy of the database and demand equal rows. The conflict tests
 * put a deed, or a meeting point for several threads, into the moment when the backend is opened,
 * which lies between a phone's comparison of its fingerprint and its write. Amounts build on the
 * fixture's shop, so the steps within a test depend on their order.
 */
#include "pruebas/web/cambios.h"
#include "web_admin/backend.h"

#include <latch>
#include <thread>

namespace tendora::web {
namespace {

class ActionTest : public ChangesTest {
protected:
    /// A confirmed request on the shop as the fixture left it, but for `changes`.
    static Json order(std::string_view tipo, const Json& changes = Json::object())
    {
        // Each `huella` is the state that the phone claims to have seen: five pieces in stock, a
        // paid ticket, an active layaway with $100.00 paid, or 105000 cents expected in the till.
        // The PIN has spaces at both ends, so the confirmed cuts succeed only if such padding is
        // accepted.
        static const Json by_kind = Json::parse(R"({
            "inventario": {"huella": "5", "nueva": 1},
            "cancelar_ticket": {"huella": "pagado"},
            "cancelar_apartado": {"huella": "activo|$100.00", "devolver": true},
            "abono": {"huella": "activo|$100.00", "monto": "$150", "forma": "tarjeta"},
            "corte": {"huella": "105000", "monto": "1,040", "nip": " 123456 "}})");
        Json body{{"tipo", tipo}, {"id", 1}, {"motivo", " Por error "}, {"confirmar", true}};
        // The defaults of the kind go in first and `changes` last, so a test can override any
        // field, even `id` or `confirmar`. An unknown kind such as "Corte" adds nothing and still
        // gives a complete body.
        body.update(by_kind.value(tipo, Json::object()));
        body.update(changes);
        return body;
    }

    Reply act(std::string_view tipo, const Json& changes = Json::object())
    {
        return admin.post("/api/accion", order(tipo, changes));
    }

    Texts preview(std::string_view tipo, Json changes = Json::object())
    {
        // These go in after the caller's changes, so a preview can't be confirmed by mistake and
        // has to work without a reason or a PIN. A refused preview has no `texto` and comes back
        // as an empty list.
        changes.update({{"confirmar", false}, {"motivo", ""}, {"nip", nullptr}});
        return act(tipo, changes).json().value("texto", Texts());
    }

    /// Previews, confirms, and holds the books against those of a twin shop in which the till did the same.
    void expect_as_at_the_till(std::string_view tipo, const Texts& lines, std::string_view done,
                               const std::function<bool(Db&)>& deed)
    {
        // The copy is made before any request, so both shops start from the same rows and a later
        // difference can only come from how the deed was done.
        ASSERT_TRUE(db.run("VACUUM INTO ?1", (folder / "gemela.db").string()));
        Db twin = open_database(folder / "gemela.db").value();
        const Json before = list_all_rows(db);
        EXPECT_EQ(preview(tipo), lines);
        // "0" matches none of the default fingerprints, so even a confirmed request must end in a
        // conflict. The two checks after it cover this request and the preview together: no row
        // and no log entry may come from either.
        EXPECT_EQ(act(tipo, {{"huella", "0"}}).status, 409);
        EXPECT_EQ(list_all_rows(db), before);
        EXPECT_EQ(change_log(), Texts());

        EXPECT_EQ(act(tipo).json(), Json({{"hecho", true}, {"mensaje", done}}));
        ASSERT_TRUE(deed(twin));
        EXPECT_EQ(list_all_rows(db), list_all_rows(twin));
        // The same order again carries a fingerprint that the first one made stale, so a double
        // tap must not do the deed twice.
        EXPECT_NE(act(tipo).status, 200);
    }

    /// Four phones, all past their comparison, and the till write together; gives how many of the five succeeded.
    int race(const Json& body, const std::function<bool()>& at_the_till)
    {
        std::atomic<int> done = 0;
        // Five arrivals open the latch: the four phones, from inside open_backend, and this thread
        // just before the till's deed. Each phone must therefore get as far as opening the
        // backend; one refused earlier would never arrive, and the others would wait forever.
        std::latch start(5);
        after_the_comparison([&] { start.arrive_and_wait(); });
        std::vector<std::jthread> phones;
        for (int i = 0; i < 4; ++i)
            phones.emplace_back([&, i, phone = admin]() mutable {
                phone.address += std::to_string(i);
                const Reply reply = phone.post("/api/accion", body);
                // The losers may be told of a conflict or of a refusal by the shop's rules, but a
                // server error would mean that the writes got in each other's way.
                EXPECT_TRUE(reply.status == 200 || reply.status == 409 || reply.status == 422) << reply.body;
                done += reply.status == 200;
            });
        start.arrive_and_wait();
        done += at_the_till();
        // Destroying a jthread joins it, so every phone has added its result before `done` is
        // read, and none outlives the locals it refers to.
        phones.clear();
        return done;
    }

    /// `deed` runs after a phone has compared its fingerprint, and before it writes.
    void after_the_comparison(std::function<void()> deed)
    {
        struct Slow : BackendFactory {
            std::int64_t schema_version() override { return real->schema_version(); }
            BackendResult<std::unique_ptr<Backend>> open_backend(const std::filesystem::path& file) override
            {
                // Runs at each opening of a backend, before the real one opens, so the real
                // backend already finds what the deed has changed.
                deed();
                return real->open_backend(file);
            }
            std::shared_ptr<BackendFactory> real;
            std::function<void()> deed;
        };
        const auto slow = std::make_shared<Slow>();
        // A new real factory is wrapped each time, not the current `backends`. A second call in
        // one test thus replaces the earlier deed instead of running both.
        slow->real = new_backend_factory();
        backends = slow;
        slow->deed = std::move(deed);
        restart();
    }
};

TEST_F(ActionTest, StockIsSetAsAtTheTill)
{
    expect_as_at_the_till(
        "inventario", {"Blusa pasará de 5 piezas a 1 pieza (−4)."}, "Listo: Blusa ahora tiene 1 pieza.",
        [&](Db& till) { return save_category(till, rosa, {blouse, "Blusa", 15000, 1}).has_value(); });
    EXPECT_EQ(change_log(), Texts{"Ajustar inventario | Blusa | 5 piezas | 1 pieza | Hecho"});
    // The request's reason was " Por error ", so this also shows that it is logged without its
    // outer spaces.
    EXPECT_EQ(logged("hizo"), Texts{"Rosa hizo «Ajustar inventario» en Blusa desde 192.168.1.20: Por error"});
}

TEST_F(ActionTest, ATicketIsCancelledAsAtTheTill)
{
    expect_as_at_the_till("cancelar_ticket",
                          {"Se cancelará el ticket 1 por $450.00 y regresarán 3 piezas al inventario.",
                           "Saldrán $450.00 en efectivo de la caja para devolverlos."},
                          "Listo: el ticket 1 quedó cancelado.", [&](Db& till) {
                              return cancel_sale(till, rosa, shift, ticket, "Por error").has_value();
                          });
    EXPECT_EQ(change_log(), Texts{"Cancelar ticket | Ticket 1 | Pagado · $450.00 | Cancelado | Hecho"});
}

TEST_F(ActionTest, ALayawayIsCancelledAsAtTheTill)
{
    // Without a choice about the refund the preview takes the side that moves no cash.
    EXPECT_EQ(preview("cancelar_apartado", {{"devolver", nullptr}}).back(),
              "No se devuelve dinero: lo abonado ($100.00) se queda en la tienda.");
    expect_as_at_the_till("cancelar_apartado",
                          {"Se cancelará el apartado A-1 de Marta y regresarán 2 piezas al inventario.",
                           "Saldrán $100.00 en efectivo de la caja para devolver lo abonado."},
                          "Listo: el apartado A-1 quedó cancelado.",
                          [&](Db& till) { return cancel_layaway(till, rosa, shift, layaway, true).has_value(); });
}

TEST_F(ActionTest, ALayawayIsPaidAsAtTheTill)
{
    // $200.00 is all that is left on the layaway, so this payment completes it. The default $150
    // below leaves 200 − 150 = $50.00.
    EXPECT_EQ(preview("abono", {{"monto", "200"}}).back(),
              "Con este abono queda pagado por completo; la entrega se hace en la caja.");
    expect_as_at_the_till(
        "abono",
        {"Se registrará un abono de $150.00 en tarjeta al apartado A-1 de Marta.",
         "Después del abono faltarán $50.00."},
        "Listo: se registró el abono de $150.00.", [&](Db& till) {
            return register_layaway_payment(till, rosa, shift, layaway, 15000, "tarjeta").has_value();
        });
}

TEST_F(ActionTest, TheShiftIsCutAsAtTheTill)
{
    // The till should hold $1,050.00. A count of 1060.01 is $10.01 over, one cent beyond the
    // margin of $10, so it is reported as a surplus.
    EXPECT_TRUE(preview("corte", {{"monto", "1050"}}).at(1).ends_with(": cuadra exacto."));
    EXPECT_TRUE(preview("corte", {{"monto", "1060.01"}}).at(1).ends_with(": sobran $10.01."));
    // The counted $1,040.00 is short by exactly $10.00, which still falls within the margin: the
    // limit itself counts as balanced.
    expect_as_at_the_till(
        "corte",
        {"Se cerrará el Turno 1, que abrió Ana.",
         "Debe haber $1,050.00 en efectivo y contaste $1,040.00: cuadra exacto (con el margen de $10; faltan "
         "$10.00).",
         "Después de cerrarlo, la caja tendrá que abrir un turno nuevo para seguir vendiendo."},
        "Listo: el Turno 1 quedó cerrado (cuadra exacto (con el margen de $10; faltan $10.00)).", [&](Db& till) {
            return close_shift(till, rosa, everybodys_pin, {shift, 104000, 0, "Por error"}).has_value();
        });
    // run_phone_action looks for the open shift before it plans anything, so after the cut a
    // payment is refused whatever its own data say.
    EXPECT_TRUE(act("abono").error().starts_with("La caja no tiene un turno abierto."));
}

TEST_F(ActionTest, ARefusedRequestLeavesNoTrace)
{
    const Json before = list_all_rows(db);
    // Each case changes one field of an order that would otherwise succeed. Several sit right at a
    // limit: 301 characters for the reason, 1'000'001 pieces, and 200.01 where $200.00 is left. A
    // missing amount fails as a number, while "0" is read as one and refused by a later check,
    // hence the two similar texts. 92233720368547758.07 is the largest signed 64-bit number when
    // counted in cents, and is refused too.
    const std::tuple<std::string_view, Json, int, std::string_view> cases[]{
        {"Corte", Json::object(), 422, "Acción no válida."},
        {"abono", {{"motivo", "  "}}, 422, "Escribe el motivo. Es obligatorio."},
        {"abono", {{"motivo", std::string(301, 'a')}}, 422, "El motivo es muy largo"},
        {"inventario", {{"id", 9}}, 404, "No se encontró ese producto."},
        {"inventario", {{"nueva", nullptr}}, 422, "Escribe la nueva cantidad de piezas."},
        {"inventario", {{"nueva", 1'000'001}}, 422, "La cantidad debe ser 0 o más."},
        {"inventario", {{"nueva", INT64_MIN}}, 422, "La cantidad debe ser 0 o más."},
        {"inventario", {{"nueva", 5}}, 422, "Esa ya es la cantidad actual."},
        {"cancelar_ticket", {{"id", INT64_MAX}}, 404, "No se encontró ese ticket."},
        {"cancelar_apartado", {{"id", -1}}, 404, "No se encontró ese apartado."},
        {"abono", {{"monto", nullptr}}, 422, "Escribe el monto del abono como número"},
        {"abono", {{"monto", "0"}}, 422, "Escribe el monto del abono."},
        {"abono", {{"monto", "200.01"}}, 422, "El abono es mayor a lo que falta ($200.00)."},
        {"abono", {{"forma", "Efectivo"}}, 422, "Forma de pago no válida."},
        {"corte", {{"id", 2}}, 409, "Esto cambió en la caja mientras lo veías. Ya se cargó"},
        {"abono", {{"monto", "1$50"}}, 422, "Escribe el monto del abono como número"},
        {"abono", {{"monto", "12,50"}}, 422, "Escribe el monto del abono como número"},
        {"abono", {{"monto", "1 50"}}, 422, "Escribe el monto del abono como número"},
        {"corte", {{"monto", "-5"}}, 422, "Escribe el efectivo contado como número"},
        {"corte", {{"monto", "92233720368547758.07"}}, 422, "Escribe el efectivo contado como número"},
        {"corte", {{"nip", " "}}, 422, "Escribe tu NIP para confirmar el corte."},
        {"corte", {{"nip", "654321"}}, 403, "Tu NIP no es correcto; el corte no se hizo."},
    };
    for (const auto& [tipo, changes, status, text] : cases) {
        const Reply reply = act(tipo, changes);
        EXPECT_EQ(reply.status, status) << changes;
        // Only the beginning is compared, so a case may leave out the rest of a long message.
        EXPECT_TRUE(reply.error().starts_with(text)) << changes << reply.body;
    }
    EXPECT_EQ(list_all_rows(db), before);
    // Even the wrong PIN leaves no entry, because it is checked before the logged change starts.
    EXPECT_EQ(change_log(), Texts());
}

TEST_F(ActionTest, APreviewPromisesNothingThatTheTillWouldRefuse)
{
    // The same text must come back with and without confirmation: the rehearsal has to meet the
    // same refusal as the real change.
    const auto expect_refused = [&](std::string_view tipo, std::string_view text) {
        for (const bool confirmed : {false, true})
            EXPECT_EQ(act(tipo, {{"confirmar", confirmed}}).error(), text);
    };
    // Of the $1,050.00 in the till $50.00 remains, too little for the ticket's $450.00 and for the
    // layaway's $100.00.
    ASSERT_TRUE(withdraw_cash(db, rosa, shift, 100000, "Banco", {}));
    expect_refused("cancelar_ticket", "No hay suficiente efectivo en caja para devolver $450.00.");
    expect_refused("cancelar_apartado", "No hay suficiente efectivo en caja para devolver $100.00.");
    set_clock_for_tests(DateTime{{2026, 3, 6}, 10, 0, 0});
    expect_refused("cancelar_ticket", "Solo se pueden cancelar o cambiar tickets del mismo día.");
    // These refusals come from the change itself, which runs inside the logged wrapper, so each of
    // the three confirmed requests leaves an entry. The three rehearsals leave none.
    EXPECT_EQ(change_log().size(), 3U) << "only what was confirmed";
}

TEST_F(ActionTest, ThePreviewOfAnExchangedTicketOfAClosedShiftTellsWhatReallyLeaves)
{
    // One of the ticket's three blouses is exchanged, so cancelling what remains returns 450 − 150
    // = $300.00 and not the ticket's full price.
    ASSERT_TRUE(register_cash_sale(db, rosa, shift, blouses(1),
                                   {.exchange = offer_exchange(db, ticket, {{0, 1}}).value()}));
    ASSERT_TRUE(close_shift(db, ana, everybodys_pin, {shift, 105000}));
    const Id next = open_shift(db, ana, 50000).value();
    const Json answer = act("cancelar_ticket", {{"confirmar", false}}).json();
    EXPECT_EQ(answer.at("texto").at(1), "Saldrán $300.00 en efectivo de la caja para devolverlos.");
    EXPECT_EQ(answer.at("avisos").size(), 1u);

    EXPECT_EQ(act("cancelar_ticket").status, 200);
    // The cash leaves the drawer now, so it counts in the shift that is open, while the closed
    // shift of the sale is listed as adjusted.
    EXPECT_EQ(get_shift_summary(db, next).value().cancellations_cash, 30000);
    EXPECT_TRUE(list_shift_adjustments(config.ruta_bitacora).contains(shift));
}

TEST_F(ActionTest, WrongPinsAtTheCutShareTheLoginsLockWhichStopsOnlyTheCut)
{
    stranger().log_in("Rosa", "000000");
    // The failed login above already counts against Rosa, so three wrong PINs at the cut are
    // answered as wrong and the fourth finds the lock.
    for (const int status : {403, 403, 403, 429})
        EXPECT_EQ(act("corte", {{"nip", "000000"}}).status, status);
    EXPECT_EQ(act("corte").status, 429);
    // A preview of the cut asks for no PIN, and the stock change needs none, so the lock touches
    // neither.
    EXPECT_EQ(preview("corte").size(), 3u);
    EXPECT_EQ(act("inventario").status, 200);
    EXPECT_EQ(act("corte").status, 200);
}

TEST_F(ActionTest, NothingChangesWithoutTheChangeLogOrInAFileOfAnotherVersion)
{
    const Json before = list_all_rows(db);
    // The trigger makes each new entry in the change log fail. The payment must then not happen at
    // all, since a change without its entry could not be traced.
    ASSERT_TRUE(
        open_bitacora(config.ruta_bitacora)
            .value()
            .run_batch("CREATE TRIGGER llena BEFORE INSERT ON acciones BEGIN SELECT RAISE(FAIL,'full'); END"));
    EXPECT_EQ(act("abono").error(), "No se pudo escribir en la bitácora de la web. No se hizo ningún cambio.");
    ASSERT_TRUE(db.run("PRAGMA user_version=3"));
    // The trigger is still in place, so getting this message shows that the version is checked
    // before the log is written. The version must also stay at 3: opening the file may not upgrade
    // it.
    EXPECT_TRUE(act("abono").error().starts_with("La base de la caja es de otra versión (v3;"));
    EXPECT_EQ(number("PRAGMA user_version"), 3);
    EXPECT_EQ(list_all_rows(db), before);
}

TEST_F(ActionTest, ASaleAfterTheComparisonKeepsItsPiece)
{
    // The sale lowers the stock from 5 to 4 after the phone has compared its "5". Writing the
    // phone's count of 1 now would wipe out the sale, so the write has to compare again.
    after_the_comparison([&] { EXPECT_TRUE(register_simple_sale(db, ana, shift, blouses(1), 15000, 0)); });
    EXPECT_EQ(act("inventario").status, 409);
    EXPECT_EQ(number("SELECT stock FROM categories"), 4);
    EXPECT_TRUE(change_log().at(0).ends_with("No se hizo: cambió en la caja"));
}

TEST_F(ActionTest, CashTakenAfterTheComparisonIsNoShortage)
{
    // The cash sale raises the expected sum to $1,200.00 while the phone counted $1,050.00.
    // Closing the shift would record a shortage of $150.00 that nobody caused.
    after_the_comparison([&] { EXPECT_TRUE(register_simple_sale(db, ana, shift, blouses(1), 15000, 0)); });
    EXPECT_EQ(act("corte", {{"monto", "1050"}}).status, 409);
    EXPECT_TRUE(check_shift_open(db, shift));
    EXPECT_TRUE(audited("corte_faltante").empty());
    EXPECT_TRUE(change_log().at(0).ends_with("No se hizo: cambió en la caja"));

    after_the_comparison([&] { EXPECT_TRUE(register_simple_sale(db, ana, shift, blouses(1), 0, 15000)); });
    // The first sale's cash is in this fingerprint, 105000 + 15000 = 120000, and the card sale
    // made during the request leaves that sum valid.
    EXPECT_EQ(act("corte", {{"huella", "120000"}, {"monto", "1200"}}).status, 200); // a card moves no cash
}

TEST_F(ActionTest, ALayawayPaidAfterTheComparisonIsNeitherPaidAgainNorRefunded)
{
    const Json fifty{{"monto", "50"}}; // of $200.00 that are left
    // Four payments of $50 would all fit into the $200.00 that is left, so the balance alone can't
    // stop them; only the fingerprint can. The till does nothing here, so the one success is a
    // phone's.
    EXPECT_EQ(race(order("abono", fifty), [] { return false; }), 1);
    // The fixture's first payment and the single one that won the race.
    EXPECT_EQ(number("SELECT COUNT(*) FROM movements WHERE kind='apartado'"), 2);

    // The phone knows of $150.00 paid, 100 + 50, but another $50.00 arrives before it cancels. A
    // refund based on the old sum would leave out that payment.
    after_the_comparison([&] { EXPECT_TRUE(register_layaway_payment(db, ana, shift, layaway, 5000, "efectivo")); });
    EXPECT_EQ(act("cancelar_apartado", {{"huella", "activo|$150.00"}}).status, 409);
    EXPECT_EQ(number("SELECT COUNT(*) FROM layaways WHERE status='activo'"), 1);
}

TEST_F(ActionTest, AnAdministratorDemotedMeanwhileChangesNothing)
{
    // The session was an administrator's when the request began, so the role has to be looked up
    // again in the shop's data before the write. The empty log shows that this happens before the
    // entry is made.
    after_the_comparison([&] { EXPECT_TRUE(db.run("UPDATE users SET role='empleada'")); });
    EXPECT_EQ(act("abono").error(), "Solo administración puede hacer esto.");
    EXPECT_EQ(change_log(), Texts());
}

TEST_F(ActionTest, NothingIsDoneToDataThatARestoreHasJustPutThere)
{
    // The rows stay as they were and the ticket still fits its fingerprint, so only the mark in
    // the file can cause the refusal.
    after_the_comparison([&] { EXPECT_TRUE(db.run("PRAGMA application_id=1")); }); // as a restore marks them
    EXPECT_TRUE(act("cancelar_ticket").error().contains("se acaba de restaurar un respaldo"));
    EXPECT_EQ(number("SELECT COUNT(*) FROM sales WHERE status='ok'"), 1);
}

TEST_F(ActionTest, OfTheTillAndFourPhonesAtOnceOnlyOneDoesEachDeed)
{
    EXPECT_EQ(race(order("cancelar_ticket"), [&] { return cancel_sale(db, rosa, shift, ticket, "x").has_value(); }),
              1);
    EXPECT_EQ(race(order("abono"),
                   [&] { return register_layaway_payment(db, ana, shift, layaway, 15000, "tarjeta").has_value(); }),
              1);
    // Whoever won the race before, $150.00 was added to the first $100.00, so this fingerprint
    // holds in either case.
    EXPECT_EQ(race(order("cancelar_apartado", {{"huella", "activo|$250.00"}}),
                   [&] { return cancel_layaway(db, rosa, shift, layaway, true).has_value(); }),
              1);
    // The stock began at 5; the ticket gives back 3 pieces and the layaway 2, each once. A
    // repeated cancellation would show here as a higher number.
    EXPECT_EQ(number("SELECT stock FROM categories"), 10);

    // The sale always succeeds. A phone's count comes before it, or is refused.
    const int done = race(order("inventario", {{"huella", "10"}, {"nueva", 20}}),
                          [&] { return register_simple_sale(db, ana, shift, blouses(1), 0, 15000).has_value(); });
    EXPECT_LE(done, 2);
    // With two successes the count of 20 came first and the sale took one, leaving 19. Otherwise
    // the sale came first, 10 − 1 = 9, and made every phone's "10" stale.
    EXPECT_EQ(number("SELECT stock FROM categories"), done == 2 ? 19 : 9);

    // Expected cash is 105000 − 45000 for the ticket − 25000 for the layaway = 35000. The $150.00
    // payment and the last sale were by card and don't count.
    EXPECT_EQ(race(order("corte", {{"huella", "35000"}}),
                   [&] { return close_shift(db, ana, everybodys_pin, {shift, 35000}).has_value(); }),
              1);
    EXPECT_EQ(audited("corte").size(), 1u);
}

} // namespace
} // namespace tendora::web
