/// For tools/update-trial: linked in place of the program's own edition, with the linker's --wrap for the three
/// functions at the end. FAULT makes a version that is broken.
#include "actualizacion/edicion.h"

#include "comun/http.h"

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <string_view>

namespace {

enum class Fault { None, Crash, NoData };
constexpr Fault fault = Fault::FAULT;

/// TRIAL_STEPS names a file that counts down, through all hand-overs; at 0 the program is killed.
void take_step()
{
    const char* const file = std::getenv("TRIAL_STEPS");
    int left = 0;
    if (!file || !(std::ifstream(file) >> left) || left == 0)
        return;
    std::ofstream(file) << left - 1;
    if (left == 1)
        std::raise(SIGKILL);
}

} // namespace

tendora::Edition tendora::this_edition()
{
    if (fault == Fault::Crash)
        std::abort();
    set_http_authority_for_tests(std::getenv("TRIAL_AUTHORITY"));
    Edition edition{.version = VERSION, .server = std::getenv("TRIAL_SERVER"), .public_key = KEY};
    if (std::getenv("TRIAL_HURRY"))
        edition.first_check = edition.between_checks = std::chrono::seconds(1);
    return edition;
}

extern "C" {

int __real_rename(const char* from, const char* to);
int __real_execv(const char* program, char* const* arguments);
int __real_sqlite3_open_v2(const char* file, void* db, int flags, const char* system);

int __wrap_rename(const char* from, const char* to)
{
    if (!std::string_view(to).contains("/actualizaciones/"))
        return __real_rename(from, to);
    take_step();
    const int outcome = __real_rename(from, to);
    take_step();
    return outcome;
}

int __wrap_execv(const char* program, char* const* arguments)
{
    take_step();
    return __real_execv(program, arguments);
}

int __wrap_sqlite3_open_v2(const char* file, void* db, int flags, const char* system)
{
    const bool fails = fault == Fault::NoData && std::string_view(file).ends_with("/tendora.db");
    return __real_sqlite3_open_v2(fails ? "/" : file, db, flags, system);
}
}
