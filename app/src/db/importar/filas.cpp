/*
 * Finds columns by the words of their headings, reads cells through them, and walks the rows below
 * the header while counting what became of each. Columns are built once from the header and then
 * asked for every row, so header and rows must have the same layout.
 */
#include "db/importar/filas.h"

#include "comun/texto.h"
#include "db/importar/celdas.h"

#include <algorithm>

namespace tendora {

SheetColumn::SheetColumn(SheetRow header, const std::vector<std::string>& keywords)
    : m_index(find_column(header, keywords))
{
}

std::string_view SheetColumn::text(SheetRow row) const
{
    // A row may be shorter than the header, so the index is checked against each row.
    return m_index && *m_index < row.size() ? trim(row[*m_index]) : "";
}

std::optional<Cents> SheetColumn::amount(SheetRow row) const
{
    return parse_import_money(text(row));
}

NameColumns::NameColumns(SheetRow header, const std::vector<std::string>& keywords)
    : m_name(header, keywords), m_first_name(header, {"nombre"})
{
    for (std::size_t i = 0; i < header.size(); ++i)
        if (const std::string heading = fold_accents(header[i]);
            heading.contains("apellido") && !heading.contains("nombre"))
            m_surnames.emplace_back(i);
}

std::string NameColumns::text(SheetRow row) const
{
    const std::string_view first_name = m_first_name.text(row);
    // With nothing to put together, the column found by the caller's keywords gives the name.
    if (m_surnames.empty() || first_name.empty())
        return std::string(m_name.text(row));
    std::string name(first_name);
    for (const SheetColumn& column : m_surnames)
        if (const std::string_view surname = column.text(row);
            !surname.empty() && !fold_accents(first_name).ends_with(' ' + fold_accents(surname)))
            name.append(" ").append(surname);
    return name;
}

bool is_total(std::string_view name)
{
    using Words = std::vector<std::string>;
    static const Words before = {"gran", "suma", "saldo", "importe"};
    static const Words totals = {"total", "totales", "subtotal", "suma"};
    static const Words after = {"a",       "al",       "de",     "del",   "en",     "por",
                                "general", "clientes", "piezas", "saldo", "adeudo", "adeudado"};
    const auto is_among = [](const Words& known, const std::string& word) {
        return std::ranges::find(known, word) != known.end();
    };
    std::string letters = fold_accents(name);
    // Digits and signs become blanks, so "TOTAL: 3" is the single word "total".
    std::ranges::replace_if(letters, [](char sign) { return sign < 'a' || sign > 'z'; }, ' ');
    const Words words = split_words(letters);
    // Skips one leading word: in "Gran total de clientes" the total is at place 1 and "de" may
    // follow it. "Suma" alone stays at place 0 and counts as a total itself.
    const std::size_t place = words.size() > 1 && is_among(before, words[0]) && is_among(totals, words[1]) ? 1 : 0;
    return words.size() > place && is_among(totals, words[place]) &&
           (words.size() == place + 1 || is_among(after, words[place + 1]));
}

Result<ImportResult> import_each_row(const ImportSheet& rows, ImportKind kind,
                                     const std::function<Result<RowOutcome>(SheetRow)>& import_row)
{
    ImportResult result{kind};
    // Skipping the header needs at least one row; `subspan(1)` of an empty sheet is undefined.
    for (const auto& row : std::span(rows).subspan(1)) {
        const RowOutcome outcome = TRY(import_row(row));
        result.created += outcome == RowOutcome::Created;
        result.updated += outcome == RowOutcome::Updated;
        result.unchanged += outcome == RowOutcome::Unchanged;
        result.skipped += outcome == RowOutcome::Skipped;
    }
    return result;
}

} // namespace tendora
