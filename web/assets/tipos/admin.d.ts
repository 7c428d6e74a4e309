// What the administration's reads answer. Amounts are cents; days are "2026-03-05".

interface AdminCustomers {
    monedero_activo: boolean;
    total: number;
    clientes: (Numbers<"id" | "saldo" | "monedero" | "apartados"> &
        Texts<"nombre" | "telefono"> &
        MaybeTexts<"debe_desde">)[];
}

interface AdminCustomer
    extends
        Numbers<"id" | "limite" | "saldo" | "compras" | "monedero">,
        Texts<"nombre" | "telefono" | "direccion" | "notas"> {
    debe_desde: string | null;
    turno_abierto: boolean;
    mismo_telefono: Persona[];
    credito: (Texts<"fecha" | "que" | "forma" | "quien"> & Numbers<"cargo" | "abono">)[];
    movimientos_monedero: (Texts<"fecha" | "nota" | "quien" | "tipo"> & Numbers<"monto">)[];
}

type AdminCategory = Numbers<"id" | "precio" | "existencia" | "minimo"> &
    Texts<"nombre" | "letra" | "codigo"> &
    Flags<"activa" | "bajo">;

interface AdminCategories {
    categorias: AdminCategory[];
    automaticas: (Numbers<"id" | "importe" | "piezas" | "precio"> & Texts<"nombre">)[];
}

type StockEntry = Texts<"fecha" | "lote" | "nota" | "quien"> & Numbers<"costo" | "piezas">;

type AdminUser = Numbers<"id"> & Texts<"nombre" | "rol" | "tipo"> & Flags<"activo" | "hombre">;

type PeriodPay = Texts<"desde" | "hasta"> & Numbers<"base" | "extra_min" | "extra"> & Flags<"paso_tope" | "ya_pagado">;
type Pack = Numbers<"id" | "total" | "debe" | "piezas"> &
    Texts<"dia" | "nota" | "origen_texto" | "proveedor" | "quien">;
type AttendanceRow = Numbers<"usuario" | "debe"> & Texts<"nombre"> & Flags<"trabajo" | "diaria" | "pagado">;

interface Employee
    extends
        Numbers<"id" | "semanal" | "horas" | "dia_pago" | "minimo_diario" | "extra_semana" | "tope">,
        Texts<"nombre" | "frecuencia" | "inicio">,
        Flags<"imss" | "abajo_minimo"> {
    deuda: (Numbers<"total" | "periodos"> & Texts<"desde">) | null;
    proximo: PeriodPay & Texts<"dia">;
    aguinaldo: Numbers<"monto"> & Texts<"desde" | "hasta" | "nota">;
    vacaciones: Numbers<"monto"> & Texts<"nota">;
}

interface AdminPayroll extends Texts<"mes" | "hoy" | "regimen" | "regimen_nombre"> {
    turno_abierto: boolean;
    resumen: MonthSummary;
    personal: Employee[];
    sin_sueldo: (Persona & Texts<"tipo">)[];
    recordatorios: (PeriodPay & Numbers<"usuario"> & Texts<"nombre" | "dia"> & Flags<"atrasado">)[];
    asistencia_falta: string[];
    pacas_debe: Pack[];
    pacas_mes: Pack[];
    pagos_mes: (Texts<"nombre" | "tipo" | "desde" | "hasta" | "fecha" | "origen_texto" | "quien" | "nota"> &
        Numbers<"extra" | "descuentos" | "total">)[];
    extras_mes: (Numbers<"id" | "minutos" | "pago"> & Texts<"nombre" | "dia" | "nota">)[];
}

/** Without an open shift there is only `abierto`. */
interface AdminCash
    extends Numbers<"turno" | "inicial" | "efectivo" | "retiros" | "ingresos">, Texts<"abrio" | "desde"> {
    abierto: boolean;
    movimientos: (Numbers<"id" | "monto"> & Texts<"fecha" | "quien" | "tipo" | "nota" | "autorizo">)[];
}

interface AdminSettings {
    ajustes: Ajustes;
    respaldo_en: string | null;
    bitacora: Texts<"fecha" | "quien" | "accion" | "detalle">[];
}

type TrashRow = Numbers<"id"> & Texts<"que" | "fecha" | "quien" | "recupero" | "nota"> & MaybeTexts<"recuperado">;
