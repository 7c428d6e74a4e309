/// Everything that prints goes through here. The cashier never waits for the printer.
#pragma once

#include "estado/app.h"
#include "gui/ui.h"
#include "printer/ticket.h"

namespace tendora {

/// The pulse alone, without a paper.
void queue_drawer_pulse(App& app);

/// Somebody asked for this paper: the status line says that it is on its way, or why it is not.
void print_on_request(App& app, const TicketDoc& document);

/// Without a pulse for the drawer. Whether the shop wants this receipt on paper (`print_ticket`) is for the caller
/// to ask. Returns whether it is on its way: without a printer it is not, and nothing may claim that it was
/// printed.
bool print_document(App& app, const TicketDoc& document);

/// For every receipt that takes money from a customer: the drawer opens with it when cash came in, and alone when
/// the shop prints no receipts.
void print_customer_receipt(App& app, const TicketDoc& receipt, bool cash_came_in);

void poll_print_jobs(App& app, Ui& ui); ///< once a picture

/// In the bottom bar, while the failure's window waits: a click opens it.
void draw_print_failure_note(App& app, Ui& bar);

/// While there is a failure to show and the keyboard is free. Draw it last: it answers its keys before the dialogs
/// below.
void draw_print_failure_dialog(App& app, Ui& ui);

} // namespace tendora
