/// What follows when money has changed hands: what happened, in large letters, and its receipt.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"

namespace tendora {

/// Replaces the dialog that is open.
void show_post_sale_dialog(App& app, PostSaleDialog dialog);

/// The contents of its window, titled `dialog.title`. Returns whether it stays open.
bool draw_post_sale_dialog(PostSaleDialog& dialog, App& app, Ui& ui);

/// The receipt as on paper.
void draw_receipt_preview(const App& app, Ui& ui, const TicketDoc& receipt);

} // namespace tendora
