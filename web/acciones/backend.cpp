/*
 * Builds the errors that web actions return and sorts the store's errors into the kinds that the
 * web part knows. Errors handed on by TRY and those made by `missing` take the same mapping, so
 * their wording agrees.
 */
#include "web/acciones/backend.h"

namespace tendora::web {
namespace {

/// The store's refusals stay refusals; what failed in SQLite or in a file is `Unavailable`.
BackendError to_backend_error(const AppError& error)
{
    switch (error.kind) {
    case AppError::Kind::Invalid:
    case AppError::Kind::Forbidden:
        return {BackendError::Kind::Refused, display_app_error(error)};
    case AppError::Kind::NotFound:
        return {BackendError::Kind::NotFound, "No se encontró " + error.text + "."};
    // Takes every kind not named above, including one added later.
    default:
        return {BackendError::Kind::Unavailable, display_app_error(error)};
    }
}

} // namespace

// The mapping builds its result with the constructor for a kind and a text. Were it to use this
// one, the two would call each other endlessly.
BackendError::BackendError(const AppError& error) : BackendError(to_backend_error(error))
{
}

std::unexpected<BackendError> refused(std::string text)
{
    return std::unexpected(BackendError(BackendError::Kind::Refused, std::move(text)));
}

std::unexpected<BackendError> missing(std::string thing)
{
    return std::unexpected(to_backend_error(not_found(std::move(thing)).error()));
}

std::unexpected<BackendError> changed_meanwhile()
{
    return std::unexpected(BackendError(BackendError::Kind::Changed));
}

BackendResult<std::int64_t> require_open_shift(std::optional<std::int64_t> shift)
{
    if (!shift)
        return refused("La caja no tiene un turno abierto. Abre el turno en la caja y vuelve a intentar.");
    return *shift;
}

} // namespace tendora::web
