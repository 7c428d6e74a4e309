/// From Olmeda's tables to the two sheets that anybody could have typed: customers with their debts, open layaways.
#include "comun/texto.h"
#include "db/importar/celdas.h"
#include "db/importar/olmeda.h"

#include <algorithm>
#include <set>
#include <unordered_map>

namespace tendora {
namespace {

/// A row with its table, read by the names of the columns.
struct Record {
    const DumpTable* table;
    const DumpRow* row;

    std::string raw(std::string_view column) const { return std::string(dump_cell(*table, *row, column)); }
    std::string text(std::string_view column) const { return std::string(trim(dump_cell(*table, *row, column))); }
    std::string key(std::string_view column) const { return to_lower(text(column)); }
    Cents amount(std::string_view column) const { return parse_import_money(text(column)).value_or(0); }
    bool is_marked(std::string_view column) const { return text(column) == "1"; }

    bool is_inactive() const
    {
        const std::string active = text("is_active");
        return active == "0" || active == "b'0'";
    }
};

using Records = std::vector<Record>;

template <class T>
using ByKey = std::unordered_map<std::string, T>;

Records list_records(const DumpTables& tables, std::string_view name)
{
    Records records;
    if (const auto found = tables.find(name); found != tables.end())
        for (const DumpRow& row : found->second.rows)
            records.push_back({&found->second, &row});
    return records;
}

/// The ids of the forms of payment that leave something to be paid.
struct PaymentForms {
    std::set<std::string> credit;
    std::set<std::string> layaway;
};

PaymentForms classify_payment_forms(const Records& records)
{
    PaymentForms forms;
    for (const Record& form : records) {
        const std::string code = form.text("clave");
        if (fold_accents(form.raw("descripcion_f_pago")).contains("apartado") || code == "300")
            forms.layaway.insert(form.raw("idc_forma_pago"));
        else if (code == "99")
            forms.credit.insert(form.raw("idc_forma_pago"));
    }
    // The ids that they usually have.
    if (forms.credit.empty())
        forms.credit = {"22"};
    if (forms.layaway.empty())
        forms.layaway = {"25"};
    return forms;
}

ByKey<Cents> sum_payments_by_sale(const Records& payments)
{
    ByKey<Cents> sums;
    for (const Record& payment : payments)
        if (!payment.is_inactive())
            sums[payment.key("uuid_venta")] += payment.amount("cantidad_abono");
    return sums;
}

struct OpenSale {
    Record record;
    std::string customer;
    Cents total = 0;
    Cents paid = 0;
};

struct OpenSales {
    std::vector<OpenSale> credits;
    std::vector<OpenSale> layaways;
};

OpenSales find_open_sales(const DumpTables& tables)
{
    const PaymentForms forms = classify_payment_forms(list_records(tables, "c_forma_pago"));
    ByKey<Cents> paid = sum_payments_by_sale(list_records(tables, "abono"));
    OpenSales open;
    for (const Record& sale : list_records(tables, "venta")) {
        if (sale.is_inactive() || sale.is_marked("is_paid"))
            continue;
        const std::string form = sale.text("idc_forma_pago");
        const OpenSale found{sale, sale.key("uuid_cliente"), sale.amount("total"), paid[sale.key("uuid_venta")]};
        if (forms.credit.contains(form))
            open.credits.push_back(found);
        else if (forms.layaway.contains(form) && !sale.is_marked("bApartadoDevuelto"))
            open.layaways.push_back(found);
    }
    return open;
}

struct Debt {
    Cents balance = 0;
    std::string since;
};

ByKey<Debt> sum_debts_by_customer(const std::vector<OpenSale>& credits)
{
    ByKey<Debt> debts;
    for (const OpenSale& sale : credits) {
        if (sale.total <= sale.paid)
            continue;
        Debt& debt = debts[sale.customer];
        debt.balance += sale.total - sale.paid;
        if (const std::string day = sale.record.raw("f_alta"); debt.since.empty() || day < debt.since)
            debt.since = day;
    }
    return debts;
}

std::string join_filled(std::vector<std::string> pieces, std::string_view between)
{
    std::erase(pieces, "");
    return join(pieces, between);
}

std::vector<std::string> make_customer_row(const Record& customer, const Debt& debt)
{
    const std::string email = customer.text("email");
    return {customer.text("razon_social"),
            customer.raw("telefono"),
            join_filled({customer.text("calle"), customer.text("numero_ext"), customer.text("colonia"),
                         customer.text("ciudad")},
                        ", "),
            join_filled({customer.text("nota"), email.empty() ? "" : "Correo: " + email}, " · "),
            customer.raw("lim_credito"),
            debt.balance > 0 ? format_cents_plain(debt.balance) : "",
            debt.since};
}

bool is_a_person(const Record& customer)
{
    const std::string name = customer.text("razon_social");
    return !customer.is_marked("bdefault") && !name.empty() && !fold_accents(name).contains("publico en general");
}

ImportSheet make_customers_sheet(const Records& customers, ByKey<Debt> debts)
{
    ImportSheet sheet = {{"nombre", "telefono", "direccion", "notas", "limite", "saldo", "ultimadeuda"}};
    for (const Record& customer : customers) {
        const Debt& debt = debts[customer.key("uuid_cliente")];
        if (is_a_person(customer) && (debt.balance > 0 || !customer.is_inactive()))
            sheet.push_back(make_customer_row(customer, debt));
    }
    return sheet;
}

ImportSheet make_layaways_sheet(const Records& customers, const std::vector<OpenSale>& layaways)
{
    ByKey<Record> owners;
    for (const Record& customer : customers)
        owners.insert_or_assign(customer.key("uuid_cliente"), customer);

    ImportSheet sheet = {
        {"uuid_venta", "ticket", "cliente", "telefono", "deuda", "abonado", "fecha_vencimiento", "devuelto"}};
    for (const OpenSale& sale : layaways) {
        const auto owner = owners.find(sale.customer);
        if (owner == owners.end())
            continue;
        sheet.push_back({sale.record.raw("uuid_venta"), sale.record.raw("n_ticket"),
                         owner->second.text("razon_social"), owner->second.raw("telefono"),
                         format_cents_plain(sale.total), format_cents_plain(std::min(sale.paid, sale.total)),
                         sale.record.raw("dFechaVencimientoApartado"), "0"});
    }
    return sheet;
}

} // namespace

Result<OlmedaSheets> map_olmeda_tables(const DumpTables& tables)
{
    const Records customers = list_records(tables, "cliente");
    if (customers.empty())
        return invalid(
            "Este archivo .olm no trae clientes que se puedan leer. Puede ser de otra versión de Olmeda o "
            "estar protegido.");
    const OpenSales open = find_open_sales(tables);
    return OlmedaSheets{make_customers_sheet(customers, sum_debts_by_customer(open.credits)),
                        make_layaways_sheet(customers, open.layaways)};
}

} // namespace tendora
