/*
 * Writes a desktop entry and its icon so that the program can be started from the applications
 * menu and the desktop. The work runs as one task: icon first, then the menu entry, then the
 * desktop entry, and last a note of the program's path. The first failure ends the sequence. Files
 * are compared before writing, so a repeated run with the same paths and icon rewrites nothing.
 */
#include "plataforma/acceso_directo.h"

#include "comun/archivos.h"
#include "comun/tarea.h"
#include "comun/texto.h"
#include "plataforma/carpeta_datos.h"

#include <fmt/format.h>

#include <cstdlib>
#include <system_error>

namespace tendora {

namespace {

constexpr std::string_view entry_name = "Tendora.desktop";

/// Every value of an entry is written like this.
std::string escape_value(std::string_view text)
{
    // A single pass over the input, so the backslashes added here are not escaped again.
    std::string escaped;
    for (const char character : text) {
        if (character == '\\')
            escaped += "\\\\";
        else if (character == '\n')
            escaped += "\\n";
        else
            escaped += character;
    }
    return escaped;
}

/// One word of a command line, whatever it contains.
std::string quote_argument(std::string_view text)
{
    // This is the inner of two layers: the result still has to go through escape_value. A dollar
    // sign becomes \$ here and \\$ in the file.
    std::string quoted = "\"";
    for (const char character : text) {
        if (std::string_view("\"`$\\").contains(character))
            quoted += '\\';
        quoted += character;
        if (character == '%')
            quoted += '%'; // a single one would stand for a file or an address
    }
    return quoted + '"';
}

/// An old disk is spared the writing when nothing has changed.
Result<void> keep_file(const std::filesystem::path& path, std::string_view content)
{
    // A file that cannot be read counts as changed and is written.
    if (const auto present = read_file(path); present && *present == content)
        return {};
    return write_file(path, content);
}

/// Desktops start only entries that are marked as programs.
Result<void> write_entry(const std::filesystem::path& folder, std::string_view entry)
{
    const std::filesystem::path path = folder / entry_name;
    TRY(keep_file(path, entry));
    std::error_code error;
    // Done even if the content was already right, since the mark may be missing from an unchanged
    // file. Adding leaves the other permissions as they are.
    std::filesystem::permissions(path, std::filesystem::perms::owner_exec, std::filesystem::perm_options::add,
                                 error);
    return error ? file_error(error.value()) : Result<void>{};
}

std::filesystem::path desktop_folder()
{
    // Unreadable settings are treated as empty ones, which leads to the default folder name.
    return find_desktop_folder(home_folder(), read_file(user_config_home() / "user-dirs.dirs").value_or(""));
}

Result<void> write_shortcut(const std::filesystem::path& program, const std::filesystem::path& data_dir,
                            std::string_view icon_png)
{
    // The entry is read by the desktop, whose working folder is another, so a relative path would
    // not find the icon.
    const std::filesystem::path icon = std::filesystem::absolute(data_dir) / "tendora.png";
    TRY(keep_file(icon, icon_png));
    const std::string entry = desktop_entry(program, icon);

    const std::filesystem::path applications = user_data_home() / "applications";
    TRY(create_folders(applications));
    TRY(write_entry(applications, entry));
    const std::filesystem::path desktop = desktop_folder();
    // The applications folder is created when missing, but a missing desktop is skipped without an
    // error. The error code keeps the check from throwing.
    if (std::error_code error; std::filesystem::is_directory(desktop, error))
        TRY(write_entry(desktop, entry));
    // Reached only when the steps before it succeeded.
    return keep_file(data_dir / "acceso_directo.txt", program.string());
}

} // namespace

// Only the command is quoted as an argument; the folder and the icon are plain values and are
// merely escaped. The program's own folder becomes its working folder.
std::string desktop_entry(const std::filesystem::path& program, const std::filesystem::path& icon)
{
    return fmt::format("[Desktop Entry]\n"
                       "Type=Application\n"
                       "Name=Tendora\n"
                       "Comment=Tendora\n"
                       "Exec={}\n"
                       "Path={}\n"
                       "Icon={}\n"
                       "Terminal=false\n"
                       "Categories=Office;\n"
                       "StartupWMClass=Tendora\n",
                       escape_value(quote_argument(program.string())), escape_value(program.parent_path().string()),
                       escape_value(icon.string()));
}

// Goes through the settings line by line and returns the first usable value. The line
// XDG_DESKTOP_DIR="$HOME/Escritorio" with the home /home/lupita gives /home/lupita/Escritorio.
// Comments and other keys do not match the beginning and are passed over.
std::filesystem::path find_desktop_folder(const std::filesystem::path& home, std::string_view user_dirs)
{
    constexpr std::string_view key = "XDG_DESKTOP_DIR=\"";
    constexpr std::string_view home_variable = "$HOME/";
    for (const std::string& line : split(user_dirs, '\n')) {
        std::string_view value = trim(line);
        if (!value.starts_with(key) || !value.ends_with('"'))
            continue;
        value.remove_prefix(key.size());
        value.remove_suffix(1);
        if (value.starts_with(home_variable))
            return home / value.substr(home_variable.size());
        // An absolute path is taken as it is. Any other value is ignored and the search goes on.
        if (value.starts_with('/'))
            return value;
    }
    return home / "Desktop";
}

void refresh_desktop_shortcut(const std::filesystem::path& program, const std::filesystem::path& data_dir,
                              std::span<const unsigned char> icon_png)
{
    if (program.empty())
        return;
    // The task gets copies of both paths but only a view of the icon, so the icon's bytes must
    // outlive it.
    const std::string_view icon(reinterpret_cast<const char*>(icon_png.data()), icon_png.size());
    Task<Result<void>>::start([=] { return write_shortcut(program, data_dir, icon); });
}

} // namespace tendora
