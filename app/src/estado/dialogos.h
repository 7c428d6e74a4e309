/// The windows that ask something. They stand in no list: each is a record that names the right it needs, and a
/// function beside it that draws its window and says whether it stays open.
///
///     struct ChargeDialog {
///         static constexpr Right needs = everybody;
///         std::string cash;
///     };
///     bool draw_dialog(ChargeDialog& dialog, App& app, Ui& ui);
///
///     app.modal = ChargeDialog{};
#pragma once

#include "estado/derecho.h"

#include <concepts>
#include <memory>
#include <optional>
#include <utility>

namespace tendora {

struct App;
class Ui;

template <class Record>
concept DialogRecord = requires(Record& record, App& app, Ui& ui) {
    { record.needs } -> std::convertible_to<Right>;
    { draw_dialog(record, app, ui) } -> std::same_as<bool>;
};

/// The one dialog that is open over everything. It ends with the right to it: after a lock, a withdrawn permission
/// or a demotion.
class Modal {
public:
    /// Replaces the dialog that is open.
    template <DialogRecord Record>
    Modal& operator=(Record record)
    {
        m_open = std::make_unique<Holder<Record>>(std::move(record));
        return *this;
    }

    bool is_open() const { return m_open != nullptr; }
    void close() { m_open.reset(); }

    /// Null unless that dialog is open.
    template <class Record>
    Record* get()
    {
        auto* const holder = dynamic_cast<Holder<Record>*>(m_open.get());
        return holder ? &holder->record : nullptr;
    }

    /// Draws the open dialog and returns whether it stays. Meanwhile it does not count as open, so it may open the
    /// next one, which then takes its place.
    bool draw(App& app, Ui& ui)
    {
        std::unique_ptr<Dialog> dialog = std::move(m_open);
        const bool stays = has_right(app, dialog->needs()) && dialog->draw(app, ui) && !m_open;
        if (stays)
            m_open = std::move(dialog);
        return stays;
    }

private:
    struct Dialog {
        virtual ~Dialog() = default;
        virtual Right needs() const = 0;
        virtual bool draw(App& app, Ui& ui) = 0;
    };

    template <class Record>
    struct Holder : Dialog {
        explicit Holder(Record&& opened) : record(std::move(opened)) {}
        Right needs() const override { return record.needs; }
        bool draw(App& app, Ui& ui) override { return draw_dialog(record, app, ui); }
        Record record;
    };

    std::unique_ptr<Dialog> m_open;
};

/// A dialog that belongs to one screen and waits there, as it was left, for whoever has the right to it: through
/// other screens, a lock and a logout.
template <DialogRecord Record>
class ScreenDialog : public std::optional<Record> {
public:
    using std::optional<Record>::operator=;

    void draw(App& app, Ui& ui)
    {
        if (*this && has_right(app, (*this)->needs) && !draw_dialog(**this, app, ui))
            this->reset();
    }
};

} // namespace tendora
