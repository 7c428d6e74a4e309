/// For tests: a folder of their own, with an accent and a blank in its name, gone afterwards.
#pragma once

#include <filesystem>
#include <stdexcept>
#include <stdlib.h>
#include <string>
#include <string_view>

namespace tendora {

class TestFolder {
public:
    TestFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "tendora ñandú XXXXXX";
        if (!mkdtemp(name.data()))
            throw std::runtime_error("no folder for the test");
        m_path = name;
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;
    ~TestFolder() { std::filesystem::remove_all(m_path); }

    std::filesystem::path operator/(std::string_view name) const { return m_path / name; }
    const std::filesystem::path& path() const { return m_path; }

    /// How many files have a name that starts like this.
    long count(std::string_view start) const
    {
        long found = 0;
        for (const auto& entry : std::filesystem::directory_iterator(m_path))
            found += entry.path().filename().string().starts_with(start);
        return found;
    }

private:
    std::filesystem::path m_path;
};

} // namespace tendora
