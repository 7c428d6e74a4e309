/*
 * Pins down how request bodies are read and which status a bad one gets. Each text given to
 * `reread` is both read into a record and merely checked, and the two ways must report the same
 * fault. A record that was read is written out again for comparison, so defaults and field order
 * show; a malformed text counts as 400 and a well-formed one that does not fit the record as 422.
 */
#include "web/acciones/pedidos.h"

#include <gtest/gtest.h>

namespace tendora::web {
namespace {

/// The record written again, or the status that its refusal gets.
template <class T>
std::string reread(std::string_view text)
{
    const auto record = read_json<T>(text);
    T checked{};
    // The last argument asks for a check alone. An absent fault and a successful read both become
    // an empty text, so one comparison also catches the case where only one of them refuses.
    const auto fault = detail::read_into(detail::slot_of(checked), text, true);
    EXPECT_EQ(fault ? fault->path + fault->reason : "", record ? "" : record.error().path + record.error().reason);
    return record ? write_json(*record) : record.error().malformed ? "400" : "422";
}

TEST(Bodies, AnActionIsReadStrictly)
{
    const std::string least = R"({"tipo":"t","id":0,"huella":"","motivo":"","confirmar":false,"nueva":null,)"
                              R"("monto":null,"nip":null,"forma":null,"devolver":null})";
    const std::string whole =
        R"({"tipo":"ñ\"\n","id":-3,"huella":"h","motivo":"m","confirmar":true,)"
        R"("nueva":9223372036854775807,"monto":"1,250.50","nip":"007","forma":"f","devolver":false})";
    // Unknown names may repeat and differ by case ("Id"), while a known name given twice is 422.
    // The array form needs a value for each of the ten fields: nine give 422, eleven give 400.
    // Broken syntax wins over a wrong type, so `{"tipo":1,` is 400 although the type fault comes
    // first.
    const std::pair<std::string, std::string> cases[]{
        {whole, whole},
        {" {\"t\\u0069po\":\"t\",\"monto\":null,\"Id\":[{\"id\":1.5}],\"Id\":2}\r\n", least},
        {R"(["t",0,"","",false,null,null,null,null,null])", least},
        {R"(["t",0,"","",false,null,null,null,null])", "422"},
        {R"(["t",0,"","",false,null,null,null,null,null,1])", "400"},
        {"{}", "422"},
        {"null", "422"},
        {R"({"tipo":"t","nip":1234})", "422"},
        {R"({"tipo":"t","huella":null})", "422"},
        {R"({"tipo":"t","id":7.0})", "422"},
        {R"({"tipo":"t","id":7e0})", "422"},
        {R"({"tipo":"t","id":"7"})", "422"},
        {R"({"tipo":"t","id":[7]})", "422"},
        {R"({"tipo":"t","id":9223372036854775808})", "422"},
        {R"({"tipo":"t","id":-9223372036854775809})", "422"},
        {R"({"tipo":"t","confirmar":1})", "422"},
        {R"({"tipo":"t","nip":null,"nip":"1"})", "422"},
        {R"({"tipo":1,)", "400"},
        {R"({"tipo":"t"} x)", "400"},
        {std::string(R"({"tipo":"t"})") + '\0', "400"},
        {"\xEF\xBB\xBF{\"tipo\":\"t\"}", "400"},
        {"{\"tipo\":\"\xff\"}", "400"},
        {R"({"tipo":"\ud800"})", "400"},
        {"", "400"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(reread<Pedido>(text), expected) << text;
}

TEST(Bodies, WhatIsOnlyCheckedIsNotKept)
{
    PedidoAdmin body;
    EXPECT_FALSE(detail::read_into(detail::slot_of(body), R"({"datos":[[],{"a":[1]},[]]})", true));
    // The three elements are walked through, yet the array stays empty.
    EXPECT_EQ(body.datos, Json::array());
    PedidoCobro order;
    EXPECT_FALSE(detail::read_into(detail::slot_of(order), R"({"lineas":[[1,2],[3,4],[5,6]]})", true));
    // Three lines are checked in the room of a single one.
    EXPECT_EQ(order.lineas.size(), 1u);
}

TEST(Bodies, ACardSaleHasLinesInEitherForm)
{
    // A line in array form is categoria, piezas, precio in that order; `[5,2]` leaves the price at
    // 0.
    EXPECT_EQ(
        reread<PedidoCobro>(R"({"lineas":[{"piezas":2},[5,2],[null,1,150]]})"),
        R"({"clave":"","lineas":[{"categoria":null,"piezas":2,"precio":0},{"categoria":5,"piezas":2,"precio":0},)"
        R"({"categoria":null,"piezas":1,"precio":150}],"telefono":"","nombre":"","total":0,"pagada":false})");
    for (const auto text : {R"(["",[],"","",0])", R"({"lineas":[[1,2,3,4]]})", R"({"lineas":{}})",
                            R"({"clave":""})", R"({"lineas":[],"lineas":[]})", R"({"lineas":[null]})"})
        EXPECT_EQ(reread<PedidoCobro>(text), "422") << text;

    // Positions count from 0, so the second line is `lineas[1]`.
    const JsonFault fault = read_json<PedidoCobro>(R"({"lineas":[[1,1],{"categoria":1}]})").error();
    EXPECT_EQ(fault.path + ": " + fault.reason, "lineas[1]: missing field `piezas`");
}

TEST(Bodies, AnOperationsDataIsPassedOnAsItCameUpTo127Levels)
{
    EXPECT_EQ(reread<PedidoAdmin>("[]"), R"({"datos":null,"motivo":""})");
    // Names come out sorted, but 2.0 keeps its fraction and the largest unsigned 64-bit number
    // keeps every digit.
    EXPECT_EQ(reread<PedidoAdmin>(R"({"datos":{"z":[1,2.0,null,{"b":true}],"a":18446744073709551615}})"),
              R"({"datos":{"a":18446744073709551615,"z":[1,2.0,null,{"b":true}]},"motivo":""})");
    EXPECT_FALSE(read_json_value<LineaVenta>(Json{{"piezas", 2.0}}));
    EXPECT_EQ(format_json(to_json_value(ChargeResult{7, 150})), R"({"cliente":null,"ticket":7,"total":150})");

    // The object itself is one level, so 3 levels give two nested arrays inside it.
    const auto nested = [](std::string key, std::size_t levels) {
        return "{\"" + key + "\":" + std::string(levels - 1, '[') + std::string(levels - 1, ']') + "}";
    };
    EXPECT_TRUE(read_json<PedidoAdmin>(nested("datos", 127)));
    EXPECT_EQ(reread<PedidoAdmin>(nested("datos", 128)), "400");
    // The depth limit also holds below a name that the record does not have.
    EXPECT_EQ(reread<PedidoAdmin>(nested("otra", 100'000)), "400");
}

} // namespace
} // namespace tendora::web
