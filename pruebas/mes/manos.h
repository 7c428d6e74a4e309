/// What the month's people do with their hands and eyes: at a computer only clicks, keys and reading; on a phone
/// only requests. Whatever is not as they expect fails the test.
#pragma once

#include "estado/app.h"
#include "pruebas/ventana/driver.h"
#include "pruebas/web/web.h"

#include <fmt/format.h>

namespace tendora::model {

/// An amount as everybody reads it.
inline std::string pesos(Cents amount)
{
    return format_money(amount);
}

/// The cells of a row as one text.
template <class... Cells>
std::string row(const Cells&... cells)
{
    return fmt::format("{}", fmt::join(Texts{fmt::format("{}", cells)...}, " | "));
}

/// In any order. A failure lists only the rows that differ.
void expect_rows(std::string_view where, Texts found, Texts booked);

class Desk {
public:
    Desk(const App& app, TestDriver& driver) : m_app(app), m_driver(driver) {}

    const std::string& user() const { return m_user; }
    void log_in(const std::string& name); ///< after logging out whoever was there
    void go_to(std::string_view screen);
    void close_dialogs();

    void click(std::string_view text, int nth = 0);
    void click_beginning(std::string_view start);                   ///< what begins like that, if there is any
    void click_in_row(const Texts& cells, std::string_view button); ///< the button to the right of those texts
    void choose(std::string_view shown, std::string_view wanted);   ///< in the last drop-down that shows the first
    void fill(std::string_view field, std::string_view text);
    void fill(std::string_view field, Cents amount) { fill(field, format_cents_plain(amount)); }
    void enter(std::string_view text); ///< types it, and Enter
    void press(Key key) { m_driver.press(key); }
    void wait(double seconds) { m_driver.wait(seconds); }

    bool shows(std::string_view part) const { return m_driver.shows_part(part); }
    bool has_field(std::string_view name) const { return m_driver.field(name) != nullptr; }
    /// These texts, one after the other. Waits for what is worked out in the background, and scrolls through lists.
    void expect(const Texts& texts) { seek(texts); }
    void expect_line(std::string caption, std::string value) { seek({value, caption}); } ///< drawn from the right

private:
    void click_last(std::string_view text);
    void await_background();
    const Drawn* find(const Texts& texts) const;
    const Drawn* seek(const Texts& texts);

    const App& m_app; ///< only to tell whether a dialog is open
    TestDriver& m_driver;
    std::string m_user;
};

/// The answers are those of requests that succeeded; else null.
class Mobile {
public:
    explicit Mobile(web::Phone phone) : m_phone(std::move(phone)) {}

    void log_in(std::string_view name);
    Json get(std::string_view target);
    Json post(std::string_view path, const Json& body);
    Json operate(std::string_view name, const Json& data = nullptr);
    std::string refusal_of(std::string_view name, const Json& data);
    /// One of the five actions: first its preview, then the change.
    void act(std::string_view kind, Id id, const std::string& fingerprint, Json more = Json::object());

private:
    web::Phone m_phone;
};

/// Those members of an answer as a row.
std::string row_of(const Json& object, std::initializer_list<const char*> members);
Texts rows_of(const Json& list, std::initializer_list<const char*> members);

} // namespace tendora::model
