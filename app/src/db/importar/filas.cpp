#include "db/importar/filas.h"

#include "comun/texto.h"
#include "db/importar/celdas.h"

namespace tendora {

SheetColumn::SheetColumn(SheetRow header, const std::vector<std::string>& keywords)
    : m_index(find_column(header, keywords))
{
}

std::string_view SheetColumn::text(SheetRow row) const
{
    return m_index && *m_index < row.size() ? trim(row[*m_index]) : "";
}

std::optional<Cents> SheetColumn::amount(SheetRow row) const
{
    return parse_import_money(text(row));
}

Result<ImportResult> import_each_row(const ImportSheet& rows, ImportKind kind,
                                     const std::function<Result<RowOutcome>(SheetRow)>& import_row)
{
    ImportResult result{kind};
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
