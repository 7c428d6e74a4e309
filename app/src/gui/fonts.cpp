#include "gui/fonts.h"

#include "comun/archivos.h"
#include "comun/texto.h"
#include "gui/signs.h"
#include "plataforma/fuentes.h"

#include <imgui.h>
#include <imgui_freetype.h>
#include <imgui_internal.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace tendora {

namespace {

constexpr int largest_text = 30; // points; what is larger is an amount, or an icon by itself
constexpr int largest_icon = 40;
constexpr float icon_size = 1.12f; // of the text beside it
constexpr float icon_drop = .16f;

constexpr ImWchar no_width = 0x200B;
constexpr ImWchar last_character =
    0xFEFF; // in the face: the table of characters is then large enough for all aliases
// Every character is drawn at every size: these are the ones that Spanish needs, and the quotes and dashes that
// phones and office programs write.
constexpr ImWchar text_ranges[] = {0x20,   0x7E,   0xA0,   0xFF,   no_width,       no_width,       0x2013, 0x2014,
                                   0x2018, 0x201E, 0x2022, 0x2022, 0x2026,         0x2026,         0x2039, 0x203A,
                                   0x20AC, 0x20AC, 0x2212, 0x2212, last_character, last_character, 0};
constexpr char32_t first_foreign_letter = 0x100;
constexpr char32_t last_foreign_letter = 0x17F; // ō, ś: they lose their accent
constexpr ImWchar symbol_ranges[] = {0x3A3,  0x3A3,  0x2190, 0x2193, 0x2212, 0x2212,
                                     0x2260, 0x2265, 0x25A1, 0x25A1, 0};
constexpr ImWchar missing_sign = 0x25A1;                  // □
constexpr ImWchar invisible[] = {0x200D, 0xFE0E, 0xFE0F}; // they join signs, or choose their colours

std::string read_font(const std::string& path)
{
    return path.empty() ? "" : read_file(path).value_or("");
}

ImWchar narrow(char32_t c)
{
    return static_cast<ImWchar>(c);
}

/// Pairs of first and last character, ended by 0, as the toolkit wants them.
std::vector<ImWchar> icon_ranges()
{
    std::vector<ImWchar> icons;
    for (char32_t c : icon_characters())
        icons.push_back(narrow(c));
    for (const IconAlias& alias : icon_aliases())
        icons.push_back(narrow(alias.drawn_as));
    std::ranges::sort(icons);
    const auto twice = std::ranges::unique(icons);
    icons.erase(twice.begin(), twice.end());
    std::vector<ImWchar> ranges;
    for (ImWchar c : icons)
        ranges.insert(ranges.end(), {c, c});
    ranges.push_back(0);
    return ranges;
}

struct Glyph {
    ImWchar index = static_cast<ImWchar>(-1);
    float advance = 0;
};

Glyph find_glyph(const ImFont& font, ImWchar c)
{
    if (c >= font.IndexLookup.Size)
        return {};
    return {font.IndexLookup[c], font.IndexAdvanceX[c]};
}

/// Gives characters the glyphs of others. All are looked up before any is changed: some characters mean one icon in
/// the texts and another in the icon font.
void add_aliases(ImFont& font)
{
    std::vector<std::pair<ImWchar, Glyph>> changes;
    for (const IconAlias& alias : icon_aliases()) {
        const char32_t sign = stand_in(alias.in_text);
        changes.emplace_back(narrow(sign ? sign : alias.in_text), find_glyph(font, narrow(alias.drawn_as)));
    }
    for (ImWchar c : invisible)
        changes.emplace_back(c, find_glyph(font, no_width));
    for (char32_t c = first_foreign_letter; c <= last_foreign_letter; ++c)
        if (const char32_t letter = without_accents(c); letter != c)
            changes.emplace_back(narrow(c), find_glyph(font, narrow(letter)));
    for (const auto& [character, glyph] : changes) {
        if (glyph.index == static_cast<ImWchar>(-1) || character >= font.IndexLookup.Size)
            continue;
        font.IndexLookup[character] = glyph.index;
        font.IndexAdvanceX[character] = glyph.advance;
    }
}

} // namespace

