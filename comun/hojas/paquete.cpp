/*
 * Unpacks the parts of a ZIP archive by name, parses them as XML and offers helpers for walking
 * the result without regard to name prefixes. Package::read finds and unpacks a part, read_xml
 * parses what read returns, and relationships uses read_xml to turn the links of a part into names
 * that read accepts again. Size is limited twice, once for the unpacked text and once for the
 * estimated tree, before the parser allocates anything. child and attribute accept null nodes, so
 * lookups can be chained and checked once at the end.
 */
#include "comun/hojas/paquete.h"

#include "comun/hojas/celda.h"
#include "comun/texto.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <utility>

namespace tendora::hojas {
namespace {

// LibreOffice writes up to 200 bytes for a cell, which take 400 more once they are parsed.
constexpr std::size_t max_part_size = std::size_t{512} << 20;
// At 64 bytes for a node, this leaves room for about 16 million nodes without attributes.
constexpr std::size_t max_parsed_size = std::size_t{1} << 30;

/// A node for each element and each text between two tags, and something less for each attribute.
std::size_t estimate_parsed_size(std::string_view xml)
{
    constexpr std::size_t node_size = 64;
    constexpr std::size_t attribute_size = 40;
    std::size_t size = 0;
    // Starts at 1 so that there is a character before each tag to look at; the tag at the very
    // start goes uncounted. "<a><b>x</b></a>" counts one node for <b> and one for the text before
    // </b>, 128 bytes in all.
    for (std::size_t tag = xml.find('<', 1); tag != xml.npos; tag = xml.find('<', tag + 1)) {
        const bool closes = tag + 1 < xml.size() && xml[tag + 1] == '/';
        const bool follows_text = xml[tag - 1] != '>';
        size += (!closes + follows_text) * node_size;
    }
    // Equals signs within texts and values count as well, so this share can only come out too
    // high.
    for (std::size_t sign = xml.find('='); sign != xml.npos; sign = xml.find('=', sign + 1))
        size += attribute_size;
    return size;
}

/// Where a part keeps its relationships: "xl/_rels/workbook.xml.rels" for "xl/workbook.xml".
std::string relationships_part(const std::filesystem::path& part)
{
    // An empty name gives "_rels/.rels", the relationships of the whole package.
    return (part.parent_path() / "_rels" / (part.filename().string() + ".rels")).string();
}

std::string resolve(const std::filesystem::path& from, std::string target)
{
    // Has to happen before the path is built, as a backslash separates no folders outside Windows.
    // From "xl/worksheets/a.xml", the target "..\media\b.xml" then leads to "xl/media/b.xml".
    std::ranges::replace(target, '\\', '/');
    const auto path =
        target.starts_with('/') ? std::filesystem::path(target.substr(1)) : from.parent_path() / target;
    return path.lexically_normal().string();
}

} // namespace

Result<Package> Package::open(std::string_view file)
{
    auto archive = ZipArchive::open(file);
    if (!archive)
        return damaged();
    return Package(std::move(*archive));
}

Result<std::string> Package::read(const std::string& part)
{
    // Case is ignored on both sides, and the first entry that matches wins.
    const std::string wanted = to_ascii_lower(part);
    for (std::size_t entry = 0; entry < m_archive.entry_count(); ++entry) {
        if (to_ascii_lower(m_archive.name(entry)) != wanted)
            continue;
        auto content = m_archive.unpack(entry, max_part_size);
        if (!content)
            return content.error() == ZipArchive::Failure::TooLarge ? too_large() : damaged();
        return std::move(*content);
    }
    return damaged();
}

Result<pugi::xml_document> Package::read_xml(const std::string& part)
{
    std::string text = TRY(read(part));
    if (estimate_parsed_size(text) > max_parsed_size)
        return too_large();
    // The document takes the text over, so that a large sheet is not held twice while it is parsed.
    const std::size_t size = text.size();
    // The memory must come from pugixml's own allocator, because the document releases it with the
    // matching function, even when parsing fails.
    char* kept = static_cast<char*>(pugi::get_memory_allocation_function()(size + 1));
    if (kept == nullptr)
        return too_large();
    // The text moves into a temporary that is freed at the end of this statement, before parsing
    // begins. That leaves `text` empty, hence the size taken beforehand.
    std::exchange(text, {}).copy(kept, size);
    pugi::xml_document document;
    // Text made up of blanks alone is kept, which the default options would drop.
    if (!document.load_buffer_inplace_own(kept, size, pugi::parse_default | pugi::parse_ws_pcdata))
        return damaged();
    return document;
}

Result<std::vector<Relationship>> Package::relationships(const std::string& part)
{
    const pugi::xml_document document = TRY(read_xml(relationships_part(part)));
    std::vector<Relationship> relationships;
    for (const pugi::xml_node node : child(document, "Relationships")) {
        // External targets lie outside the archive, so there is no part to read for them.
        if (local_name(node.name()) != "Relationship" || attribute(node, "TargetMode") == "External")
            continue;
        const std::string_view type = attribute(node, "Type");
        // The kind is what follows the last slash. Without a slash, rfind gives npos, npos + 1 is
        // 0, and the whole type is kept.
        relationships.push_back({std::string(attribute(node, "Id")), std::string(type.substr(type.rfind('/') + 1)),
                                 resolve(part, std::string(attribute(node, "Target")))});
    }
    return relationships;
}

const Relationship* find_relationship(const std::vector<Relationship>& relationships, std::string_view kind)
{
    const auto found = std::ranges::find(relationships, kind, &Relationship::kind);
    // Points into the caller's vector and is valid only while that stays unchanged.
    return found != relationships.end() ? &*found : nullptr;
}

std::string_view local_name(std::string_view name)
{
    // Without a colon, npos + 1 wraps to 0 and the whole name is returned.
    return name.substr(name.find(':') + 1);
}

pugi::xml_node child(pugi::xml_node parent, std::string_view name)
{
    return parent.find_child([name](pugi::xml_node node) { return local_name(node.name()) == name; });
}

std::string_view attribute(pugi::xml_node node, std::string_view name)
{
    // A missing attribute gives an empty text, just like one that is there but empty.
    return node.find_attribute([name](pugi::xml_attribute found) { return local_name(found.name()) == name; })
        .value();
}

pugi::xml_node next_node(pugi::xml_node node, pugi::xml_node root, bool enter_children)
{
    if (enter_children && node.first_child())
        return node.first_child();
    // Climbs until some ancestor has a sibling. In <r><a><b/></a><c/></r> the node after b is c,
    // by way of a; after c the climb reaches r and the walk ends. `node` must lie inside `root`,
    // or the climb never meets it.
    while (node != root && !node.next_sibling())
        node = node.parent();
    return node == root ? pugi::xml_node() : node.next_sibling();
}

bool is_true(std::string_view text)
{
    return text == "true" || text == "1";
}

std::optional<std::uint32_t> parse_index(std::string_view text)
{
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be digits: "12a", an empty text, a sign and anything above 4294967295
    // give nothing.
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return number;
}

} // namespace tendora::hojas
