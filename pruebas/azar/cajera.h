/// Quick hands at the counter. She serves without looking at the screen: she scans, types, doubles an Enter, and
/// goes on before a window has opened or closed. She does know what has to come of it: a garment is one more piece
/// on the ticket, or the program says why not; and an Enter answers what was there when she pressed it.
#pragma once

#include "pruebas/azar/persona.h"

namespace tendora::model {

class Cashier : public Person {
protected:
    void serve();
    bool asks_for_words() const;
    void ring_up(); ///< whatever lies over the screen
    bool is_at_the_counter() const;
    void empty_entry();

    void enter(std::string_view text);
    void press_enter();

private:
    struct Garment {
        std::string entry; ///< its code, or a price
        std::optional<Id> category;
        Cents price = 0;
    };
    Garment choose_garment();
    bool counts(const Garment& garment);
    const Drawn* find_focus_in_window() const;

    void scan_unknown();
    void bring_customer();
    void charge();
    void take_leave();
    void calculate();
    void touch_name();
    void get_distracted();

    void answer();
    void pause();
    std::string describe_till();
    std::int64_t count_booked();
};

} // namespace tendora::model
