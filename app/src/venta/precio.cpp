/*
 * Reads a line of text as category pieces, a free price, a bare count or a phone class, from
 * nothing but its arguments. find_pieces holds the search around a "*" and takes the lookup as a
 * function, so the wide search and the one by barcode split text alike. Prices go another way:
 * parse_free_price takes off a trailing letter, then splits at a times sign or reads a single
 * amount. What can't be read gives an empty optional, a null pointer or PhoneClass::None. Category
 * pointers lead into the caller's span and last no longer than its elements.
 */
#include "venta/precio.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/ventas/carrito.h"
#include "servicios/prenda.h"
#include "widgets/tabla.h"

#include <algorithm>

namespace tendora {

namespace {

constexpr std::size_t nowhere = std::string_view::npos;

bool is_quantity(std::int64_t qty)
{
    return qty >= 1 && qty <= most_pieces_in_line;
}

std::size_t count_letters(std::string_view text)
{
    std::size_t letters = 0;
    // next_character moves position on, so the loop has no step of its own.
    for (std::size_t position = 0; position < text.size();)
        letters += is_letter(next_character(text, position));
    return letters;
}

/// `form` is how texts are compared.
const Category* find_category_by_name(std::span<const Category> categories, std::string_view text,
                                      std::string (*form)(std::string_view))
{
    const std::string query = form(text);
    std::vector<const Category*> beginning;
    std::vector<const Category*> containing;
    for (const Category& category : categories) {
        const std::string name = form(trim(category.name));
        // An exact name ends the search even where it also begins other names; of two equal names
        // the first wins.
        if (name == query)
            return &category;
        if (name.starts_with(query))
            beginning.push_back(&category);
        if (name.contains(query))
            containing.push_back(&category);
    }
    // One name that begins with the query beats others that merely contain it: "pan" gives
    // "Pantalón" despite "Falda pantalonera". Names that begin with it are in both lists, so two
    // of them, as for "blus", also make containing ambiguous and give null.
    if (beginning.size() == 1)
        return beginning.front();
    return containing.size() == 1 ? containing.front() : nullptr;
}

const Category* find_category_by_code(std::span<const Category> categories, std::string_view text)
{
    text = trim(text);
    if (text.empty())
        return nullptr;
    const auto found = std::ranges::find_if(categories, [&](const Category& one) { return has_code(one, text); });
    return found == categories.end() ? nullptr : &*found;
}

const Category* find_category_by_text(std::span<const Category> categories, std::string_view text)
{
    constexpr std::size_t fewest_letters = 2; // one may be the letter behind a price
    // Codes come before the minimum of letters, or a barcode of digits alone would be turned away.
    if (const Category* category = find_category_by_code(categories, text))
        return category;
    if (count_letters(text) < fewest_letters)
        return nullptr;
    // "mono" means a moño only where there is no mono.
    const Category* found = find_category_by_name(categories, trim(text), sort_text_key);
    // The looser form is also tried when the first pass found several names, since null stands for
    // both none and too many.
    return found ? found : find_category_by_name(categories, trim(text), to_search_form);
}

std::optional<CategoryPieces> count_pieces_of(const Category* category, std::string_view count)
{
    // The category is handed through unread, so parse_count can pass null and use the quantity
    // alone.
    const std::optional<std::int64_t> qty = parse_signed_int(trim(count));
    if (!qty || !is_quantity(*qty))
        return std::nullopt;
    return CategoryPieces{category, *qty};
}

using FindCategory = const Category*(std::span<const Category>, std::string_view);

std::optional<CategoryPieces> find_pieces(std::span<const Category> categories, std::string_view text,
                                          FindCategory find)
{
    // The whole text goes first, so that a code or name with a "*" of its own is found as one
    // piece.
    if (const Category* category = find(categories, text))
        return CategoryPieces{category};
    // Later stars get their turn for the same reason: with a barcode "Ab*1", the text "Ab*1*2"
    // fails at the first star and gives two pieces at the second.
    for (std::size_t star = text.find('*'); star != nowhere; star = text.find('*', star + 1)) {
        const std::string_view before = text.substr(0, star);
        const std::string_view after = text.substr(star + 1);
        // Once a side names a category, the other side must be its count: "blusa*0" ends here with
        // nothing.
        if (const Category* category = find(categories, after))
            return count_pieces_of(category, before);
        if (const Category* category = find(categories, before))
            return count_pieces_of(category, after);
    }
    return std::nullopt;
}

/// Of the "*", or of an "x" that stands for it.
std::size_t find_times_sign(std::string_view text)
{
    if (text.contains('*'))
        return text.find('*');
    const std::size_t x = text.find('x');
    // Expects lower case without spaces. "3x150" gives 1, while "150x" and "x150" have no digit on
    // one side and give nowhere.
    return x != nowhere && is_digit(text.front()) && x + 1 < text.size() && is_digit(text[x + 1]) ? x : nowhere;
}

std::optional<FreePrice> parse_product(std::string_view left, std::string_view right)
{
    const std::optional<Cents> a = parse_money(left);
    const std::optional<Cents> b = parse_money(right);
    if (!a || !b)
        return std::nullopt;
    Cents count = std::min(*a, *b);
    Cents price = std::max(*a, *b);
    // Amounts are in cents, so a whole number is a multiple of 100. "2.5*150" starts with count
    // 250 and price 15000; 250 isn't whole, so they swap and give 150 pieces at 2.50. "2.5*1.5"
    // fails below, as neither is whole.
    if (count % 100 != 0)
        std::swap(count, price);
    if (count % 100 != 0 || !is_quantity(count / 100))
        return std::nullopt;
    return FreePrice{.qty = count / 100, .price = price};
}

} // namespace

std::optional<CategoryPieces> find_category_pieces(std::span<const Category> categories, std::string_view text)
{
    return find_pieces(categories, text, find_category_by_text);
}

std::optional<CategoryPieces> find_coded_pieces(std::span<const Category> categories, std::string_view text)
{
    return find_pieces(categories, text, find_category_by_code);
}

std::optional<std::int64_t> parse_count(std::string_view text)
{
    text = trim(text);
    if (!text.ends_with('*') && !text.ends_with('x') && !text.ends_with('X'))
        return std::nullopt;
    const auto pieces = count_pieces_of(nullptr, text.substr(0, text.size() - 1));
    return pieces ? std::optional(pieces->qty) : std::nullopt;
}

PhoneClass classify_phone_entry(std::string_view text)
{
    const std::string digits = keep_digits(text);
    // keep_digits drops everything else, so the text itself is checked too: ten digits with a
    // letter among them are no phone.
    if (digits.size() != phone_digits || trim(text).find_first_not_of("0123456789 -") != nowhere)
        return PhoneClass::None;
    return digits.starts_with("614") ? PhoneClass::Local : PhoneClass::Other;
}

std::optional<FreePrice> parse_free_price(std::string_view typed)
{
    std::string text = to_lower(trim(typed));
    std::erase(text, ' ');
    std::optional<char> letter;
    // An "x" stays in the text because it stands for times; "150x" then fails as a price instead
    // of getting a letter.
    if (!text.empty() && text.back() >= 'a' && text.back() <= 'z' && text.back() != 'x') {
        letter = text.back();
        text.pop_back();
    }
    std::optional<FreePrice> found;
    if (const std::size_t times = find_times_sign(text); times != nowhere)
        found = parse_product(text.substr(0, times), text.substr(times + 1));
    else if (const std::optional<Cents> price = parse_money(text))
        found = FreePrice{.price = *price};
    if (!found || found->price < 1)
        return std::nullopt;
    found->letter = letter;
    return found;
}

const Category* find_category_by_letter(std::span<const Category> categories, char letter)
{
    // Case counts here; parse_free_price delivers its letter in lower case.
    const auto found = std::ranges::find(categories, std::string(1, letter), &Category::letter);
    return found == categories.end() ? nullptr : &*found;
}

} // namespace tendora
