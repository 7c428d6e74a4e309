// The plain lists: "Ventas", "Movimientos" and "Excel".
#include "comun/archivos.h"
#include "comun/codigos.h"
#include "comun/texto.h"
#include "db/base/bitacora.h"
#include "db/caja/caja.h"
#include "db/ventas/ventas.h"
#include "estado/reportes.h"
#include "estado/tickets.h"
#include "reportes/correccion.h"
#include "reportes/libro.h"
#include "reportes/pestanas.h"
#include "servicios/enlaces.h"
#include "servicios/exportar.h"
#include "servicios/sesion.h"
#include "widgets/dialogo.h"
#include "widgets/tabla.h"

#include <fmt/format.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

// -- tickets

void open_ticket(App& app, Id id)
{
    select_ticket(app, id);
    // The search gets the number too, so the Tickets screen does not open with the text of an
    // earlier search.
    app.tickets.search = std::to_string(id);
    go_to_screen(app, Screen::Tickets);
}

void draw_sale(App& app, Ui& row, const Sale& sale, bool is_admin)
{
    if (link(row, std::to_string(sale.id)).clicked)
        open_ticket(app, sale.id);
    label(row, timestamp_to_display(sale.created_at));
    label(row, sale.cashier_name);
    label(row, sale_kind_label(sale.kind));
    label(row, sale.customer_name);
    // Each payment column stays blank when that method was not used. Cash shows what was kept:
    // 200.00 handed over with 50.00 change gives 150.00.
    label(row, sale.cash > 0 ? format_money(sale.cash - sale.change_given) : "");
    label(row, sale.card > 0 ? format_money(sale.card) : "");
    label(row, sale.transfer > 0 ? format_money(sale.transfer) : "");
    // The rectangle of the drawn text is kept because the strike-through of a cancelled ticket is
    // measured from it: a line one unit high across its center.
    const Rect total = label(row, format_money(sale.total),
                             {.semi = true, .color = sale.is_cancelled() ? color::red : color::dark})
                           .rect;
    if (sale.is_cancelled())
        row.fill(Rect::around(total.center(), {total.width(), 1}), color::red);
    // The button is the last condition, so it is drawn just for an administrator and a sale that
    // is not a layaway. The click does not delete yet; it opens the correction, which asks first.
    if (is_admin && sale.kind != SaleKind::layaway && small_button(row, "Borrar").clicked)
        open_report_correction(app, CorrectionKind::DeleteTicket, sale.id, sale.created_at);
}

// -- movements

std::string describe_details(const Movement& movement)
{
    // Empty parts are removed before joining, so no separator stands alone: no customer, the note
    // "cambio" and the authorizer Rosa give "cambio · autorizó Rosa". The authorizer is checked
    // beforehand, because with its prefix the text would never be empty.
    std::vector<std::string> parts{movement.customer_name, movement.note};
    if (!movement.authorizer.empty())
        parts.push_back("autorizó " + movement.authorizer);
    std::erase(parts, "");
    return join(parts, " · ");
}

void draw_movement(App& app, Ui& row, const Movement& movement, bool is_admin)
{
    const bool goes_out = is_money_out(movement.kind);
    label(row, timestamp_to_display(movement.created_at));
    label(row, movement.user_name);
    label(row, movement_kind_label(movement.kind));
    label(row, payment_method_label(movement.method));
    // The sign comes from the kind of movement and not from the amount, which is stored without
    // one.
    label(row, (goes_out ? "−" : "") + format_money(movement.amount),
          {.semi = true, .color = goes_out ? color::red : color::dark});
    label(row, describe_details(movement));
    // A change needs the whole movement to start from, while a deletion gets along with its id and
    // time.
    if (is_admin && small_button(row, "Editar").clicked)
        open_report_correction(app, movement);
    if (is_admin && small_button(row, "Borrar").clicked)
        open_report_correction(app, CorrectionKind::DeleteMovement, movement.id, movement.created_at);
}

// -- workbooks

