/*
 * Supplies the fixed goods, people and phrases that made-up shops are filled with. The functions
 * that take a number work by remainders alone, with no randomness and no stored state, so the same
 * number gives the same customer, phone, address or reason in every run. Numbers start at 0 and
 * must not be negative, because as an index they become unsigned. The garment table and the
 * wholesale order are plain data whose order and amounts other code relies on.
 */
#include "muestra/surtido.h"

#include <fmt/format.h>

namespace tendora {

// The order counts: a small shop takes only the first `small_catalogue` rows, and those ten state
// their own pieces and minimum. A row with just a name and a price starts with 40 pieces, a
// minimum of 10 and no letter. The size is part of the type, so one more row needs a higher number
// in the header as well.
const std::array<Garment, 60> sample_garments{{
    {"Blusa", 80, 40, 10, "b"},
    {"Playera", 60, 55, 10, "y"},
    {"Pantalón", 150, 30, 8, "p"},
    {"Falda", 120, 18, 5, "f"},
    {"Vestido", 200, 12, 5, "v"},
    {"Short", 90, 25, 5, "s"},
    {"Suéter", 180, 4, 5},
    {"Chamarra", 250, 9, 3, "c"},
    {"Ropa de niño", 50, 60, 10, "n"},
    {"Accesorio (bolsa, bufanda o cinturón)", 30, 35, 10, "a"},
    {"Blusa de vestir", 160},
    {"Camisa", 140},
    {"Camisa de mezclilla", 190},
    {"Playera polo", 110},
    {"Playera deportiva", 95},
    {"Pants", 130},
    {"Conjunto deportivo de “pants” y sudadera", 280},
    {"Mezclilla dama", 220},
    {"Mezclilla caballero", 240},
    {"Mezclilla niño", 140},
    {"Bermuda", 120},
    {"Capri", 110},
    {"Mallón", 70},
    {"Falda larga", 150},
    {"Vestido de fiesta", 450},
    {"Vestido de niña", 160},
    {"Sudadera", 190},
    {"Sudadera con gorro, talla extra grande", 230},
    {"Chaleco", 170},
    {"Chamarra de piel", 480},
    {"Abrigo", 420},
    {"Saco", 350},
    {"Traje", 650},
    {"Pijama", 150},
    {"Bata", 130},
    {"Ropa interior", 35},
    {"Brasier", 75},
    {"Calcetas", 25},
    {"Medias", 40},
    {"Traje de baño", 180},
    {"Overol", 260},
    {"Mameluco", 85},
    {"Pañalero", 45},
    {"Cobertor", 300},
    {"Gorra", 70},
    {"Sombrero", 120},
    {"Bufanda", 60},
    {"Guantes", 45},
    {"Cinturón", 80},
    {"Bolsa", 180},
    {"Cartera", 90},
    {"Mochila", 220},
    {"Tenis", 320},
    {"Zapato dama", 280},
    {"Zapato caballero", 340},
    {"Zapato de niño", 190},
    {"Sandalia", 130},
    {"Bota", 420},
    {"Uniforme escolar", 210},
    {"Delantal", 55},
}};

// Four lines of 875 pieces at 489.50 come to 428,312.50 each and 1,713,250.00 together: seven
// figures, yet below `wholesale_limit`. Keep it between the two when a quantity or price changes.
std::vector<SaleItem> wholesale_order()
{
    std::vector<SaleItem> items;
    for (const std::string_view piece :
         {"Uniforme escolar bordado de niña, tallas 4 a 8", "Uniforme escolar bordado de niña, tallas 10 a 16",
          "Uniforme escolar bordado de niño, tallas 4 a 8", "Uniforme escolar bordado de niño, tallas 10 a 16"})
        items.push_back({.description = std::string(piece), .qty = 875, .price = 489'50});
    return items;
}

std::string sample_customer_name(std::int64_t number)
{
    // 17, 19 and 23 share no divisor: the three names meet again only after 7,429 customers.
    constexpr std::array<std::string_view, 17> first{"Delia",  "Olga",   "Marta", "Rosa",    "Elena",  "Lucía",
                                                     "Teresa", "Irma",   "Paula", "Norma",   "Julia",  "Carmen",
                                                     "Sofía",  "Raquel", "Berta", "Gabriel", "Ernesto"};
    // Each entry but the empty one brings its own leading space, so a customer without a second
    // name gets no double space.
    constexpr std::array<std::string_view, 5> second{"", " Guadalupe", " De Los Ángeles", " Alejandra",
                                                     " “Lupita”"};
    constexpr std::array<std::string_view, 19> father{"Ferrán",      "Marín",   "Ibáñez",     "Quintana", "Robles",
                                                      "Zamora",      "Aguirre", "Lozano",     "Peña",     "Tovar",
                                                      "O’Farrill",   "Vela",    "Cisneros",   "Duarte",   "Esparza",
                                                      "De La Garza", "Jaimes",  "Montemayor", "Sáenz"};
    constexpr std::array<std::string_view, 23> mother{
        "Acosta", "Bravo",  "Campos", "Durán", "Escobar", "Fierro",        "Gallegos", "Heredia",
        "Islas",  "Juárez", "Lara",   "Meza",  "Nieto",   "Ochoa",         "Pineda",   "Quiroz",
        "Rubio",  "Salas",  "Trejo",  "Uribe", "Valdés",  "Villavicencio", "Zúñiga"};
    // Each list is indexed by its own remainder. Number 20 takes entry 3 of the first names, 0 of
    // the second, 1 of the father's and 20 of the mother's.
    const auto at = static_cast<std::size_t>(number);
    return fmt::format("{}{} {} {}", first[at % first.size()], second[at % second.size()],
                       father[at % father.size()], mother[at % mother.size()]);
}

std::string sample_phone(std::int64_t number)
{
    // 7919 shares no divisor with 10,000,000, so the last seven digits differ for any ten million
    // numbers in a row. Number 0 gives 0007919; number 1262 gives 10,001,697, cut to 0001697.
    return fmt::format("614{:07}", (number + 1) * 7919 % 10'000'000);
}

std::string sample_address(std::int64_t number)
{
    constexpr std::array<std::string_view, 4> streets{
        "", "Privada de Batalla de Zacatecas {}-A, Fraccionamiento Lomas del Santuario, segunda etapa",
        "Calle 38 n.º {}", "Av. Teófilo Borunda Ortiz {}, int. 4"};
    // The pattern is chosen while running, hence `fmt::runtime`. Number 2 becomes house 102 in the
    // third pattern; multiples of 4 get the empty one, which leaves the argument unused.
    return fmt::format(fmt::runtime(streets[static_cast<std::size_t>(number) % streets.size()]), 100 + number);
}

std::string_view sample_notes(std::int64_t number)
{
    constexpr std::array<std::string_view, 7> notes{
        "Pasa los sábados después de las 5. Si manda a su hija por el apartado, hay que pedirle el ticket y "
        "llamarle antes a ella, porque una vez se llevó lo de su hermana.",
        "",
        "",
        "Le dicen “la Güera”",
        "",
        "",
        "Talla 34; avisarle cuando llegue mezclilla"};
    // The view points into a string literal, so it outlives the local array. Numbers 0, 3 and 6 of
    // each seven have a note.
    return notes[static_cast<std::size_t>(number) % notes.size()];
}

std::string_view sample_reason(std::int64_t number)
{
    constexpr std::array<std::string_view, 5> reasons{
        "Depósito al banco", "Pago a proveedor", "Bolsas",
        "Se le adelantó a don Efraín la mitad de la paca “premium” que trae el jueves; firmó el recibo verde",
        "Guardar"};
    return reasons[static_cast<std::size_t>(number) % reasons.size()];
}

} // namespace tendora
