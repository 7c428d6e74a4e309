/*
 * Turns sales as the till stores them into what the phones show: cents become texts, codes become
 * words, and the ways of payment become one label. `build_sale_row` does this for one row, and
 * `load_sale` hands it to the database as the reader for the shared query. The words for the audit
 * log and the rounded average serve the ticket and the report.
 */
#include "web/datos/ventas.h"

#include "comun/codigos.h"
#include "comun/texto.h"
#include "web/base/textos.h"

namespace tendora::web {
namespace {

// Cancelled is tested first, so a cancelled credit sale reads "Cancelado" and not "A crédito".
std::pair<std::string_view, std::string_view> sale_status(std::string_view status, std::string_view kind)
{
    if (status == SaleStatus::cancelled)
        return {"cancelado", "Cancelado"};
    if (kind == SaleKind::credit)
        return {"credito", "A crédito"};
    return {"pagado", "Pagado"};
}

std::string sale_kind_text(std::string_view kind)
{
    if (kind == SaleKind::layaway)
        return "Entrega de apartado";
    return kind == SaleKind::credit ? "Venta a crédito" : "Venta";
}

/// `cash` is what stayed in the drawer.
std::string sale_payment_text(std::string_view kind, Cents cash, Cents card, Cents transfer, Cents credit_used,
                              Cents wallet_used)
{
    if (kind == SaleKind::layaway)
        return "Apartado";
    if (kind == SaleKind::credit)
        return "Crédito";
    // The order here is the order in the label: cash and card give "Efectivo + Tarjeta".
    const std::pair<std::string_view, Cents> means[] = {{"Efectivo", cash},
                                                        {"Tarjeta", card},
                                                        {"Transferencia", transfer},
                                                        {"Saldo a favor", credit_used},
                                                        {"Monedero", wallet_used}};
    std::vector<std::string> used;
    for (const auto& [label, amount] : means)
        if (amount > 0)
            used.emplace_back(label);
    return used.empty() ? "Sin cobro" : join(used, " + ");
}

} // namespace

SaleRow build_sale_row(const Row& row)
{
    // The numbers are positions in the SELECT of `build_sale_row_query`, and all twenty are used,
    // so a column added in the middle there shifts those after it. The fields must follow the
    // order of their declaration in `SaleRow`, as C++ demands of named initializers.
    SaleRow sale{.id = row.integer(0),
                 .creada = row.text(1),
                 .cajero = row.text(2),
                 .cliente = row.text(3),
                 .total = row.integer(5),
                 .turno_id = row.integer(12),
                 .monedero = row.integer(19),
                 .kind = row.text(4),
                 .cash = row.integer(6),
                 .card = row.integer(7),
                 .transfer = row.integer(18),
                 .change_given = row.integer(8),
                 .credit_used = row.integer(10),
                 .discount = row.integer(13),
                 .user_id = row.integer(11),
                 .ref_id = row.maybe_integer(14),
                 .cancel_reason = row.text(15),
                 .canceller = row.text(17),
                 .cancelled_at = row.maybe_text(16)};
    sale.fecha = day_text_to_display(sale.creada);
    sale.hora = time_text_12h(sale.creada);
    sale.tipo = sale_kind_text(sale.kind);
    sale.total_texto = format_money(sale.total);
    // Change is taken off first: 50000 handed over with 8000 given back counts as 42000 in cash,
    // and cash that was given back whole is not named.
    sale.pago = sale_payment_text(sale.kind, subtract_money(sale.cash, sale.change_given), sale.card, sale.transfer,
                                  sale.credit_used, sale.monedero);
    std::tie(sale.estado, sale.estado_texto) = sale_status(row.text(9), sale.kind);
    return sale;
}

ReadResult<std::optional<SaleRow>> load_sale(TillReader& till, std::int64_t id)
{
    return TRY(till.maybe_row(build_sale_row_query(till) + " WHERE s.id=?1", build_sale_row, id));
}

std::string audit_action_text(std::string_view action)
{
    // `gave_garments_back` looks for the text of "cambio", so it must stay different from the
    // fallback at the end, which stands for codes not listed here.
    constexpr std::pair<std::string_view, std::string_view> texts[] = {
        {"cambio", "Cambio de prendas"},
        {"descuento", "Descuento"},
        {"descuento_grande", "Descuento mayor al tope"},
        {"cancelacion", "Cancelación"},
        {"venta_credito", "Venta a crédito"},
        {"borrar_ticket", "Ticket borrado"},
        {"entrega_apartado", "Entrega de apartado"},
        {"modificar_reporte", "Corrección de cobro"},
        {"venta_pagina", "Venta con tarjeta"},
    };
    for (const auto& [code, text] : texts)
        if (code == action)
            return std::string(text);
    return "Cambio";
}

Cents average_ticket(Cents total, std::int64_t tickets)
{
    if (tickets < 1)
        return 0;
    // Division cuts towards zero, and the doubled remainder adds one when it reaches half: 1005
    // over 10 is 100, and 5 * 2 / 10 adds 1. The remainder has the sign of the total, so -3 over 2
    // goes from -1 to -2.
    return total / tickets + total % tickets * 2 / tickets;
}

} // namespace tendora::web
