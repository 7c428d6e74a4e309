/*
 * Checks that the choice of a narrow table follows the bulk of the names and, once made, holds
 * when a search shortens the list.
 */
#include "pruebas/ventana/driver.h"
#include "widgets/lista.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

struct Person {
    std::string name;
};

TEST(NarrowList, OneLongNameCostsNoColumnAndASearchBringsNoneBack)
{
    const Person rosa{"Rosa Marín"};
    const Person carmen{"Carmen De Los Ángeles De La Garza"};
    // One long name among thirty must not make it narrow.
    std::vector<Person> found(30, rosa);
    found.back() = carmen;
    bool narrow = false;
    TestDriver driver([&](Ui& ui) { narrow = is_narrow_list(ui, found, &Person::name, 540); }, {700, 600});
    driver.picture();
    EXPECT_FALSE(narrow);

    found.assign(31, carmen);
    driver.picture();
    EXPECT_TRUE(narrow);
    // A single short name would fit, yet it stays narrow.
    found = {rosa};
    driver.picture();
    EXPECT_TRUE(narrow);
}

} // namespace
} // namespace tendora
