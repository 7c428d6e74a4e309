#pragma once

#include <cstdio>
#include <cstdlib>
#include <string>

/// The fuzzer keeps the input that made the program abort.
inline void require(bool holds, const std::string& otherwise)
{
    if (holds)
        return;
    std::fprintf(stderr, "%s\n", otherwise.c_str());
    std::abort();
}
