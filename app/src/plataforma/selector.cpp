/*
 * Runs a desktop file chooser as a child process and turns what it prints and how it ends into a
 * ChosenFile. The constructor finds a chooser on PATH, builds its command line, forks it with a
 * pipe as its output, and leaves a Task to read that pipe and wait for the end.
 * FileDialog::Process owns the child and kills and collects it, while the task just looks at the
 * exit status. A failure to start comes out through m_answer too, so callers of poll() have one
 * path to handle.
 */
#include "plataforma/selector.h"

#include "comun/texto.h"
#include "plataforma/maquina.h"

#include <fmt/format.h>

#include <cerrno>
#include <clocale>
#include <csignal>
#include <fcntl.h>
#include <langinfo.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace tendora {

namespace {

namespace fs = std::filesystem;

std::function<ChosenFile(const FileQuestion&)> pretended_chooser;

std::unexpected<AppError> chooser_failed()
{
    return invalid("No se pudo abrir la ventana para elegir el archivo. Intenta de nuevo.");
}

std::optional<fs::path> find_chooser()
{
    // The order of the names outweighs the order of the folders: a kdialog in the last folder of
    // PATH wins over a yad in the first. Empty and relative entries are skipped.
    const std::vector<std::string> folders = split(environment_variable("PATH").value_or(""), ':');
    for (const char* name : {"kdialog", "yad", "zenity"})
        for (const fs::path folder : folders)
            if (folder.is_absolute() && ::access((folder / name).c_str(), X_OK) == 0)
                return folder / name;
    return std::nullopt;
}

std::string list_patterns(const FileQuestion& question)
{
    std::vector<std::string> patterns;
    for (const std::string& extension : question.extensions) {
        patterns.push_back("*." + extension);
        patterns.push_back("*." + to_upper(extension));
    }
    return patterns.empty() ? "*" : join(patterns, " ");
}

std::vector<std::string> command_line(const fs::path& chooser, const FileQuestion& question)
{
    const bool saves = question.purpose == FileQuestion::Save;
    std::error_code ignored;
    // Absolute, so that no name passes for an option.
    const std::string start =
        fs::absolute(question.folder.empty() ? "." : question.folder, ignored) / question.name;
    const std::string patterns = list_patterns(question);
    if (chooser.filename() == "kdialog")
        return {chooser, "--title=" + question.title, saves ? "--getsavefilename" : "--getopenfilename", start,
                fmt::format("{} ({})", question.filter_name, patterns)};

    std::vector<std::string> words{chooser, "--title=" + question.title, "--filename=" + start};
    if (chooser.filename() == "yad")
        words.insert(words.end(), {"--file", "--center", "--on-top", "--width=860", "--height=560",
                                   "--button=Cancelar:1", saves ? "--button=Guardar:0" : "--button=Abrir:0"});
    else
        words.push_back("--file-selection");
    if (saves) // without --confirm-overwrite: yad would ask it after "Cancelar" too
        words.push_back("--save");
    if (!question.extensions.empty())
        words.push_back(fmt::format("--file-filter={} | {}", question.filter_name, patterns));
    return words;
}

/// Where no language is set, or one that isn't installed, the choosers refuse accents and speak English only.
bool has_unicode_locale()
{
    const locale_t users = ::newlocale(LC_ALL_MASK, "", nullptr);
    const bool is_unicode = users && ::nl_langinfo_l(CODESET, users) == std::string_view("UTF-8");
    if (users)
        ::freelocale(users);
    return is_unicode;
}

/// Forks, because `posix_spawn` cannot make a process end with its parent. Negative when it fails.
pid_t start_process(std::vector<std::string> words, int output)
{
    // These pointers lead into the strings of `words`, which must stay unchanged until the fork.
    // Both arrays are filled before it, because after a fork in a program with several threads the
    // child must not allocate memory.
    std::vector<char*> arguments;
    for (std::string& word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    // yad has no Spanish. Without any language of its own it would leave the toolkit's texts in English, too.
    char languages[] = "LANGUAGE=es:pt_BR";
    char plain_locale[] = "LC_ALL=C.UTF-8";
    // Ours come before the inherited entries, since getenv takes the first match for a name.
    std::vector<char*> environment{languages};
    if (!has_unicode_locale())
        environment.push_back(plain_locale);
    for (char** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    environment.push_back(nullptr);
    // The death signal hangs on the thread that forks, not on the whole process, so that thread
    // has to outlive the chooser. If execve fails, the status 127 ends up as chooser_failed().
    const pid_t child = ::fork();
    if (child == 0) {
        ::prctl(PR_SET_PDEATHSIG, SIGKILL);
        ::dup2(output, STDOUT_FILENO);
        ::closefrom(STDERR_FILENO + 1);
        ::execve(arguments[0], arguments.data(), environment.data());
        ::_exit(127);
    }
    return child;
}

std::string read_and_close(int input)
{
    std::string text;
    char piece[1024];
    for (ssize_t count = 0; (count = ::read(input, piece, sizeof piece)) != 0;) {
        if (count > 0)
            text.append(piece, static_cast<std::size_t>(count));
        else if (errno != EINTR)
            break;
    }
    ::close(input);
    return text;
}

ChosenFile await_answer(pid_t child, int input)
{
    constexpr int cancelled = 1;
    constexpr int closed = 252;
    // Reading goes first: a child that filled the pipe would otherwise block and never end.
    std::string path = read_and_close(input);
    siginfo_t end{};
    // WNOWAIT leaves the ended child uncollected, so that its number stays taken until ~Process
    // runs.
    while (::waitid(P_PID, static_cast<id_t>(child), &end, WEXITED | WNOWAIT) != 0 && errno == EINTR) {
    }
    // A child ended by a signal counts as -1 and thus as a failure, even if it had already printed
    // a path.
    const int status = end.si_code == CLD_EXITED ? end.si_status : -1;
    if (status != 0 && status != cancelled && status != closed)
        return chooser_failed();
    if (path.ends_with('\n'))
        path.pop_back();
    if (status != 0 || path.empty())
        return std::nullopt;
    return fs::path(path);
}

} // namespace

/// Collected only here: until then its number cannot pass to another process.
struct FileDialog::Process {
    pid_t id;

    ~Process()
    {
        ::kill(id, SIGKILL);
        while (::waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
        }
    }
};

FileDialog::FileDialog(const FileQuestion& question, std::function<void()> wake)
{
    const auto start = [&]() -> Result<Task<ChosenFile>> {
        if (pretended_chooser)
            return Task<ChosenFile>::finished(pretended_chooser(question));
        const std::optional<fs::path> chooser = find_chooser();
        if (!chooser)
            return invalid("Esta computadora no tiene con qué elegir archivos. Instala yad, zenity o kdialog.");
        int ends[2];
        if (::pipe2(ends, O_CLOEXEC) != 0)
            return chooser_failed();
        // The parent's copy of the writing end is closed right after the fork, or read_and_close
        // would never see the end of the output.
        const pid_t child = start_process(command_line(*chooser, question), ends[1]);
        ::close(ends[1]);
        if (child > 0) {
            // From here on the child has an owner, so it is collected even if no task can be
            // started. The reading end passes to await_answer on success and is closed below
            // otherwise.
            m_process = std::make_shared<Process>(child);
            if (auto task =
                    Task<ChosenFile>::start([child, input = ends[0]] { return await_answer(child, input); }, wake))
                return std::move(*task);
        }
        ::close(ends[0]);
        return chooser_failed();
    };
    Result<Task<ChosenFile>> started = start();
    m_answer = started ? std::move(*started) : Task<ChosenFile>::finished(std::unexpected(started.error()));
    // After a failed start no task is left to call `wake`, so it is called here.
    if (!started && wake)
        wake();
}

void set_file_dialog_for_tests(std::function<ChosenFile(const FileQuestion&)> stand_in)
{
    pretended_chooser = std::move(stand_in);
}

} // namespace tendora
