/*
 * Follows errors along both of their ways: from the maker to the sentence on the screen, and
 * through TRY from one function to its caller. For the second, quarter_of calls half_of twice,
 * once inside TRY and once returning its Result as it is, so that either step can fail.
 */
#include "comun/copia.h"
#include "comun/error.h"

#include <gtest/gtest.h>
#include <sqlite3.h>

namespace tendora {
namespace {

TEST(Errors, AreSentencesForTheCashier)
{
    // Serves as both SQLite's message and the expected sentence: it must come out without the
    // database wording around it.
    const std::string guarded(only_at_the_till);
    const std::pair<AppError, std::string> cases[] = {
        {convert_sql_error(SQLITE_CONSTRAINT_TRIGGER, guarded), guarded},
        {convert_sql_error(SQLITE_BUSY, "database is locked"),
         "No se pudo leer o guardar en la base de datos (database is locked). Intenta de nuevo; si sigue, haz un "
         "respaldo y avisa."},
        {convert_sql_error(AppError::no_row, "no row"), "No se pudo leer o guardar en la base de datos (no row). "
                                                        "Intenta de nuevo; si sigue, haz un respaldo y avisa."},
        {invalid("").error(), ""},
        {forbidden("dar descuentos").error(),
         "No tienes permiso para dar descuentos. Pide autorización a administración."},
        {not_found("el usuario").error(), "No se encontró el usuario."},
        {file_error(ENOSPC).error(), "No se pudo usar el archivo: ya no hay espacio en el disco."},
        {{AppError::Kind::Excel, "x"}, "No se pudo crear el archivo de Excel: x"},
    };
    for (const auto& [error, sentence] : cases)
        EXPECT_EQ(display_app_error(error), sentence);
}

Result<int> half_of(int number)
{
    if (number % 2 != 0)
        return invalid("odd");
    return number / 2;
}

Result<int> quarter_of(int number)
{
    // On an error TRY returns from quarter_of itself, so `half` is never set.
    const int half = TRY(half_of(number));
    return half_of(half);
}

TEST(Errors, AreHandedOn)
{
    EXPECT_EQ(quarter_of(8), 2);
    EXPECT_EQ(quarter_of(3).error().text, "odd");
    // 6 gets past TRY as 3, and the second call then fails.
    EXPECT_EQ(quarter_of(6).error().text, "odd");
}

} // namespace
} // namespace tendora
