/// The codes that the store keeps as text. Records and functions hand them on as such; whoever compares or writes
/// one names it from here, so that a typing error does not compile. Only SQL spells them out.
#pragma once

#include <string_view>

namespace tendora {

struct PaymentMethod {
    static constexpr char cash[] = "efectivo";
    static constexpr char card[] = "tarjeta";
    static constexpr char transfer[] = "transferencia";
};

/// "Efectivo" also for a method that is unknown.
constexpr std::string_view payment_method_label(std::string_view method)
{
    if (method == PaymentMethod::transfer)
        return "Transferencia";
    return method == PaymentMethod::card ? "Tarjeta" : "Efectivo";
}

struct MovementKind {
    static constexpr char sale[] = "venta";
    static constexpr char cancellation[] = "cancelacion";
    static constexpr char credit_payment[] = "abono_credito";
    static constexpr char layaway_payment[] = "apartado";
    static constexpr char layaway_refund[] = "devolucion_apartado";
    static constexpr char withdrawal[] = "retiro";
    static constexpr char deposit[] = "ingreso";
};

struct SaleKind {
    static constexpr char cash[] = "contado";
    static constexpr char credit[] = "credito";
    static constexpr char layaway[] = "apartado"; ///< a delivered one
};

struct SaleStatus {
    static constexpr char valid[] = "ok";
    static constexpr char cancelled[] = "cancelada";
};

struct LayawayStatus {
    static constexpr char active[] = "activo"; ///< overdue or not
    static constexpr char delivered[] = "liquidado";
    static constexpr char cancelled[] = "cancelado";
};

struct WalletKind {
    static constexpr char purchase[] = "compra";
    static constexpr char reward[] = "premio";
    static constexpr char use[] = "uso";
    static constexpr char correction[] = "ajuste";
    static constexpr char refund[] = "devolucion"; ///< of what was used, by a cancellation
    static constexpr char lost_reward[] = "quita";
};

struct PayrollKind {
    static constexpr char wage[] = "sueldo"; ///< only this one settles a period
    static constexpr char christmas_bonus[] = "aguinaldo";
    static constexpr char vacation_premium[] = "vacaciones";
    static constexpr char other[] = "otro";
};

} // namespace tendora
