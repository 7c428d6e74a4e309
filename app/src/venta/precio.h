/// What a line typed or scanned into "Precio libre" means.
#pragma once

#include "db/inventario/inventario.h"

#include <optional>
#include <span>
#include <string_view>

namespace tendora {

struct CategoryPieces {
    const Category* category = nullptr;
    std::int64_t qty = 1;
};

/// A barcode, a name, or a part that only one name has; "3*blusa" and "blusa*3" are three of it.
std::optional<CategoryPieces> find_category_pieces(std::span<const Category> categories, std::string_view text);

/// The same by barcodes alone.
std::optional<CategoryPieces> find_coded_pieces(std::span<const Category> categories, std::string_view text);

/// "3*" or "3x", for pieces that are named elsewhere.
std::optional<std::int64_t> parse_count(std::string_view text);

enum class PhoneClass {
    None,
    Local, ///< ten digits that begin with 614
    Other, ///< ten digits that may as well be something else
};
PhoneClass classify_phone_entry(std::string_view text);

struct FreePrice {
    std::int64_t qty = 1;
    Cents price = 0;
    std::optional<char> letter; ///< of a category

    bool operator==(const FreePrice&) const = default;
};

/// "150", "3*150", "150x3", "150a". Of two numbers, the smaller whole one counts the pieces.
std::optional<FreePrice> parse_free_price(std::string_view text);

const Category* find_category_by_letter(std::span<const Category> categories, char letter);

} // namespace tendora
