/// What is played by chance can be played again, or for longer, by saying so in the environment.
#pragma once

#include "comun/dinero.h"

#include <cstdlib>

namespace tendora::model {

inline std::int64_t number_from_environment(const char* name, std::int64_t usual)
{
    const char* text = std::getenv(name);
    return text ? parse_signed_int(text).value() : usual;
}

} // namespace tendora::model
