/// What the three kinds of import share: columns found by their words, and the walk through a sheet's rows.
#pragma once

#include "db/importar/importar.h"

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

using SheetRow = std::span<const std::string>;

/// The first header cell with the first keyword that any has. Where it or a row's cell is missing, it reads as
/// empty.
class SheetColumn {
public:
    SheetColumn(SheetRow header, const std::vector<std::string>& keywords);
    explicit SheetColumn(std::optional<std::size_t> index) : m_index(index) {}

    bool exists() const { return m_index.has_value(); }
    std::string_view text(SheetRow row) const; ///< trimmed
    std::optional<Cents> amount(SheetRow row) const;

private:
    std::optional<std::size_t> m_index;
};

/// A person's name, which other programs spread over "Nombre", "Apellido paterno" and "Apellido materno".
class NameColumns {
public:
    NameColumns(SheetRow header, const std::vector<std::string>& keywords);

    bool exists() const { return m_name.exists(); }
    bool has_surnames() const { return !m_surnames.empty(); }
    std::string text(SheetRow row) const;

private:
    SheetColumn m_name;
    SheetColumn m_first_name;
    std::vector<SheetColumn> m_surnames;
};

/// "TOTAL", "Total de clientes: 3": a line below the table. "Total Play" is a customer, "Total look" a garment.
bool is_total(std::string_view name);

enum class RowOutcome { Created, Updated, Unchanged, Skipped };

/// Gives `import_row` every row below the header, in order, and counts. The first error ends it.
Result<ImportResult> import_each_row(const ImportSheet& rows, ImportKind kind,
                                     const std::function<Result<RowOutcome>(SheetRow)>& import_row);

// Whether a row can be the header of such a sheet: it has what the import needs, and for customers one column more.
bool is_customer_header(SheetRow header);
bool is_layaway_header(SheetRow header);
bool is_catalogue_header(SheetRow header);

// Each in the caller's transaction, with its audit row. The sheet has at least its header.
Result<ImportResult> import_customer_rows(Db& db, const User& user, const ImportSheet& rows);
Result<ImportResult> import_layaway_rows(Db& db, const User& user, const ImportSheet& rows);
Result<ImportResult> import_catalogue_rows(Db& db, const User& user, const ImportSheet& rows);

} // namespace tendora