Fonts::Fonts(float scale, std::span<const int> sizes) : m_atlas(std::make_unique<ImFontAtlas>()), m_scale(scale)
{
    const FontFiles files = find_font_files();
    std::string text[2] = {read_font(files.regular), read_font(files.semibold)};
    std::string mono = read_font(files.mono);
    std::string symbols = read_font(files.symbols);
    std::string icons = read_font(files.icons);
    const std::vector<ImWchar> icon_set = icon_ranges();
    m_has_icons = !icons.empty();

    m_atlas->FontBuilderIO = ImGuiFreeType::GetBuilderForFreeType();
    m_atlas->Flags |= ImFontAtlasFlags_NoMouseCursors | ImFontAtlasFlags_NoPowerOfTwoHeight;
    const auto add = [&](std::string& file, float pixels, const ImWchar* ranges, bool is_text,
                         float drop = 0) -> ImFont* {
        if (file.empty())
            return nullptr;
        ImFontConfig config;
        // "Bitmap" makes the size the size of the letters, as everywhere else, and not that of a line.
        config.FontBuilderFlags = ImGuiFreeTypeBuilderFlags_Bitmap;
        config.FontBuilderFlags |=
            is_text ? ImGuiFreeTypeBuilderFlags_LightHinting : ImGuiFreeTypeBuilderFlags_NoHinting;
        config.GlyphRanges = ranges;
        config.MergeMode = !is_text;
        config.GlyphOffset.y = drop;
        return m_atlas->AddFontFromMemoryTTF(file.data(), static_cast<int>(file.size()), pixels, &config);
    };
    for (int semibold = 0; semibold < 2; ++semibold)
        for (int size : sizes) {
            const float pixels = std::round(static_cast<float>(size) * scale);
            ImFont* font = add(text[semibold], pixels, text_ranges, true);
            if (!font)
                font = m_atlas->AddFontDefault();
            font->FallbackChar = missing_sign;
            m_faces[semibold][size] = font;
            if (size <= largest_text)
                add(symbols, pixels, symbol_ranges, false);
            if (size <= (semibold ? largest_text : largest_icon))
                add(icons, std::round(pixels * icon_size), icon_set.data(), false, std::round(pixels * icon_drop));
        }
    for (int size = smallest_mono; size <= largest_mono; ++size)
        m_mono[size] = add(mono, std::round(static_cast<float>(size) * scale), text_ranges, true);
    for (ImFontConfig& config : m_atlas->ConfigData)
        config.FontDataOwnedByAtlas =
            false; // said only now, or the toolkit would have copied the file for every size
    m_atlas->Build();
    m_atlas->ClearInputData();
    for (ImFont* font : m_atlas->Fonts) {
        font->FontSize = font->Ascent - font->Descent; // which the toolkit takes for the height of a line
        add_aliases(*font);
    }
    int larger = *std::ranges::max_element(sizes);
    for (int size = largest_size; size >= 0; --size) { // a size that was not asked for uses the next larger one
        if (m_faces[0][size])
            larger = size;
        m_baked[size] = larger;
        for (auto& faces : m_faces)
            faces[size] = faces[larger];
    }
}

Fonts::~Fonts() = default;

ImFont* Fonts::face(float points, bool semibold) const
{
    return m_faces[semibold][std::clamp(static_cast<int>(points + .5f), 0, largest_size)];
}

ImFont* Fonts::mono_face(float points) const
{
    ImFont* mono = m_mono[std::clamp(static_cast<int>(points + .5f), smallest_mono, largest_mono)];
    return mono ? mono : face(points, false);
}

float Fonts::line_height(float points, bool semibold) const
{
    const int baked = m_baked[std::clamp(static_cast<int>(points + .5f), 0, largest_size)];
    const float height = face(points, semibold)->FontSize;
    return points == static_cast<float>(baked) ? height : height * points / static_cast<float>(baked);
}

} // namespace tendora
