/*
 * Builds the report of a period as a workbook and writes it to disk. The screen hands a job to the
 * exporter; the job reads the totals, the tickets and the movements, and fills the sheets one
 * after another once these three reads have succeeded. Rows go to the sheet added last, so each
 * helper adds its sheet before its header and rows. Tickets and movements may be cut at a limit,
 * and that is said both under the list and in the message the user gets at the end.
 */
#include "reportes/libro.h"

#include "comun/archivos.h"
#include "comun/codigos.h"
#include "comun/fechas.h"
#include "comun/texto.h"
#include "db/caja/caja.h"
#include "db/reportes/ventas.h"
#include "db/usuarios/usuarios.h"
#include "db/ventas/ventas.h"
#include "servicios/excel.h"
#include "servicios/exportar.h"

#include <fmt/format.h>

namespace tendora {

namespace {

using Money = ExcelWorkbook::Money;

void add_summary(ExcelWorkbook& book, std::string_view title, const SalesReport& report)
{
    const CashSummary& sums = report.summary;
    const MoneyIn came_in = money_in(sums);
    const std::pair<std::string_view, Cents> lines[]{{"Ventas totales", total_sold(report)},
                                                     {"Ventas de contado", sums.cash_sales_total},
                                                     {"Ventas a crédito", sums.credit_sales_total},
                                                     {"Apartados entregados", report.delivered_layaways_total},
                                                     {"Entró en efectivo", came_in.cash},
                                                     {"Entró con tarjeta", came_in.card},
                                                     {"Entró por transferencia", came_in.transfer},
                                                     {"Retiros", sums.withdrawals},
                                                     {"Devoluciones de apartados", sums.layaway_refunds},
                                                     {"Descuentos", sums.discounts},
                                                     {"Cancelaciones (importe)", report.cancelled_total},
                                                     {"Pacas compradas", report.packs_total},
                                                     {"Ganancia (vendido − pacas)", total_profit(report)}};
    book.add_sheet("Resumen", {34, 16});
    book.add_header({title});
    book.add_row({});
    for (const auto& [name, amount] : lines)
        book.add_row({name, Money{amount}});
}

void add_employees(ExcelWorkbook& book, const std::vector<EmployeeSales>& sellers)
{
    book.add_sheet("Por empleado");
    book.add_header({"Empleado", "Ventas", "Total", "Descuentos", "Cancelaciones", "Importe cancelado"});
    for (const EmployeeSales& seller : sellers)
        book.add_row({seller.name, seller.tickets, Money{seller.total}, Money{seller.discounts},
                      seller.cancellations, Money{seller.cancelled_amount}});
}

void add_categories(ExcelWorkbook& book, const std::vector<CategorySales>& categories)
{
    book.add_sheet("Categorías");
    book.add_header({"Categoría", "Piezas", "Importe"});
    for (const CategorySales& category : categories)
        book.add_row({category.name, category.pieces, Money{category.amount}});
}

// Serves the day, week and month sheets alike, which differ in name and in the keys of their
// points.
void add_series(ExcelWorkbook& book, const std::string& name, const std::vector<SeriesPoint>& series)
{
    book.add_sheet(name);
    book.add_header({"Periodo", "Ventas", "Total"});
    for (const SeriesPoint& point : series)
        book.add_row({day_text_to_display(point.key), point.count, Money{point.total}});
}

// Adds the note as the last row, so it must be called after the rows of the list. Reaching the
// limit is enough, because a full list cannot be told from a cut one: with a limit of 3000 the
// note appears at 3000 rows and not at 2999.
void add_limit(ExcelWorkbook& book, std::size_t rows, std::size_t limit, std::string_view what)
{
    if (rows >= limit)
        book.add_row({describe_limit(rows, limit, what)});
}

void add_sales(ExcelWorkbook& book, const std::vector<Sale>& sales)
{
    book.add_sheet("Ventas");
    book.add_header({"Ticket", "Fecha", "Atendió", "Tipo", "Cliente", "Efectivo", "Tarjeta", "Transferencia",
                     "Descuento ticket", "Total", "Estado"});
    // Cash is written less the change: 200.00 handed over with 50.00 back counts as 150.00.
    // Cancelled tickets keep their row and total and are marked in the last column, so a plain sum
    // of Total includes them.
    for (const Sale& sale : sales)
        book.add_row({sale.id, timestamp_to_display(sale.created_at), sale.cashier_name, sale_kind_label(sale.kind),
                      sale.customer_name, Money{sale.cash - sale.change_given}, Money{sale.card},
                      Money{sale.transfer}, Money{sale.discount}, Money{sale.total},
                      sale.is_cancelled() ? "Cancelado" : ""});
    add_limit(book, sales.size(), most_listed_sales, "tickets");
}

void add_movements(ExcelWorkbook& book, const std::vector<Movement>& movements)
{
    book.add_sheet("Movimientos");
    book.add_header({"Fecha", "Quién", "Concepto", "Forma", "Cantidad", "Detalle", "Autorizó"});
    // Money going out gets a minus sign, 100.00 out being written as -100.00, so that the column
    // can be added up. The trim removes the space left over when customer or note is empty.
    for (const Movement& movement : movements)
        book.add_row({timestamp_to_display(movement.created_at), movement.user_name,
                      movement_kind_label(movement.kind), payment_method_label(movement.method),
                      Money{is_money_out(movement.kind) ? -movement.amount : movement.amount},
                      trim(movement.customer_name + " " + movement.note), movement.authorizer});
    add_limit(book, movements.size(), most_listed_movements, "movimientos");
}

// With both lists full the parts are joined, as in "Excel guardado con solo los 5000 tickets y los
// 3000 movimientos más recientes de estas fechas en". The text ends in "en" because the path
// follows it.
std::string describe_saved(std::size_t sales, std::size_t movements)
{
    std::vector<std::string> cut;
    if (sales >= most_listed_sales)
        cut.push_back(fmt::format("los {} tickets", sales));
    if (movements >= most_listed_movements)
        cut.push_back(fmt::format("los {} movimientos", movements));
    if (cut.empty())
        return "Excel guardado en";
    return fmt::format("Excel guardado con solo {} más recientes de estas fechas en", join(cut, " y "));
}

} // namespace

void start_report_export(App& app, const User& user, const std::string& from, const std::string& to)
{
    // Everything is captured by value, because the job may run after this function has returned
    // and its reference arguments are gone. The database comes in as a parameter, so the job does
    // not touch app.
    const auto write = [user, from, to, shop = app.settings.business_name](Db& db,
                                                                           const std::filesystem::path& path) {
        return export_report_to_excel(db, user, shop, from, to, path);
    };
    // Stored days are written year first, so names such as reporte_2026-03-01_a_2026-03-31.xlsx
    // sort by date.
    start_export(app, fmt::format("reporte_{}_a_{}.xlsx", from, to), {Permission::Reports, write});
}

std::string describe_limit(std::size_t rows, std::size_t limit, std::string_view what)
{
    return rows < limit ? "" : fmt::format("Solo los {} {} más recientes de estas fechas", rows, what);
}

Result<std::string> export_report_to_excel(Db& db, const User& user, std::string_view business_name,
                                           std::string_view from, std::string_view to,
                                           const std::filesystem::path& path)
{
    const SalesReport report = TRY(build_sales_report(db, user, from, to));
    const std::vector<Sale> sales = TRY(list_sales(db, from, to));
    const std::vector<Movement> movements = TRY(list_movements_between(db, from, to));
    ExcelWorkbook book;
    add_summary(
        book,
        fmt::format("{} · Reporte del {} al {}", business_name, day_text_to_display(from), day_text_to_display(to)),
        report);
    add_employees(book, report.by_employee);
    add_categories(book, report.by_category);
    add_series(book, "Por día", report.by_day);
    add_series(book, "Por semana", report.by_week);
    add_series(book, "Por mes", report.by_month);
    add_sales(book, sales);
    add_movements(book, movements);
    // A bare file name has no parent folder, and then there is nothing to create.
    if (path.has_parent_path())
        TRY(create_folders(path.parent_path()));
    // Saving consumes the workbook, so this must stay its last use.
    TRY(std::move(book).save(path));
    return describe_saved(sales.size(), movements.size());
}

} // namespace tendora
