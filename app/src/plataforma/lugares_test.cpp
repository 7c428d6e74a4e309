/*
 * Runs the search for cloud folders and the naming of backup places on a pretended machine, so
 * that the real environment and drives have no say. The search needs real folders and gets them in
 * a test folder; the naming gets paths that need not exist.
 */
#include "comun/archivos.h"
#include "plataforma/lugares.h"
#include "plataforma/maquina.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

class Places : public testing::Test {
protected:
    // The pretended machine is shared by the whole process and would outlive the test, so it is
    // taken away here, even after a failed assertion.
    ~Places() override { set_machine_for_tests({}); }
};

TEST_F(Places, EveryCloudFolderIsProposedOnce)
{
    const TestFolder disk;
    for (const char* name : {"casa/OneDrive", "casa/Dropbox", "usb/My Drive", "usb/Mi unidad"})
        ASSERT_TRUE(create_folders(disk / name));
    // Of the variables, one is blank, one names no folder, and the third names the same OneDrive
    // as the home folder does; its trailing slash must not make it a second one.
    set_machine_for_tests(PretendedMachine{.environment = {{"HOME", disk / "casa"},
                                                           {"OneDriveConsumer", "  "},
                                                           {"OneDriveCommercial", disk / "no está"},
                                                           {"OneDrive", disk / "casa/OneDrive/"}},
                                           .drives = {disk / "usb"}});
    EXPECT_EQ(find_cloud_backup_folders(), (std::vector<CloudFolderCandidate>{
                                               {"OneDrive", disk / "casa/OneDrive/Tendora - respaldos"},
                                               {"Dropbox", disk / "casa/Dropbox/Tendora - respaldos"},
                                               {"Google Drive", disk / "usb/Mi unidad/Tendora - respaldos"},
                                               {"Google Drive", disk / "usb/My Drive/Tendora - respaldos"},
                                           }));
    // USERPROFILE goes before HOME, and "otra" was never created, so the folders under "casa" are
    // not found.
    set_machine_for_tests(PretendedMachine{{{"HOME", disk / "casa"}, {"USERPROFILE", disk / "otra"}}});
    EXPECT_TRUE(find_cloud_backup_folders().empty());
}

TEST_F(Places, AreNamed)
{
    set_machine_for_tests(PretendedMachine{.drives = {"/media/caja/KINGSTON"}});
    for (const auto& [folder, place] : std::map<std::string, std::string>{
             {"/home/caja/ONEDRIVE/Tendora - respaldos", "OneDrive"},
             {"/media/caja/KINGSTON/Mi unidad/x", "Google Drive"},
             {"/media/caja/KINGSTON/respaldos", "Unidad KINGSTON"},
             {"/media/caja/KINGSTON", "Unidad KINGSTON"},
             {"/media/caja/KINGSTON2", "Esta computadora"},
             {"", "Esta computadora"},
             {R"(\\SERVIDOR\respaldos)", "Otra computadora"},
             {R"(e:\Respaldos)", "Unidad E:"},
         })
        EXPECT_EQ(describe_backup_place(folder), place) << folder;
}

} // namespace
} // namespace tendora