/// By name from the last to the first: the reports, the latest on top, then the audit logs.
std::vector<fs::path> list_report_files(const fs::path& folder)
{
    std::vector<fs::path> files;
    // A folder that cannot be read counts as empty. The comparison of the extension is exact, so a
    // name ending in .XLSX is left out.
    for (const std::string& name : list_file_names(folder).value_or(std::vector<std::string>{}))
        if (fs::path file = folder / name; file.extension() == ".xlsx")
            files.push_back(std::move(file));
    // This relies on the names arriving in ascending order; as their dates are written year first,
    // reversing them puts the latest period on top.
    std::ranges::reverse(files);
    return files;
}

std::string name_of(const fs::path& file)
{
    // A file name on disk may hold bytes that are not UTF-8, and the result goes to labels and to
    // the audit log.
    return to_valid_utf8(file.filename().string());
}

void delete_workbook(App& app, const User& user, const fs::path& file)
{
    // The file goes first and the audit entry follows, so a deletion that failed is not logged as
    // done.
    if (const auto removed = remove_file(file); !removed)
        return set_status_error(app, "No se pudo borrar: " + removed.error().text);
    std::ignore = write_audit(app.db, user.id, "reporte", "Borró el reporte " + name_of(file)); // it is gone anyway
    set_status(app, "Reporte borrado.");
}

} // namespace

void draw_sales_table(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"Ticket", TableColumn::whole},
                                           {"Fecha", TableColumn::whole},
                                           {"Atendió"},
                                           {"Tipo"},
                                           {"Cliente"},
                                           {"Efectivo", TableColumn::amount},
                                           {"Tarjeta", TableColumn::amount},
                                           {"Transferencia", TableColumn::amount},
                                           {"Total", TableColumn::amount},
                                           {"", TableColumn::amount}};
    // Nothing is drawn here without a list. The title is empty unless the limit was reached, and
    // the two days joined identify the period, so that value changes when either day does.
    if (const auto* sales = figures_or_reason(ui, &remembered(app.db, list_sales, asked.from, asked.to)))
        table_card(ui, describe_limit(sales->size(), most_listed_sales, "tickets"),
                   {.columns = columns,
                    .rows = sales->size(),
                    .empty = nothing_sold,
                    .dense = true,
                    .of = asked.from + asked.to},
                   [&](Ui& row, std::size_t i) { draw_sale(app, row, (*sales)[i], asked.user.is_admin()); });
}

void draw_movements_table(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"Fecha", TableColumn::whole},
                                           {"Quién"},
                                           {"Concepto"},
                                           {"Forma de pago", TableColumn::whole},
                                           {"Cantidad", TableColumn::amount},
                                           {"Detalle"},
                                           {"", TableColumn::amount},
                                           {"", TableColumn::amount}};
    if (const auto* found =
            figures_or_reason(ui, &remembered(app.db, list_movements_between, asked.from, asked.to)))
        table_card(ui, describe_limit(found->size(), most_listed_movements, "movimientos"),
                   {.columns = columns,
                    .rows = found->size(),
                    .empty = "Sin movimientos en estas fechas",
                    .dense = true,
                    .of = asked.from + asked.to},
                   [&](Ui& row, std::size_t i) { draw_movement(app, row, (*found)[i], asked.user.is_admin()); });
}

void draw_workbook_table(App& app, Ui& ui, const ReportQuestion& asked)
{
    static constexpr TableColumn columns[]{{"", TableColumn::stretch}, {"", TableColumn::amount}};
    const fs::path folder = reports_folder(app);
    // The folder is read again on every draw, so a new export or a deletion shows up without
    // further steps.
    const std::vector<fs::path> files = list_report_files(folder);
    const auto draw_row = [&](Ui& row, std::size_t i) {
        label(row, name_of(files[i]));
        // The pending deletion is remembered by path. As the list is read anew each time, a row
        // number could come to mean another file.
        if (asked.user.is_admin() &&
            delete_in_row(row, app.reports.workbook_pending_delete, files[i], RowButtons::whole))
            delete_workbook(app, asked.user, files[i]);
    };
    wide_card(ui, "Reportes exportados a Excel", [&](Ui& card) {
        muted_label(card, "Carpeta: " + to_valid_utf8(folder.string()));
        // The height is measured after the folder label has been drawn, so the table is limited to
        // the room that is left.
        data_table(card,
                   {.columns = columns,
                    .rows = files.size(),
                    .empty = "Todavía no hay reportes exportados.",
                    .max_height = card.avail().y,
                    .roomy = true},
                   draw_row);
    });
}

} // namespace tendora
