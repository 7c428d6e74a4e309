/// Errors are values: what can fail returns a Result, and its error is a sentence that a cashier can act on.
#pragma once

#include <expected>
#include <string>
#include <type_traits>
#include <utility>

namespace tendora {

struct AppError {
    enum class Kind {
        Sql,       ///< the database failed; `text` is its own wording
        Invalid,   ///< `text` is shown unchanged
        Forbidden, ///< `text` follows "No tienes permiso para"
        NotFound,  ///< `text` follows "No se encontró"
        File,      ///< `text` is the operating system's wording
        Excel,     ///< `text` is the spreadsheet writer's wording
    };

    Kind kind = Kind::Invalid;
    std::string text;
    int code = 0; ///< of `Sql`: SQLite's result code, or `no_row`

    static constexpr int no_row = -1;

    /// Whether SQLite gave this result code, or a more detailed one of the same kind.
    bool is_sql(int result_code) const;

    bool operator==(const AppError&) const = default;
};

template <class T>
using Result = std::expected<T, AppError>;

/// A `Result<bool>` that `if` refuses: there, "it could be read" would pass for "yes". Take it through TRY.
struct YesOrNo : Result<bool> {
    YesOrNo(bool answer) : Result<bool>(answer) {}
    YesOrNo(std::unexpected<AppError> error) : Result<bool>(std::move(error)) {}
    explicit operator bool() const = delete;
};

/// These four make the value to return: `return invalid("Escribe el nombre.");`
std::unexpected<AppError> invalid(std::string text);
std::unexpected<AppError> forbidden(std::string action);
std::unexpected<AppError> not_found(std::string thing);
std::unexpected<AppError> file_error(int system_error);

AppError make_invalid_error(std::string text);

/// What becomes of a failure of SQLite. A refusal to write on a copy of the till's data gets its own sentence.
AppError convert_sql_error(int code, std::string message);

/// The whole sentence that the user reads.
std::string display_app_error(const AppError& error);

namespace detail {
template <class T>
T take(Result<T>&& result)
{
    if constexpr (!std::is_void_v<T>)
        return std::move(*result);
}
} // namespace detail

} // namespace tendora

#define TENDORA_JOIN_(a, b) a##b
#define TENDORA_JOIN(a, b) TENDORA_JOIN_(a, b)
#define TENDORA_TRY(name, ...)                                                                                     \
    __extension__({                                                                                                \
        auto name = (__VA_ARGS__);                                                                                 \
        if (!name.has_value())                                                                                     \
            return std::unexpected(std::move(name).error());                                                       \
        ::tendora::detail::take(std::move(name));                                                                  \
    })

/// Hands an error on, or gives the value. A whole statement or the whole initialiser of one variable: inside
/// braces, g++ 12 leaks what was built before it.
#define TRY(...) TENDORA_TRY(TENDORA_JOIN(try_, __COUNTER__), __VA_ARGS__)
