/// The handle through which everything reads and writes the store.
#pragma once

#include "comun/sqlite.h"

#include <functional>
#include <string>

namespace tendora {

class Memory; // what screens have read lately, see db/base/lecturas.h

class Db : public Connection {
public:
    explicit Db(Connection connection, bool remote = false);
    Db(Db&&) noexcept;
    Db& operator=(Db&&) noexcept;
    ~Db();

    /// Where the administrators' alerts go. Without it, writes raise none.
    std::function<void(const std::string& text)> alert_sink;

    /// A copy of the till's data, received by a second computer.
    bool is_remote() const { return m_remote; }

    Memory& memory() { return *m_memory; }

private:
    bool m_remote;
    std::unique_ptr<Memory> m_memory;
};

/// From now on, alerts of committed changes go to `sink`; the alert of a change that was rolled back never leaves.
void attach_alert_sink(Db& db, std::function<void(const std::string& text)> sink);

Result<std::int64_t> read_user_version(Db& db);

/// A consistent copy of the whole store, for its owner's eyes only. A file of that name is replaced once the copy
/// is complete. Not inside a transaction.
Result<void> vacuum_into(Db& db, const std::string& path);
Result<void> vacuum_into(Db& db, const std::string& path, const std::string& draft); ///< written there first

} // namespace tendora
