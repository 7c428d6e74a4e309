#include "pruebas/web/filas.h"

#include "pruebas/almacen/almacen.h"

namespace tendora {
namespace {

std::string describe(const SqlValue& value)
{
    if (std::holds_alternative<std::monostate>(value))
        return "NULL";
    return std::visit([](const auto& held) { return testing::PrintToString(held); }, value);
}

} // namespace

Json list_all_rows(Db& db)
{
    Texts rows;
    const Texts tables = db.values<std::string>("SELECT name FROM sqlite_master WHERE type='table'").value();
    for (const std::string& table : tables)
        EXPECT_TRUE(db.each_row("SELECT * FROM " + table, [&](const Row& row) {
            std::string& line = rows.emplace_back(table);
            for (int column = 0; column < row.column_count(); ++column)
                if (const std::string value = describe(row.value(column)); !value.contains("$argon2"))
                    line += "|" + value;
        }));
    return rows;
}

} // namespace tendora
