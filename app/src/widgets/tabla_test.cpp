/*
 * Checks how rows are sorted and how lists behave when they are clicked, scrolled, resized and
 * searched. The sorting tests call sort_rows directly; the others hand a TestDriver a function
 * that draws, steer it with clicks, keys, the wheel or another screen size, and look up where
 * things were drawn. What a list must remember, such as the chosen row, lives outside that
 * function, because it runs anew for each picture. After changing such a value or the screen, a
 * test asks for a new picture before it looks.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/dialogo.h"
#include "widgets/kit.h"
#include "widgets/lista.h"
#include "widgets/tabla.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

TEST(SortRows, ComparesAsPeopleRead)
{
    using Names = std::vector<std::string>;
    Names names{"Zapato", "Ñandú", "Álvaro", " alberto", "Beto", "Administradora", "Administrador"};
    const auto key_of = [](const std::string& name, int) -> SortKey { return sort_text_key(name); };
    // Without a column sort_rows returns at once, so the names stay as they were loaded.
    sort_rows(names, {}, key_of);
    EXPECT_EQ(names.front(), "Zapato");
    sort_rows(names, {.column = 0}, key_of);
    // Capitals, accents and the blank before "alberto" do not count; a name that begins another
    // one comes first, and Ñ is expected after Z.
    EXPECT_EQ(names, (Names{"Administrador", "Administradora", " alberto", "Álvaro", "Beto", "Zapato", "Ñandú"}));
}

TEST(SortRows, PutsNumbersBeforeTextsAndKeepsEqualRowsInOrder)
{
    struct Row {
        SortKey key;
        char loaded;
    };
    const auto order = [](bool descending) {
        // `loaded` records the order before sorting. 9 must come before 10, which a comparison as
        // texts would turn around.
        std::vector<Row> rows{{"activo", 'a'}, {10, 'b'}, {9, 'c'}, {10, 'd'}, {"activo", 'e'}};
        sort_rows(rows, {.column = 0, .descending = descending}, [](const Row& row, int) { return row.key; });
        std::string loaded;
        for (const Row& row : rows)
            loaded += row.loaded;
        return loaded;
    };
    EXPECT_EQ(order(false), "cbdae");
    // Rows with equal keys keep a before e and b before d. Simply reversing the ascending result
    // would give "eadbc".
    EXPECT_EQ(order(true), "aebdc");
}

TEST(ListHeader, IsNoHigherWhenTheSummaryJustFits)
{
    TestDriver driver([](Ui& ui) {
        list_header(ui, "Tickets", "24 tickets · $18,420.50");
        label(ui, "Debajo");
    });
    const Rect below = driver.find("Debajo")->rect;
    // Leaves 4 beside the summary, so it just fits. If the header broke into a second line here,
    // the label below would move down.
    driver.context().set_screen({driver.find("24 tickets · $18,420.50")->rect.max.x + 4, 600});
    driver.picture();
    EXPECT_EQ(driver.find("Debajo")->rect, below);
}

TEST(SortableTable, TurnsTheOrderAroundWithEachClick)
{
    SortState state;
    // The column without a title cannot be sorted but still counts, so "Precio" is column 2.
    static constexpr TableColumn columns[]{{"Nombre"}, {""}, {"Precio"}};
    TestDriver driver(
        [&](Ui& ui) { data_table(ui, {.columns = columns, .sort = &state}, [](Ui&, std::size_t) {}); });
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

struct LongList {
    static constexpr TableColumn columns[]{{"Ticket"}, {"Cliente"}, {"Total", TableColumn::amount}};
    static constexpr std::string_view name = "Sofía Guadalupe Muñoz de la Garza y Treviño Villarreal de los Santos";

    void draw(Ui& ui, float max_height)
    {
        data_table(ui, {.columns = columns, .rows = 500, .max_height = max_height}, [&](Ui& row, std::size_t i) {
            const std::string number = std::to_string(i);
            if (selectable_row(row, number, chosen == i).clicked)
                chosen = i;
            label(row, number);
            // The link lies inside a row that answers clicks too. Counting here lets a test tell
            // that a click on it followed the link and did not choose the row.
            followed += link(row, name).clicked;
            label(row, "$1,234.50");
        });
    }

    std::optional<std::size_t> chosen;
    int followed = 0;
};

TEST(DataTable, ASecondClickNeverReachesTheRowThatMovesUp)
{
    static constexpr TableColumn columns[]{{""}, {""}};
    std::vector<int> folders{1, 2, 3};
    TestDriver driver([&](Ui& ui) {
        // The removal waits until the table is drawn. Erasing inside the row function would
        // shorten `folders` while the table still counts on its old number of rows.
        std::optional<std::size_t> removed;
        data_table(ui, {.columns = columns, .rows = folders.size()}, [&](Ui& row, std::size_t i) {
            // The key is the folder's number, not its index, so a row keeps its identity when it
            // moves up.
            row.begin_row(static_cast<std::uint64_t>(folders[i]));
            label(row, "Carpeta");
            if (small_button(row, "Quitar").clicked)
                removed = i;
        });
        if (removed)
            folders.erase(folders.begin() + static_cast<std::ptrdiff_t>(*removed));
    });
    driver.click("Quitar");
    // After the first click folder 2 lies under the pointer. The press after .45 must do nothing,
    // so the front is still 2 at the second round; the one .5 later removes it and leaves 3.
    for (const double after : {.45, .5}) { // a slow hand; who clicks on has seen it
        EXPECT_EQ(folders.front(), 2);
        driver.wait(after);
        driver.push({.kind = InputEvent::Kind::button, .down = true});
        driver.push({.kind = InputEvent::Kind::button, .down = false});
        driver.picture();
    }
    EXPECT_EQ(folders, std::vector<int>{3});
}

TEST(DataTable, KeepsItsHeadInSightWhoeverScrolls)
{
    // With 300 the table scrolls by itself; with 0 it is as high as its rows and the page around
    // it scrolls.
    for (const float max_height : {300.f, 0.f}) {
        LongList list;
        TestDriver driver([&](Ui& ui) { ui.scroll(300, [&](Ui& page) { list.draw(page, max_height); }); },
                          {400, 300});
        const Rect head = driver.find("Total")->rect;
        driver.wheel({100, 100}, -100.5f);
        EXPECT_EQ(driver.find("Total")->rect.min.y, head.min.y);
        EXPECT_FALSE(driver.shows("0"));
        // Each row drawn reports at least its option, so fewer than 60 items prove that most of
        // the 500 rows were left out.
        EXPECT_LT(driver.context().drawn().size(), 60);
        driver.click(head.center());
        EXPECT_EQ(list.chosen, std::nullopt) << "a row under the head cannot be clicked";
        // Far more than the list is long, so that it stops at its last row, 499.
        driver.wheel({100, 100}, -1e5);
        driver.click("499");
        EXPECT_EQ(list.chosen, 499);
        EXPECT_EQ(driver.picture(), 1);
    }
}

TEST(DataTable, AHeadPushedOutByItsTablesEndComesBackWithTheKeyboard)
{
    static constexpr TableColumn columns[]{{"Nombre"}};
    SortState state;
    TestDriver driver(
        [&](Ui& ui) {
            ui.scroll(300, [&](Ui& page) {
                data_table(page, {.columns = columns, .rows = 40, .sort = &state, .max_height = 250},
                           [](Ui& row, std::size_t i) { label(row, std::to_string(i)); });
                // Gives the page enough length to push the whole table, 250 high, out of sight.
                page.space(600);
            });
        },
        {400, 300});
    const Rect head = driver.find("Nombre")->rect;
    // At y = 290 the pointer is below the table, so the wheel moves the page and not the rows.
    driver.wheel({100, 290}, -1e5f);
    driver.context().reveal(driver.find("Nombre")->id);
    driver.picture();
    EXPECT_EQ(driver.find("Nombre")->seen.size(), head.size());
}

TEST(DataTable, FillsItsWidthAndCutsOnlyTexts)
{
    LongList list;
    TestDriver driver([&](Ui& ui) { list.draw(ui, 300); }, {1200, 300});
    const Vec amount = driver.find("$1,234.50")->rect.size();
    for (const float width : {1200.f, 320.f}) {
        driver.context().set_screen({width, 300});
        driver.picture();
        const Rect total = driver.find("$1,234.50")->rect;
        EXPECT_NEAR(total.max.x, width - 22, 2);
        // The amount keeps its size in both windows; the name is what gives way, and must end
        // before the amount begins.
        EXPECT_EQ(total.size(), amount);
        EXPECT_LT(driver.find(LongList::name)->rect.max.x, total.min.x);
    }
    driver.click(LongList::name);
    EXPECT_EQ(list.followed, 1);
    EXPECT_EQ(list.chosen, std::nullopt);
}

TEST(DataTable, OnlyALongNameMakesItsRowHigher)
{
    static constexpr TableColumn columns[]{{"Nombre", TableColumn::stretch}, {"Total", TableColumn::amount}};
    const std::string_view names[]{"Rosa", LongList::name, "Irma", "Olga"};
    // 60 rows are more than a short table has, so `uneven` decides between the loop over all rows
    // and the drawing of those in sight. Both must give the same heights.
    for (const bool uneven : {true, false}) {
        TestDriver driver(
            [&](Ui& ui) {
                data_table(ui, {.columns = columns, .rows = 60, .uneven = uneven}, [&](Ui& row, std::size_t i) {
                    name_cell(row, names[std::min<std::size_t>(i, 3)]);
                    label(row, "$1,234.50");
                });
            },
            {480, 600});
        const auto top = [&](std::string_view name) { return driver.find(name)->rect.min.y; };
        const float line = driver.find("Rosa")->rect.height();
        EXPECT_EQ(driver.find(LongList::name)->rect.height(), 2 * line);
        EXPECT_GE(top("Irma"), driver.find(LongList::name)->rect.max.y);
        EXPECT_LT(top("Olga") - top("Irma"), 2 * line);
        EXPECT_EQ(driver.picture(), 1);
    }
}

TEST(DataTable, ARowStaysInItsPlaceWhenItsDetailMakesTheListNarrower)
{
    static constexpr TableColumn columns[]{{"Cliente", TableColumn::stretch}};
    // 30 rows are all drawn, of 300 only those in sight; the last case chooses the row with the
    // keyboard.
    for (const auto& [rows, by_key] :
         std::initializer_list<std::pair<std::size_t, bool>>{{30, false}, {300, false}, {300, true}}) {
        std::optional<std::size_t> chosen;
        const auto draw_list = [&](Ui& list) {
            const DataTable table{.columns = columns, .rows = rows, .max_height = 500};
            data_table(list, table, [&](Ui& row, std::size_t i) {
                if (selectable_row(row, std::to_string(i), chosen == i).clicked)
                    chosen = i;
                name_cell(row, LongList::name);
            });
        };
        TestDriver driver(
            [&](Ui& ui) {
                list_and_detail(ui, {.width = 630, .least_width = 600, .open = chosen.has_value()}, draw_list,
                                [](Ui&) {});
            },
            {1000, 500});
        // Thirteen presses for the rows 0 to 12, each row being one stop. Without `by_key` the
        // loop does not run.
        for (int row = 0; by_key && row <= 12; ++row)
            driver.press(Key::tab);
        const Rect before = driver.find("12")->rect;
        if (by_key)
            driver.press(Key::enter);
        else
            driver.click("12");
        EXPECT_GT(driver.find("12")->rect.height(), before.height());
        // The rows above hold the same long name and grow as well, yet the chosen one must keep
        // its top where it was.
        EXPECT_EQ(driver.find("12")->rect.min.y, before.min.y);
    }
}

TEST(DataTable, AnotherSearchBeginsAtTheTopAndTheSameOneStaysInItsPlace)
{
    static constexpr TableColumn columns[]{{"Cliente", TableColumn::stretch}};
    std::string search;
    std::size_t rows = 200;
    bool on_screen = true;
    TestDriver driver(
        [&](Ui& ui) {
            const DataTable table{.columns = columns, .rows = rows, .max_height = 300, .of = search};
            if (on_screen)
                data_table(ui, table, [](Ui& row, std::size_t i) {
                    // Every third row is higher than the others, so the place of row 85 does not
                    // follow from a single row height. Row 0 has the long name, which is why the
                    // test looks for "1".
                    name_cell(row, i % 3 == 0 ? std::string(LongList::name) : std::to_string(i));
                });
        },
        {400, 300});
    const auto scroll_down = [&] { driver.wheel({100, 100}, -50); };
    scroll_down();
    const Rect place = driver.find("85")->rect;
    // One picture without the table: its scroll position must outlast its absence.
    on_screen = false;
    driver.picture();
    on_screen = true;
    ++rows; // from a phone
    driver.picture();
    EXPECT_EQ(driver.find("85")->rect, place);
    // Going back to the empty search counts as another search too, and must begin at the top.
    for (const std::string_view another : {"a", ""}) {
        search = another;
        driver.picture();
        EXPECT_TRUE(driver.shows("1")) << another;
        scroll_down();
        EXPECT_FALSE(driver.shows("1"));
    }
}

TEST(DataTable, AQuestionMovesToAnyRowWithBothItsAnswers)
{
    static constexpr TableColumn columns[]{{"", TableColumn::stretch}, {"", TableColumn::amount}};
    for (const RowButtons size : {RowButtons::small, RowButtons::whole}) {
        std::optional<int> asked;
        TestDriver driver(
            [&](Ui& ui) {
                data_table(ui, {.columns = columns, .rows = 4}, [&](Ui& row, std::size_t i) {
                    label(row, "Rosa");
                    delete_in_row(row, asked, static_cast<int>(i), size);
                });
            },
            {600, 300});
        // `nth` counts from 0 and passes over the row that asks. After row 2 asks, 0 means row 0;
        // then rows 1, 2 and 3 are left and 0 means row 1. In all, the question goes to rows 2, 0,
        // 1, 3, 1, 3, 0.
        for (const int nth : {2, 0, 0, 2, 1, 2, 0}) { // of those that do not ask
            driver.click("Borrar", nth);
            const Drawn* no = driver.find("No");
            ASSERT_TRUE(no);
            // The answer must be wholly in sight, with nothing cut off at the edge of the table.
            ASSERT_EQ(no->seen, no->rect) << nth;
            EXPECT_EQ(driver.picture(), 1);
        }
        driver.click("No");
        EXPECT_EQ(asked, std::nullopt);
    }
}

} // namespace
} // namespace tendora
