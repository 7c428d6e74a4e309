/// For tests of the till's money: an empty shop with an administrator and an employee, whose PIN is 123456.
#pragma once

#include "comun/nip.h"
#include "db/base/abrir.h"
#include "db/caja/caja.h"

#include <gtest/gtest.h>

namespace tendora {

inline const User rosa{.id = 1, .name = "Rosa", .role = "admin"};
inline const User ana{.id = 2, .name = "Ana", .role = "empleada"};

inline void add_staff(Db& db)
{
    static const std::string hash = hash_pin("123456").value(); // slow on purpose
    for (const User& user : {rosa, ana})
        ASSERT_TRUE(db.run("INSERT INTO users(id,name,pin_hash,role) VALUES(?1,?2,?3,?4)", user.id, user.name, hash,
                           user.role));
}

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

    /// The details of the audit rows of one action, oldest first.
    std::vector<std::string> audited(std::string_view action)
    {
        return db
            .rows(
                "SELECT detail FROM audit WHERE action=?1 ORDER BY id", [](const Row& row) { return row.text(0); },
                action)
            .value();
    }

    Db db = open_memory_database().value();
    std::vector<std::string> alerts;
};

using Texts = std::vector<std::string>;

inline constexpr std::string_view shift_is_closed =
    "El turno ya se cerró. Registra el dinero inicial para abrir uno nuevo.";

} // namespace tendora
