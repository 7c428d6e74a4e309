/// What Excel's two packaged formats have in common: the same parts, written as XML (xlsx) or as records (xlsb).
#pragma once

#include "comun/hojas/formatos.h"
#include "comun/hojas/libro.h"
#include "comun/hojas/paquete.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace tendora::hojas {

// Holds the steps that both formats share; a derived class supplies the four read functions for
// its own encoding. Call open before the rest. It stands apart from the constructor because it
// calls a virtual function of the derived class, which is not yet in place during construction of
// the base.
class ExcelPackage : public Workbook {
public:
    explicit ExcelPackage(Package package) : m_package(std::move(package)) {}

    /// Reads the list of sheets.
    Result<void> open()
    {
        const auto package_parts = TRY(m_package.relationships(""));
        const Relationship* workbook = find_relationship(package_parts, "officeDocument");
        if (workbook == nullptr)
            return damaged();
        // Must be filled before read_workbook runs, because note_sheet looks up its ids here.
        m_parts = TRY(m_package.relationships(workbook->part));
        return read_workbook(workbook->part);
    }

    std::size_t sheet_count() const final { return m_sheet_parts.size(); }

    Result<Rows> read_sheet(std::size_t index) final
    {
        // Styles and shared texts are read with the first sheet, so listing sheets does not pay
        // for them. Either part may be absent. The flag is set last, so a failed read is tried
        // again on the next call.
        if (!m_has_read_common_parts) {
            if (const Relationship* styles = find_relationship(m_parts, "styles"))
                TRY(read_styles(styles->part));
            if (const Relationship* strings = find_relationship(m_parts, "sharedStrings"))
                TRY(read_shared_strings(strings->part));
            m_has_read_common_parts = true;
        }
        return read_cells(m_sheet_parts.at(index));
    }

protected:
    virtual Result<void> read_workbook(const std::string& part) = 0;
    virtual Result<void> read_styles(const std::string& part) = 0;
    virtual Result<void> read_shared_strings(const std::string& part) = 0;
    virtual Result<Rows> read_cells(const std::string& part) = 0;

    /// For each sheet of the workbook, in its order. Charts hold no cells.
    void note_sheet(std::string_view relationship)
    {
        const auto part = std::ranges::find(m_parts, relationship, &Relationship::id);
        // Skipped entries take no index: with a worksheet, a chart and a worksheet, index 1 is the
        // third entry.
        if (part != m_parts.end() && part->kind == "worksheet")
            m_sheet_parts.push_back(part->part);
    }

    Package m_package;
    NumberFormats m_formats;
    SharedStrings m_shared_strings;

private:
    std::vector<Relationship> m_parts;
    std::vector<std::string> m_sheet_parts;
    bool m_has_read_common_parts = false;
};

// Format must derive from Workbook and be constructible from a Package. If opening fails, the
// error is returned and the workbook is destroyed.
template <class Format>
Result<std::unique_ptr<Workbook>> open_package(std::string_view file)
{
    Package package = TRY(Package::open(file));
    auto workbook = std::make_unique<Format>(std::move(package));
    TRY(workbook->open());
    return workbook;
}

} // namespace tendora::hojas
