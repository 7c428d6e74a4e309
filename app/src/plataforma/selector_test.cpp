/*
 * Installs small shell scripts under the choosers' names in a test folder and checks what
 * FileDialog makes of their output and exit. The fixture points PATH at that folder alone, so the
 * real desktop's choosers are not found. answer() polls in a loop until the task has finished.
 */
#include "comun/archivos.h"
#include "plataforma/maquina.h"
#include "plataforma/selector.h"
#include "pruebas/mundo/carpeta.h"

#include <gtest/gtest.h>

#include <csignal>

namespace tendora {
namespace {

namespace fs = std::filesystem;

class Selector : public testing::Test {
protected:
    Selector() { set_machine_for_tests(PretendedMachine{{{"PATH", folder.path()}}, {}}); }
    ~Selector() override { set_machine_for_tests({}); }

    void install(std::string_view name, const std::string& script)
    {
        ASSERT_TRUE(write_file(folder / name, "#!/bin/sh\n" + script + "\n"));
        fs::permissions(folder / name, fs::perms::owner_all);
    }

    std::string answer()
    {
        FileDialog dialog(question, {});
        std::optional<ChosenFile> chosen;
        while (!(chosen = dialog.poll()))
            std::this_thread::yield();
        return *chosen ? (*chosen)->value_or("cancelled").string() : display_app_error(chosen->error());
    }

    TestFolder folder;
    FileQuestion question{FileQuestion::Save, "Guardar", "/a b", "$(x); ñ.xlsx", "Excel", {"xlsx"}};
};

// Each script is preferred to the one installed before it, so none has to be removed. The third
// argument of kdialog is the starting path, whose "$(x)" comes back untouched.
TEST_F(Selector, TheChoosersEndIsTheAnswer)
{
    EXPECT_EQ(answer(), "Esta computadora no tiene con qué elegir archivos. Instala yad, zenity o kdialog.");
    install("zenity", "exit 252");
    EXPECT_EQ(answer(), "cancelled");
    install("yad", "echo /half; kill -9 $$");
    EXPECT_EQ(answer(), "No se pudo abrir la ventana para elegir el archivo. Intenta de nuevo.");
    install("kdialog", R"(printf '%s\n' "$3")");
    EXPECT_EQ(answer(), "/a b/$(x); ñ.xlsx");
}

TEST_F(Selector, SpeaksSpanishWhateverTheDesktopSpeaks)
{
    install("yad", R"(echo "/$LC_ALL/$LANGUAGE")");
    ::unsetenv("LC_ALL");
    // "C" is not UTF-8 and the other is not installed, so has_unicode_locale() is false for both.
    for (const char* language : {"C", "xx_XX.UTF-8"}) {
        ::setenv("LANG", language, 1);
        EXPECT_EQ(answer(), "/C.UTF-8/es:pt_BR") << language;
    }
}

TEST_F(Selector, ADroppedDialogCloses)
{
    install("yad", R"(echo $$ >"$0.pid"; exec sleep 100)");
    std::optional<FileDialog> dialog(std::in_place, question, nullptr);
    std::string pid;
    // The line break shows that the whole number has been written.
    while (!(pid = read_file(folder / "yad.pid").value_or("")).ends_with('\n'))
        std::this_thread::yield();
    EXPECT_FALSE(dialog->poll());
    dialog.reset();
    // Signal 0 just asks whether the process exists; it fails because the destructor has already
    // collected it.
    EXPECT_NE(::kill(std::stoi(pid), 0), 0);
}

} // namespace
} // namespace tendora
