/*
 * Builds sort keys by lowering the trimmed text and then replacing accented vowels one character
 * at a time, so that "árbol" and "arbol" get the same key.
 */
#include "comun/orden.h"

#include "comun/texto.h"

namespace tendora {
namespace {

// Knows only lower-case vowels, so the text has to be lowered first; ñ passes through unchanged.
char32_t without_accent(char32_t character)
{
    switch (character) {
    case U'á':
    case U'à':
    case U'ä':
        return U'a';
    case U'é':
    case U'è':
    case U'ë':
        return U'e';
    case U'í':
    case U'ì':
    case U'ï':
        return U'i';
    case U'ó':
    case U'ò':
    case U'ö':
        return U'o';
    case U'ú':
    case U'ù':
    case U'ü':
        return U'u';
    default:
        return character;
    }
}

} // namespace

std::string sort_text_key(std::string_view text)
{
    const std::string lower = to_lower(trim(text));
    std::string key;
    key.reserve(lower.size());
    for (std::size_t position = 0; position < lower.size();)
        append_character(key, without_accent(next_character(lower, position)));
    return key;
}

} // namespace tendora
