/*
 * Lets the web admin see, edit, delete and restock categories. The rows helpers turn database
 * records into Json, and the handlers join them or pass a change to the database layer and answer
 * with a sentence. Categories in use are deactivated instead of deleted, which is why some answers
 * carry data beside the message.
 */
#include "db/inventario/inventario.h"
#include "db/inventario/letras.h"
#include "web_admin/admin/operaciones.h"

#include <fmt/format.h>

#include <algorithm>

namespace tendora::web_admin {
namespace {

// Limits both the list of recent entries for all categories and the list for a single one.
constexpr std::int64_t most_entries = 50;

Json collect_category_rows(std::span<const Category> categories)
{
    // "bajo" needs a minimum above zero, so a minimum of 0 turns the warning off. With a minimum
    // of 5, a stock of 5 is already low and 6 isn't.
    Json rows = Json::array();
    for (const Category& category : categories)
        rows.push_back({
            {"id", category.id},
            {"nombre", category.name},
            {"precio", category.price},
            {"existencia", category.stock},
            {"minimo", category.min_stock},
            {"activa", category.active},
            {"letra", category.letter},
            {"codigo", category.barcode},
            {"bajo", category.min_stock > 0 && category.stock <= category.min_stock},
        });
    return rows;
}

Json auto_category_rows(std::span<const AutoCategoryStat> stats)
{
    Json rows = Json::array();
    for (const AutoCategoryStat& stat : stats)
        rows.push_back({
            {"id", stat.category.id},
            {"nombre", stat.category.name},
            {"precio", stat.category.price},
            {"piezas", stat.pieces_sold},
            {"importe", stat.amount_sold},
        });
    return rows;
}

Json stock_entry_rows(std::span<const StockEntry> entries)
{
    Json rows = Json::array();
    for (const StockEntry& entry : entries)
        rows.push_back({
            {"fecha", entry.created_at},
            {"quien", entry.user_name},
            {"categoria", entry.category_name},
            {"piezas", entry.pieces},
            {"costo", entry.unit_cost},
            {"lote", entry.lot},
            {"nota", entry.note},
        });
    return rows;
}

BackendResult<void> check_is_listed(Db& db, Id id)
{
    // Reads the same list that show_categories sends, so an id that the page couldn't have shown
    // is answered as missing before anything is saved.
    const auto categories = TRY(list_categories(db, true));
    if (std::ranges::find(categories, id, &Category::id) == categories.end())
        return web::missing("esa categoría");
    return {};
}

} // namespace

Answer show_categories(Db& db, const User&, const Json&)
{
    const auto categories = TRY(list_categories(db, true));
    const auto automatic = TRY(list_auto_categories_sold(db));
    const auto entries = TRY(list_stock_entries(db, most_entries));
    return Json{
        {"categorias", collect_category_rows(categories)},
        {"automaticas", auto_category_rows(automatic)},
        {"entradas", stock_entry_rows(entries)},
    };
}

Answer show_category_entries(Db& db, const User&, const SoloId& body)
{
    const auto entries = TRY(list_category_entries(db, body.id, most_entries));
    // Built by the same helper as the general list, so a change to the keys reaches both.
    return Json{{"entradas", stock_entry_rows(entries)}};
}

Answer edit_category(Db& db, const User& user, const CategoriaDatos& body)
{
    // An id of 0 stands for a new category, which can't be in the list yet.
    if (body.id != 0)
        TRY(check_is_listed(db, body.id));
    // An absent letra skips this check and is handed on as absent. A present one has to be
    // acceptable to normalize_letter, or nothing is saved.
    if (body.letra && !normalize_letter(*body.letra))
        return web::refused("La letra debe ser una sola letra de la a a la z (la x se usa para cantidades).");
    // The letter isn't set here; it travels beside the category as an argument of its own.
    const Category category{
        .id = body.id,
        .name = body.nombre,
        .price = body.precio,
        .stock = body.existencia.value_or(0),
        .min_stock = body.minimo,
        .active = body.activa,
        .barcode = body.codigo,
    };
    // The id goes back with the message because a new category was sent with 0 and gets its number
    // here.
    const Id id = TRY(save_lettered_category(db, user, category, body.letra, /*keep_stock=*/true));
    return done("Categoría guardada.", {{"id", id}});
}

Answer remove_category(Db& db, const User& user, const SoloId& body)
{
    // False is no error: the category was deactivated because sales or entries refer to it. Both
    // outcomes are answered as done, so "borrada" tells the page which one it was.
    const bool deleted = TRY(delete_category(db, user, body.id));
    return done(deleted ? "Categoría borrada. Puedes recuperarla desde la papelera de la caja."
                        : "La categoría tiene ventas o entradas, así que se desactivó en lugar de borrarse.",
                {{"borrada", deleted}});
}

Answer receive_goods(Db& db, const User& user, const Entrada& body)
{
    // An entry that is refused leaves through TRY, so the message below counts pieces that were
    // registered.
    TRY(register_stock_entry(db, user, body.id, body.piezas, body.costo, body.lote, body.nota));
    return done(fmt::format("Entrada de {} piezas registrada.", body.piezas));
}

Answer promote_category(Db& db, const User& user, const SoloId& body)
{
    // Takes the id of one of the categories that show_categories lists under "automaticas".
    TRY(promote_auto_category(db, user, body.id));
    return done("La categoría ya aparece en Cobrar.");
}

} // namespace tendora::web_admin
