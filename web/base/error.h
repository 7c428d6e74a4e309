/// The web part has errors of its own, each of which turns into the next higher one when TRY hands it on.
#pragma once

#include "comun/error.h"

#include <concepts>

namespace tendora::detail {
template <class T, class Error>
    requires(!std::same_as<Error, AppError>)
T take(std::expected<T, Error>&& result)
{
    if constexpr (!std::is_void_v<T>)
        return std::move(*result);
}
} // namespace tendora::detail

namespace tendora::web {

/// A database cannot be used: 503 with this text.
struct Unavailable {
    explicit Unavailable(std::string sentence) : text(std::move(sentence)) {}
    Unavailable(const AppError& error) : text(error.text) {}

    std::string text;
};

template <class T>
using WebResult = std::expected<T, Unavailable>;

} // namespace tendora::web
