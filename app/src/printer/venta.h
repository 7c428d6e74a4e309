/// The receipts of a ticket: the three ways to end it, its copy and its cancellation. `cashier` is the name of
/// whoever is logged in.
#pragma once

#include "db/base/ajustes.h"
#include "db/clientes/clientes.h"
#include "db/monedero/monedero.h"
#include "db/ventas/ventas.h"
#include "printer/ticket.h"

#include <optional>
#include <string>
#include <string_view>

namespace tendora {

struct CashSaleReceipt {
    Cart cart;
    CashPayment payment;
    CashSaleResult result;
    std::optional<WalletSummary> customer; ///< after the sale
    WalletConfig wallet;
};

struct CreditSaleReceipt {
    Id ticket = 0;
    Cart cart;
    std::string customer_name;
    CreditTerms terms;
    Cents balance = 0; ///< after the sale
};

struct NewLayawayReceipt {
    Id layaway = 0;
    Cart cart;
    Customer customer;
    Cents deposit = 0;
    std::string method;
    std::string due_date;
};

TicketDoc build_cash_sale_receipt(const GeneralSettings& settings, std::string_view cashier,
                                  const CashSaleReceipt& sale);
TicketDoc build_credit_sale_receipt(const GeneralSettings& settings, std::string_view cashier,
                                    const CreditSaleReceipt& sale);
TicketDoc build_new_layaway_receipt(const GeneralSettings& settings, std::string_view cashier,
                                    const NewLayawayReceipt& layaway);

/// "COPIA DE TICKET": the ticket as it stands now, and how it was paid.
TicketDoc build_ticket_copy(const GeneralSettings& settings, std::string_view cashier, const SaleDetail& ticket);

TicketDoc build_cancellation_receipt(const GeneralSettings& settings, std::string_view cashier, Id ticket,
                                     std::string_view reason, Cents cash_refund);

} // namespace tendora
