// What the till answers to the pages, as far as they read it. Amounts are cents; `_texto` is an amount as it is shown.

type Texts<Keys extends string> = Record<Keys, string>;
type Numbers<Keys extends string> = Record<Keys, number>;
type Flags<Keys extends string> = Record<Keys, boolean>;
type MaybeTexts<Keys extends string> = Record<Keys, string | null>;

interface Navigator {
    audioSession?: { type: string };
}

type UserInfo = Texts<"nombre" | "rol" | "rol_texto" | "sesion"> &
    Numbers<"id" | "minutos_sesion" | "stock_bajo"> &
    Flags<"oculto">;

type SaleRow = Numbers<"id" | "turno_id"> &
    Texts<"creada" | "fecha" | "hora" | "cajero" | "cliente" | "total_texto" | "pago" | "estado" | "estado_texto">;
type IncomeRow = Numbers<"id" | "turno_id"> &
    Texts<"creada" | "hora" | "cajero" | "cliente" | "concepto" | "referencia" | "enlace" | "forma" | "monto_texto">;
type Totals = Numbers<"total" | "tickets"> & Texts<"total_texto" | "promedio_texto">;

interface HomeData extends Texts<"fecha_texto" | "alcance_texto" | "entro_texto"> {
    turno_abierto: boolean;
    turno: number | null;
    resumen: Totals;
    resumen_dia: Totals | null;
    ventas: SaleRow[];
    entradas: IncomeRow[];
}

type TicketEvent = Texts<"fecha" | "hora" | "quien" | "que" | "detalle">;

interface TicketDetail
    extends
        Texts<"caja" | "tipo" | "subtotal_texto" | "total_texto">,
        MaybeTexts<"descuentos_texto" | "cambio_texto" | "nota"> {
    venta: SaleRow;
    piezas: number;
    renglones: (Texts<"descripcion" | "precio_texto" | "descuento_texto" | "importe_texto"> &
        Numbers<"cantidad" | "descuento">)[];
    pagos: Texts<"etiqueta" | "valor">[];
    cancelacion: TicketEvent | null;
    historial: TicketEvent[];
}

interface ChargePage {
    turno_abierto: boolean;
    articulos: (Numbers<"id" | "precio"> & Texts<"nombre" | "precio_texto">)[];
}

type InventoryRow = Numbers<"id" | "existencia" | "minimo"> &
    Texts<"nombre" | "codigo" | "precio_texto"> &
    Flags<"bajo">;

type ReportRow = Texts<"etiqueta" | "total_texto"> & Numbers<"cantidad" | "total">;
type ReportPage = Flags<"solo_mi_turno" | "turno_abierto"> &
    Texts<"periodo_texto" | "total_texto" | "promedio_texto" | "canceladas_texto"> &
    Numbers<"tickets" | "canceladas"> &
    Record<"por_cajero" | "por_producto" | "por_metodo" | "por_hora" | "por_dia" | "apartados", ReportRow[]>;

interface CancellationsPage
    extends
        Texts<"periodo_texto" | "cancelaciones_texto">,
        Numbers<"cancelaciones" | "cambios" | "devoluciones_apartado"> {
    solo_mi_turno: boolean;
    lista: (Texts<"tipo" | "fecha" | "hora" | "folio" | "quien" | "motivo" | "importe_texto"> & {
        ticket: number | null;
    })[];
}

type ActionLogRow = Numbers<"id"> &
    Flags<"hecho"> &
    Texts<"fecha" | "hora" | "usuario" | "accion" | "objeto" | "antes" | "despues" | "motivo" | "resultado">;

type CashCutLine = Texts<"etiqueta" | "valor" | "signo">;

interface CashCut
    extends
        Numbers<"id" | "esperado" | "ventas" | "cancelaciones">,
        Texts<
            "abrio" | "apertura" | "esperado_texto" | "tarjeta_texto" | "transferencia_texto" | "notas" | "ventas_texto"
        >,
        MaybeTexts<"cierre" | "cerro" | "contado_texto" | "diferencia_texto"> {
    abierto: boolean;
    diferencia: number | null;
    efectivo: CashCutLine[];
    otros: CashCutLine[];
    retiros: Texts<"fecha" | "hora" | "quien" | "monto_texto" | "motivo" | "autorizo">[];
    ajustes?: ActionLogRow[];
}

interface CashCutsPage {
    en_curso: CashCut | null;
    nota: string;
    cerrados: (Numbers<"id" | "diferencia"> &
        Texts<"abrio" | "cierre" | "cerro" | "contado_texto" | "diferencia_texto"> &
        Flags<"con_ajustes">)[];
}

type DueCounts = Numbers<"vencidos" | "por_vencer" | "dias">;
type LayawayView = Numbers<"id"> &
    Texts<"cliente" | "telefono" | "registro" | "prendas" | "creado" | "limite" | "huella"> &
    Texts<"total_texto" | "abonado_texto" | "saldo_texto" | "estado" | "estado_texto" | "estado_base">;

interface LayawaysPage {
    solo_mios: boolean;
    avisos: DueCounts;
    lista: LayawayView[];
}

interface LayawayDetail {
    apartado: LayawayView;
    renglones: [descripcion: string, piezas: number, precio: string][];
    abonos: Texts<"fecha" | "hora" | "quien" | "tipo" | "forma" | "monto_texto">[];
    importado_texto: string | null;
}

interface CustomersWalletPage extends Numbers<"total" | "con_monedero"> {
    regla: string;
    lista: (Numbers<"id" | "compras"> & Texts<"nombre" | "telefono" | "monedero_texto" | "comprado_texto">)[];
}

interface CustomerWalletDetail extends Texts<"nombre" | "telefono" | "monedero_texto" | "comprado_texto" | "falta"> {
    compras: (Numbers<"id"> & Texts<"fecha" | "tipo" | "total_texto" | "monedero_texto"> & Flags<"cancelada">)[];
    movimientos: (Texts<"fecha" | "que" | "cantidad_texto"> & Flags<"suma">)[];
}

type MonthSummary = Numbers<
    "vendido" | "tarjeta_transferencia" | "pacas" | "pacas_n" | "sueldos" | "apartar" | "queda"
> &
    Numbers<"imss" | "isn" | "iva" | "tasa_isr_milesimas"> & { isr: number | null };

interface PayrollPage extends MonthSummary {
    regimen: string;
    pendientes: (Texts<"nombre" | "dia"> & Numbers<"total"> & Flags<"atrasado">)[];
    empleadas: (Texts<"nombre"> & Numbers<"extra_semana" | "tope">)[];
}

type Notice = Numbers<"id"> &
    Texts<"fecha" | "hora" | "de" | "texto"> &
    MaybeTexts<"visto_por" | "visto_hora"> &
    Flags<"alerta" | "vencida" | "yo_visto">;
type PermissionRequest = Numbers<"id"> & Texts<"de" | "que" | "hora" | "autorizo"> & Flags<"activo">;
