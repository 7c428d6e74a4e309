#include "pruebas/ventana/driver.h"
#include "widgets/tabla.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(SortRows, ComparesAsPeopleRead)
{
    using Names = std::vector<std::string>;
    Names names{"Zapato", "Ñandú", "Álvaro", " alberto", "Beto", "Administradora", "Administrador"};
    const auto key_of = [](const std::string& name, int) -> SortKey { return sort_text_key(name); };
    sort_rows(names, {}, key_of);
    EXPECT_EQ(names.front(), "Zapato");
    sort_rows(names, {.column = 0}, key_of);
    EXPECT_EQ(names, (Names{"Administrador", "Administradora", " alberto", "Álvaro", "Beto", "Zapato", "Ñandú"}));
}

TEST(SortRows, PutsNumbersBeforeTextsAndKeepsEqualRowsInOrder)
{
    struct Row {
        SortKey key;
        char loaded;
    };
    const auto order = [](bool descending) {
        std::vector<Row> rows{{"activo", 'a'}, {10, 'b'}, {9, 'c'}, {10, 'd'}, {"activo", 'e'}};
        sort_rows(rows, {.column = 0, .descending = descending}, [](const Row& row, int) { return row.key; });
        std::string loaded;
        for (const Row& row : rows)
            loaded += row.loaded;
        return loaded;
    };
    EXPECT_EQ(order(false), "cbdae");
    EXPECT_EQ(order(true), "aebdc");
}

TEST(ListHeader, IsNoHigherWhenTheSummaryJustFits)
{
    TestDriver driver([](Ui& ui) {
        list_header(ui, "Tickets", "24 tickets · $18,420.50");
        label(ui, "Debajo");
    });
    const Rect below = driver.find("Debajo")->rect;
    driver.context().set_screen({driver.find("24 tickets · $18,420.50")->rect.max.x + 4, 600});
    driver.picture();
    EXPECT_EQ(driver.find("Debajo")->rect, below);
}

TEST(SortableTable, TurnsTheOrderAroundWithEachClick)
{
    SortState state;
    static constexpr std::string_view headings[] = {"Nombre", "", "Precio"};
    TestDriver driver([&](Ui& ui) { ui.table(3, [&](Ui& table) { sortable_table(table, state, headings); }); });
    driver.click("Precio");
    EXPECT_EQ(state, (SortState{2, false}));
    driver.click("Precio");
    EXPECT_EQ(state, (SortState{2, true}));
    const Rect heading = driver.find("Precio")->rect;
    driver.click(Vec{heading.max.x - 4, heading.center().y}); // the arrow
    EXPECT_EQ(state, (SortState{2, false}));
    driver.click("Nombre");
    EXPECT_EQ(state, (SortState{0, false}));
    EXPECT_TRUE(driver.selected("Nombre"));
}

} // namespace
} // namespace tendora
