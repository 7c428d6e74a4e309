/// The staff of all tests, an administrator and an employee; and, for tests of the store, an empty shop with them.
#pragma once

#include "comun/nip.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"

#include <gtest/gtest.h>

namespace tendora {

inline const User rosa{.id = 1, .name = "Rosa", .role = "admin"};
inline const User ana{.id = 2, .name = "Ana", .role = "empleada"};
inline constexpr std::string_view everybodys_pin = "123456";

/// Of the same form as the program's own, but made and checked in no time.
std::string cheap_pin_hash(std::string_view pin);

void add_staff(Db& db);

/// The details of the audit rows of one action, oldest first.
std::vector<std::string> list_audited(Db& db, std::string_view action);

/// What the user reads; empty after a success.
template <class T>
std::string message(const Result<T>& result)
{
    return result ? "" : display_app_error(result.error());
}

class CashTest : public testing::Test {
protected:
    CashTest()
    {
        add_staff(db);
        attach_alert_sink(db, [this](const std::string& text) { alerts.push_back(text); });
    }

    Id move_money(Id shift, std::string_view kind, std::string_view method, Cents amount)
    {
        EXPECT_TRUE(db.run("INSERT INTO movements(shift_id,user_id,created_at,kind,method,amount)"
                           " VALUES(?1,2,'2026-03-05 10:00:00',?2,?3,?4)",
                           shift, kind, method, amount));
        return db.last_insert_id();
    }

    std::vector<std::string> audited(std::string_view action) { return list_audited(db, action); }

    Db db = open_memory_database().value();
    std::vector<std::string> alerts;
};

Result<std::string> take_image(Connection& database); ///< every byte, also of its freed pages

using Texts = std::vector<std::string>;

inline constexpr std::string_view shift_is_closed =
    "El turno ya se cerró. Registra el dinero inicial para abrir uno nuevo.";

} // namespace tendora
