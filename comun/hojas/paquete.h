/// Workbooks that are ZIP archives of XML parts: unpacking within limits, and XML whose name prefixes don't matter.
#pragma once

#include "comun/comprimido.h"
#include "comun/error.h"

#include <pugixml.hpp>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tendora::hojas {

/// A part of the archive by its relationship to another one: a sheet of a workbook, its styles.
struct Relationship {
    std::string id;
    std::string kind; ///< "worksheet", "styles", "sharedStrings" …
    std::string part; ///< name in the archive
};

class Package {
public:
    static Result<Package> open(std::string_view file); ///< `file` must outlive the package

    /// Fails when the part is missing, damaged or larger than any sheet of a shop.
    Result<std::string> read(const std::string& part);
    Result<pugi::xml_document> read_xml(const std::string& part);

    /// Those of a part, or with an empty name those of the whole package.
    Result<std::vector<Relationship>> relationships(const std::string& part);

private:
    explicit Package(ZipArchive archive) : m_archive(std::move(archive)) {}

    ZipArchive m_archive;
};

/// The first relationship of a kind.
const Relationship* find_relationship(const std::vector<Relationship>& relationships, std::string_view kind);

std::string_view local_name(std::string_view name); ///< "row" of "x:row"
pugi::xml_node child(pugi::xml_node parent, std::string_view name);
std::string_view attribute(pugi::xml_node node, std::string_view name);

/// The node after this one in the order of the document, inside `root`. Without recursion: damaged files nest
/// deeply.
pugi::xml_node next_node(pugi::xml_node node, pugi::xml_node root, bool enter_children = true);

bool is_true(std::string_view text); ///< XML has two ways to say it
std::optional<std::uint32_t> parse_index(std::string_view text);

} // namespace tendora::hojas
