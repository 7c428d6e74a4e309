/*
 * Turns failures into AppError values, and those values into the Spanish sentences that the user
 * reads. The makers store a fragment of text under a kind, and display_app_error later sets it
 * into the sentence of that kind. System error numbers are put into words at once and then
 * dropped, whereas SQLite's code travels with the error, because is_sql still needs it when the
 * sentence is chosen.
 */
#include "comun/error.h"

#include "comun/copia.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <cerrno>
#include <system_error>

namespace tendora {

namespace {

/// The system words its errors in the language it was installed in, which may not be the shop's.
std::string describe_system_error(int code)
{
    switch (code) {
    case ENOSPC:
    case EDQUOT:
        return "ya no hay espacio en el disco.";
    case EACCES:
    case EPERM:
        return "no hay permiso.";
    case EROFS:
        return "el disco está protegido contra escritura.";
    case ENOENT:
        return "no existe.";
    case EFBIG:
        return "es demasiado grande.";
    case EISDIR:
        return "es una carpeta.";
    case EIO:
        return "el disco falla o se desconectó.";
    default:
        return fmt::format("el sistema no lo permite ({}).", std::generic_category().message(code));
    }
}

} // namespace

bool AppError::is_sql(int result_code) const
{
    // SQLite keeps the plain code in the low byte of a detailed one: 1811, a constraint broken by
    // a trigger, is 7 * 256 + 19, and 19 is SQLITE_CONSTRAINT.
    constexpr int plain_code = 0xff;
    // Without `code > 0`, `no_row` would pass for code 255, since -1 & 0xff is 255. Ask with plain
    // codes: a detailed `result_code` never matches.
    return kind == Kind::Sql && code > 0 && (code & plain_code) == result_code;
}

// An unexpected value converts to a Result of any type, so one maker serves functions with
// different return types.
std::unexpected<AppError> invalid(std::string text)
{
    return std::unexpected(make_invalid_error(std::move(text)));
}

std::unexpected<AppError> forbidden(std::string action)
{
    return std::unexpected(AppError{AppError::Kind::Forbidden, std::move(action)});
}

std::unexpected<AppError> not_found(std::string thing)
{
    return std::unexpected(AppError{AppError::Kind::NotFound, std::move(thing)});
}

std::unexpected<AppError> file_error(int system_error)
{
    return std::unexpected(AppError{AppError::Kind::File, describe_system_error(system_error)});
}

AppError make_invalid_error(std::string text)
{
    return {AppError::Kind::Invalid, std::move(text)};
}

AppError convert_sql_error(int code, std::string message)
{
    // The whole message must be equal; the code is then dropped, as the sentence is shown
    // unchanged.
    if (message == only_at_the_till) // so abort the triggers that guard a received copy of the till's data
        return make_invalid_error(std::move(message));
    return {AppError::Kind::Sql, std::move(message), code};
}

std::string display_app_error(const AppError& error)
{
    switch (error.kind) {
    case AppError::Kind::Sql:
        if (error.is_sql(SQLITE_FULL)) // neither trying again nor a backup would help
            return "No se guardó: el disco de esta computadora está lleno. Libera espacio e intenta de nuevo.";
        return fmt::format("No se pudo leer o guardar en la base de datos ({}). Intenta de nuevo; si sigue, haz un "
                           "respaldo y avisa.",
                           error.text);
    case AppError::Kind::Invalid:
        return error.text;
    case AppError::Kind::Forbidden:
        return fmt::format("No tienes permiso para {}. Pide autorización a administración.", error.text);
    case AppError::Kind::NotFound:
        return fmt::format("No se encontró {}.", error.text);
    case AppError::Kind::File:
        return fmt::format("No se pudo usar el archivo: {}", error.text);
    case AppError::Kind::Excel:
        return fmt::format("No se pudo crear el archivo de Excel: {}", error.text);
    }
    // Reached just by a value outside the enumeration, since each kind returns above.
    return error.text;
}

} // namespace tendora
