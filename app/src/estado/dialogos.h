/// The one dialog that is open. Dialogs stand in no list: each is a record, and a function beside it that draws its
/// window and says whether it stays open.
///
///     struct ChargeDialog { std::string cash; };
///     bool draw_dialog(ChargeDialog& dialog, App& app, Ui& ui);
///
///     app.modal = ChargeDialog{};
#pragma once

#include <concepts>
#include <memory>
#include <utility>

namespace tendora {

struct App;
class Ui;

template <class Record>
concept DialogRecord = requires(Record& record, App& app, Ui& ui) {
    { draw_dialog(record, app, ui) } -> std::same_as<bool>;
};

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
        const bool stays = dialog->draw(app, ui) && !m_open;
        if (stays)
            m_open = std::move(dialog);
        return stays;
    }

private:
    struct Dialog {
        virtual ~Dialog() = default;
        virtual bool draw(App& app, Ui& ui) = 0;
    };

    template <class Record>
    struct Holder : Dialog {
        explicit Holder(Record&& opened) : record(std::move(opened)) {}
        bool draw(App& app, Ui& ui) override { return draw_dialog(record, app, ui); }
        Record record;
    };

    std::unique_ptr<Dialog> m_open;
};

} // namespace tendora
