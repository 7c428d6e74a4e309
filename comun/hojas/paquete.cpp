#include "comun/hojas/paquete.h"

#include "comun/hojas/celda.h"

#include <zip.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <filesystem>

namespace tendora::hojas {
namespace {

constexpr std::size_t max_part_size = std::size_t{128} << 20;
/// Each may take twenty times its size once it is parsed.
constexpr std::ptrdiff_t max_tags = 6'000'000;

struct CloseEntry {
    void operator()(zip_file_t* entry) const { zip_fclose(entry); }
};

/// Where a part keeps its relationships: "xl/_rels/workbook.xml.rels" for "xl/workbook.xml".
std::string relationships_part(const std::filesystem::path& part)
{
    return (part.parent_path() / "_rels" / (part.filename().string() + ".rels")).string();
}

std::string resolve(const std::filesystem::path& from, std::string_view target)
{
    const auto path =
        target.starts_with('/') ? std::filesystem::path(target.substr(1)) : from.parent_path() / target;
    return path.lexically_normal().string();
}

} // namespace

void Package::Close::operator()(zip* archive) const
{
    zip_discard(archive);
}

Result<Package> Package::open(std::string_view file)
{
    zip_source_t* source = zip_source_buffer_create(file.data(), file.size(), 0, nullptr);
    if (source == nullptr)
        return damaged();
    zip_t* archive = zip_open_from_source(source, ZIP_RDONLY, nullptr);
    if (archive == nullptr) {
        zip_source_free(source);
        return damaged();
    }
    return Package(archive);
}

Result<std::string> Package::read(const std::string& part)
{
    const zip_int64_t index = zip_name_locate(m_archive.get(), part.c_str(), ZIP_FL_NOCASE);
    if (index < 0)
        return damaged();
    const std::unique_ptr<zip_file_t, CloseEntry> entry(
        zip_fopen_index(m_archive.get(), static_cast<zip_uint64_t>(index), 0));
    if (!entry)
        return damaged();

    std::string content;
    std::array<char, 65536> buffer;
    for (;;) {
        const zip_int64_t count = zip_fread(entry.get(), buffer.data(), buffer.size());
        if (count < 0)
            return damaged();
        if (count == 0)
            return content;
        content.append(buffer.data(), static_cast<std::size_t>(count));
        if (content.size() > max_part_size)
            return too_large();
    }
}

Result<pugi::xml_document> Package::read_xml(const std::string& part)
{
    const std::string text = TRY(read(part));
    if (std::ranges::count(text, '<') > max_tags)
        return too_large();
    pugi::xml_document document;
    if (!document.load_buffer(text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata))
        return damaged();
    return document;
}

Result<std::vector<Relationship>> Package::relationships(const std::string& part)
{
    const pugi::xml_document document = TRY(read_xml(relationships_part(part)));
    std::vector<Relationship> relationships;
    for (const pugi::xml_node node : child(document, "Relationships")) {
        if (local_name(node.name()) != "Relationship" || attribute(node, "TargetMode") == "External")
            continue;
        const std::string_view type = attribute(node, "Type");
        relationships.push_back({std::string(attribute(node, "Id")), std::string(type.substr(type.rfind('/') + 1)),
                                 resolve(part, attribute(node, "Target"))});
    }
    return relationships;
}

const Relationship* find_relationship(const std::vector<Relationship>& relationships, std::string_view kind)
{
    const auto found = std::ranges::find(relationships, kind, &Relationship::kind);
    return found != relationships.end() ? &*found : nullptr;
}

std::string_view local_name(std::string_view name)
{
    return name.substr(name.find(':') + 1);
}

pugi::xml_node child(pugi::xml_node parent, std::string_view name)
{
    return parent.find_child([name](pugi::xml_node node) { return local_name(node.name()) == name; });
}

std::string_view attribute(pugi::xml_node node, std::string_view name)
{
    return node.find_attribute([name](pugi::xml_attribute found) { return local_name(found.name()) == name; })
        .value();
}

pugi::xml_node next_node(pugi::xml_node node, pugi::xml_node root, bool enter_children)
{
    if (enter_children && node.first_child())
        return node.first_child();
    while (node != root && !node.next_sibling())
        node = node.parent();
    return node == root ? pugi::xml_node() : node.next_sibling();
}

std::optional<double> parse_number(std::string_view text)
{
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return number;
}

std::optional<std::uint32_t> parse_index(std::string_view text)
{
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size())
        return std::nullopt;
    return number;
}

} // namespace tendora::hojas
