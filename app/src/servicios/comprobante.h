/// What follows when money has changed hands: what happened, in large letters, and its receipt.
#pragma once

#include "comun/tarea.h"
#include "estado/app.h"
#include "gui/ui.h"
#include "printer/ticket.h"

namespace tendora {

/// Says that something was registered and offers its receipt.
struct PostSaleDialog {
    static constexpr Right needs = everybody;

    std::string title;
    std::vector<std::string> lines;
    std::optional<std::pair<std::string, Color>> highlight; ///< one line in large type: the change
    std::optional<TicketDoc> receipt;
    std::string phone; ///< where WhatsApp would send the receipt: the customer's, if there is one
    bool show_receipt = false;
    bool typing = false; ///< the phone
    Task<bool> browser;  ///< is being opened for WhatsApp
    bool no_browser = false;
};
bool draw_dialog(PostSaleDialog& dialog, App& app, Ui& ui);

/// Replaces the dialog that is open.
void show_post_sale_dialog(App& app, PostSaleDialog dialog);

/// The receipt as on paper.
void draw_receipt_preview(const App& app, Ui& ui, const TicketDoc& receipt);

} // namespace tendora
