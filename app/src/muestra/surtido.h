/// What every made-up shop has in common: its people, their PINs and its clothes.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace tendora {

struct StaffMember {
    std::string_view name;
    std::string_view role;
    std::string_view pin;
};
inline constexpr std::array<StaffMember, 3> sample_staff{{
    {"Nerea", "admin", "907381"},
    {"Ivet", "empleada", "6071"},
    {"Sarai", "empleada", "2685"},
}};

struct Garment {
    std::string_view name;
    std::int64_t pesos;
    std::int64_t pieces = 40; ///< received at the start
    std::int64_t min_stock = 10;
    std::string_view letter = "";
};
extern const std::array<Garment, 60> sample_garments;

/// The small shops sell only the first of them.
inline constexpr std::size_t small_catalogue = 10;

/// Another name for every number below 5,000; after that they repeat.
std::string sample_customer_name(std::int64_t number);

/// Another ten-digit number for every number.
std::string sample_phone(std::int64_t number);

} // namespace tendora
