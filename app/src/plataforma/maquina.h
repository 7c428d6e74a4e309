/// What the program asks of the computer it runs on; a test can pretend another one.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace tendora {

std::optional<std::string> environment_variable(const std::string& name);

/// The folders where memory sticks and outside disks are mounted now, sorted.
std::vector<std::filesystem::path> list_removable_drives();

struct PretendedMachine {
    std::map<std::string, std::string> environment;
    std::vector<std::filesystem::path> drives;
};

/// Until the next call with nothing.
void set_machine_for_tests(std::optional<PretendedMachine> machine);

} // namespace tendora
