/*
 * Opens a WhatsApp chat in the browser with a receipt or a wallet reminder already written. Both
 * senders compose their text and hand it to open_chat, which turns the phone into the number for
 * the link and has whatsapp_link escape the message. A refused phone gives a finished task holding
 * false, and no browser is asked for.
 */
#include "servicios/whatsapp.h"

#include "comun/telefono.h"
#include "comun/texto.h"
#include "db/monedero/monedero.h"
#include "gui/window.h"
#include "plataforma/navegador.h"

#include <fmt/format.h>

namespace tendora {

namespace {

constexpr std::string_view whatsapp_base_url = "https://wa.me/";

bool stands_for_itself(char byte)
{
    const char small = lower_ascii_letter(byte);
    return (small >= 'a' && small <= 'z') || (byte >= '0' && byte <= '9') ||
           std::string_view("-._~").contains(byte);
}

Task<bool> open_chat(std::string_view phone, std::string_view message)
{
    const std::optional<std::string> number = whatsapp_phone(phone);
    return number ? open_in_browser(whatsapp_link(*number, message), wake) : Task<bool>::finished(false);
}

} // namespace

std::optional<std::string> whatsapp_phone(std::string_view typed)
{
    const std::string digits = keep_phone_digits(typed);
    // "(614) 555-0142" leaves 6145550142 and becomes 526145550142. Any other count of digits is
    // refused.
    return digits.size() == phone_digits ? std::optional("52" + digits) : std::nullopt;
}

std::string whatsapp_link(std::string_view number, std::string_view message)
{
    std::string link = fmt::format("{}{}?text=", whatsapp_base_url, number);
    // Goes byte by byte: "¡" is C2 A1 in UTF-8 and becomes %C2%A1. The cast makes C2 the number
    // 194 whether or not char is signed.
    for (const char byte : message)
        if (stands_for_itself(byte))
            link += byte;
        else
            link += fmt::format("%{:02X}", static_cast<unsigned char>(byte));
    return link;
}

Task<bool> send_receipt_by_whatsapp(const GeneralSettings& settings, std::string_view phone,
                                    const TicketDoc& receipt)
{
    std::string text = render_ticket_text(receipt, settings.paper_chars);
    // For a text of blanks alone the search gives npos, and npos + 1 is 0, so everything is
    // erased.
    text.erase(text.find_last_not_of(" \n") + 1); // the blanks in front centre the shop's name
    return open_chat(phone, fmt::format("¡Gracias por tu compra en {}! Este es tu ticket:\n```\n{}\n```",
                                        trim(settings.business_name), text));
}

Task<bool> send_wallet_reminder(const GeneralSettings& settings, const WalletSummary& customer)
{
    return open_chat(
        customer.phone,
        fmt::format("¡Hola, {}! En {} ya tienes {} en tu monedero. Úsalo en tu próxima compra: solo da tu "
                    "teléfono al pagar.",
                    trim(customer.name), trim(settings.business_name), format_money(customer.balance)));
}

} // namespace tendora
