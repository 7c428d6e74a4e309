/// What every made-up shop has in common: its people, their PINs and its clothes.
#pragma once

#include "comun/dinero.h"
#include "db/base/tipos.h"

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tendora {

struct StaffMember {
    std::string_view name;
    std::string_view role;
    std::string_view pin;
};
inline constexpr std::array<StaffMember, 3> sample_staff{{
    {"Nerea", "admin", "907381"},
    {"Ivet", "empleada", "6071"},
    {"Sarai Guadalupe Villaseñor Arredondo", "empleada", "2685"},
}};

struct Garment {
    std::string_view name;
    std::int64_t pesos;
    std::int64_t pieces = 40; ///< received at the start
    std::int64_t min_stock = 10;
    std::string_view letter = "";
};
extern const std::array<Garment, 60> sample_garments;

/// Above and below the lines of every receipt.
inline constexpr std::string_view sample_ticket_header =
    "Calle Aldama 1207-B, entre 5.ª y 7.ª, Col. Centro\nTel. 614 555 0142 · WhatsApp 614 555 0199";
inline constexpr std::string_view sample_ticket_footer =
    "¡Gracias por su compra! Cambios dentro de 8 días, con ticket y etiqueta. Ropa interior y trajes de baño no "
    "tienen cambio.";

/// The one order of seven figures, in shops where a ticket has three.
inline constexpr std::string_view wholesale_customer = "Comercializadora De Uniformes “La Esperanza” De Parral";
inline constexpr Cents wholesale_limit = 2'000'000'00;
std::vector<SaleItem> wholesale_order();

/// The small shops sell only the first of them.
inline constexpr std::size_t small_catalogue = 10;

/// Another name for every number below 5,000; after that they repeat. As long as people's names are, and written as
/// the till stores them.
std::string sample_customer_name(std::int64_t number);

/// Another ten-digit number for every number.
std::string sample_phone(std::int64_t number);

std::string sample_address(std::int64_t number);     ///< empty for some
std::string_view sample_notes(std::int64_t number);  ///< about a customer; empty for most
std::string_view sample_reason(std::int64_t number); ///< why money left the drawer

} // namespace tendora
