#include "comun/archivos.h"
#include "db/inventario/inventario.h"
#include "db/pagos/sueldos.h"
#include "db/respaldos/copias.h"
#include "db/ventas/carrito.h"
#include "estado/clientes.h"
#include "estado/config.h"
#include "estado/pagos.h"
#include "estado/venta.h"
#include "plataforma/maquina.h"
#include "pruebas/mostrador/mostrador.h"
#include "pruebas/mundo/carpeta.h"
#include "servicios/respaldo.h"
#include "servicios/sesion.h"

#include <fstream>
#include <thread>

namespace tendora {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view lock_field = "Bloquear la caja si nadie la usa en (minutos, 0 = nunca)";

class SettingsTest : public TillTest {
protected:
    SettingsTest()
    {
        set_machine_for_tests(PretendedMachine{.environment = {{"HOME", folder.path()}}});
        app.data_dir = folder.path();
        show(Screen::Configuracion);
    }

    ~SettingsTest() override
    {
        wait_for_tasks();
        set_machine_for_tests({});
        set_file_dialog_for_tests({});
    }

    /// Only a store in a file is worked on in the background.
    void keep_the_shop_in_a_file()
    {
        ASSERT_TRUE(make_backup_file(app.db, folder / "tendora.db"));
        app.db = open_database(folder / "tendora.db").value();
        reload_settings(app);
        till.picture();
    }

    void wait_for(std::string_view text)
    {
        for (int tries = 0; tries < 2000 && (till.picture(), !till.shows_part(text)); ++tries)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        EXPECT_TRUE(till.shows_part(text)) << text << " is not in\n" << till.everything();
    }

    void choose_backup(const fs::path& file)
    {
        set_file_dialog_for_tests([file](const FileQuestion&) { return ChosenFile(file); });
        till.click("Elegir otro archivo…");
    }

    void enter_pin(std::string_view pin)
    {
        wait_for("última venta");
        till.fill("NIP", pin);
        till.press(Key::enter);
    }

    std::string setting(std::string_view key) { return get_setting(app.db, key).value(); }

    TestFolder folder;
};

TEST_F(SettingsTest, TheFieldsOfAllTabsAreSavedTogetherOrNotAtAll)
{
    till.fill("Nombre del negocio", " Novedades Lupita ");
    till.fill(lock_field, "241");
    till.click("80 mm");
    till.click("Permisos y avisos");
    till.click("Ver reportes");
    till.click("Todos necesitan el NIP de administración");
    till.fill("Se gana", "$1,250.5");
    till.click("Guardar");
    EXPECT_TRUE(till.shows("Minutos para bloquear la caja: escribe un número de 0 a 240.")) << till.everything();
    EXPECT_EQ(app.db.value<int>("SELECT COUNT(*) FROM settings WHERE key<>'printer' AND key<>'nombres_propios'"),
              0);

    ASSERT_TRUE(set_setting(app.db, "credit_days", "45")); // elsewhere, while the form is open
    till.click("General");
    EXPECT_FALSE(till.shows_part("escribe un número")) << "it answered the button of another tab";
    EXPECT_TRUE(till.shows("Hay cambios sin guardar."));
    till.fill(lock_field, "10");
    till.click("Guardar");
    EXPECT_EQ(app.settings.business_name, "Novedades Lupita");
    EXPECT_EQ(app.settings.lock_minutes, 10);
    EXPECT_EQ(app.settings.paper_chars, 48);
    EXPECT_EQ(setting("perm_reports"), "1");
    EXPECT_EQ(setting("withdraw_policy"), "autorizacion");
    EXPECT_EQ(setting("wallet_reward"), "1250.50");
    EXPECT_EQ(setting("credit_days"), "45");
    ASSERT_EQ(audited("configuracion").size(), 1);
    EXPECT_EQ(std::ranges::count(audited("configuracion")[0], ','), 24) << "but two that were so already";
    EXPECT_FALSE(till.shows("Hay cambios sin guardar."));
}

TEST_F(SettingsTest, AnEmployeeNeedsAnAuthorizationAndFindsNothingThatWasLeftTyped)
{
    till.fill("Nombre del negocio", "A medias");
    begin_shift();
    log_in(ana);
    show(Screen::Configuracion);
    EXPECT_TRUE(till.shows("Cambiar mi NIP"));
    EXPECT_FALSE(till.shows("General"));
    till.click("Entrar con autorización");
    till.type(everybodys_pin);
    till.press(Key::enter);
    till.click("Guardar");
    EXPECT_EQ(setting("business_name"), "Tendora");
    EXPECT_EQ(app.db.value<Id>("SELECT user_id FROM audit WHERE action='configuracion'"), rosa.id);
}

TEST_F(SettingsTest, PrinterAndDrawerAreTriedAsTheFieldsSay)
{
    till.fill("Pie del ticket", "Vuelva pronto");
    till.click("Probar impresora");
    EXPECT_TRUE(printer.printed("PRUEBA DE IMPRESORA") && printer.printed("Vuelva pronto"));
    till.click("Probar cajón");
    EXPECT_EQ(printer.pulses, 1);
    EXPECT_EQ(audited("abrir_cajon"), Texts{"Prueba desde Configuración"});
}

TEST_F(SettingsTest, ASecondComputerSavesOnlyWhatWasChangedOnIt)
{
    ASSERT_TRUE(set_setting(app.db, "print_ticket", "0"));
    ASSERT_TRUE(make_backup_file(app.db, folder / "copia.db"));
    app.db = open_received_copy(read_file(folder / "copia.db").value(), [](Db&) { return Result<void>(); }).value();
    app.settings.lock_minutes = 0;
    till.picture();
    EXPECT_EQ(till.field(lock_field)->text, "45");
    EXPECT_FALSE(till.shows("Impresora de tickets") || till.shows_part("Imprimir ticket"));
    till.fill("Nombre del negocio", "Lupita");
    till.click("Guardar");
    EXPECT_EQ(audited("configuracion"), Texts{"business_name"});
    EXPECT_EQ(app.settings.lock_minutes, 0);
    till.click("Respaldos");
    EXPECT_FALSE(till.shows("Restaurar un respaldo") || till.shows("Se guardan en") || till.shows("Guardar") ||
                 till.shows("Respaldo a mano"));
}

TEST_F(SettingsTest, ALetterBelongsToOneCategory)
{
    add_category("Blusa", 150'00);
    till.click("Categorías");
    till.fill("Blusa", "B");
    till.click("Guardar letras");
    till.fill("Nombre", "Bolsa");
    till.fill("Precio", "90");
    for (const auto& [letter, refusal] : {std::pair{"b", "La letra «b» ya es de Blusa."}, {"x", "la x se usa"}}) {
        till.fill("Letra", letter);
        till.click("Crear categoría");
        EXPECT_TRUE(till.shows_part(refusal)) << till.everything();
    }
    till.fill("Letra", "o");
    till.click("Crear categoría");
    till.fill("Bolsa", "b");
    till.click("Guardar letras");
    EXPECT_TRUE(till.shows("La letra \"b\" está repetida."));
    EXPECT_EQ(app.db.values<std::string>("SELECT name||letter FROM categories ORDER BY id"),
              (Texts{"Blusab", "Bolsao"}));
}

TEST_F(SettingsTest, AWageIsSetInItsWindow)
{
    till.click("Sueldos");
    till.click("Editar", 1);
    EXPECT_TRUE(till.shows("Sueldo de Ana"));
    till.fill(0, "2800");
    till.click("Guardar sueldo");
    EXPECT_FALSE(app.modal.is_open());
    EXPECT_TRUE(till.shows("$2,800.00"));
    EXPECT_EQ(get_pay_profile(app.db, ana.id)->weekly, 2'800'00);
}

TEST_F(SettingsTest, AFileIsFoundOrDroppedAndImportedOnce)
{
    keep_the_shop_in_a_file();
    till.click("Importar");
    till.click("Buscar archivos");
    EXPECT_TRUE(till.shows_part("No hay archivos para importar"));
    fs::create_directory(folder / "Descargas");
    const fs::path sheet = folder / "Descargas/clientes.csv";
    std::ofstream(sheet) << "Nombre,Teléfono,Saldo\nMarta Ruiz,6141234567,250\n,,5\n";
    till.click("Buscar archivos");
    till.click("clientes.csv");
    EXPECT_TRUE(till.shows("Elige qué contiene el archivo."));
    till.click("Detectar solo");
    till.click("Importar archivo");
    wait_for("Clientes y créditos: 1 nuevos, 0 ya existían y no se cambiaron, 1 filas omitidas");

    show(Screen::Caja);
    till.drop_files({folder / "no está.OLM", sheet});
    EXPECT_FALSE(till.shows("Importación terminada."));
    EXPECT_TRUE(till.shows_part("Un respaldo de Olmeda")) << till.everything();
    till.click("Importar archivo");
    wait_for("No se");

    till.drop_files({sheet});
    EXPECT_TRUE(till.shows("Elige qué contiene el archivo."));
    till.click("Clientes y créditos");
    till.click("Importar archivo");
    wait_for("0 nuevos, 1 ya existían y no se cambiaron");

    till.drop_files({"app/src/db/importar/muestras/respaldo.olm"});
    till.click("Importar archivo");
    wait_for("Respaldo de Olmeda. Clientes: 2 nuevos");
    EXPECT_EQ(app.db.value<int>("SELECT COUNT(*) FROM layaways"), 1);
}

TEST_F(SettingsTest, AnImportSaysWhatItDidNotFind)
{
    keep_the_shop_in_a_file();
    const auto import = [&](std::string_view text) {
        ASSERT_TRUE(write_file(folder / "clientes.csv", text));
        till.drop_files({folder / "clientes.csv"});
        till.click("Clientes y créditos");
        till.click("Importar archivo");
        wait_for("Clientes y créditos: ");
    };
    import("Clientes, saldos\nNombre;Apellido;Teléfono\nMarta;Ruiz;6141234567\n");
    EXPECT_TRUE(till.shows_part("No se importó ninguna deuda: no encontré una columna con lo que deben."));
    import("Nombre,Saldo\nTOTAL,5\n");
    EXPECT_TRUE(till.shows("No se importó nada."));
    EXPECT_EQ(app.db.values<std::string>("SELECT name FROM customers"), Texts{"Marta Ruiz"});
    till.fill("Archivo", "otro.csv");
    EXPECT_FALSE(till.shows("No se importó nada."));
}

TEST_F(SettingsTest, AFolderThatIsAddedGetsTheDaysCopy)
{
    fs::create_directory(folder / "Dropbox");
    keep_the_shop_in_a_file();
    till.click("Respaldos");
    wait_for("Guardar también en Dropbox");
    till.click("Guardar también en Dropbox");
    EXPECT_FALSE(till.shows("Guardar también en Dropbox"));
    till.fill("Otra carpeta", "usb");
    till.click("Agregar");
    EXPECT_TRUE(till.shows_part("ruta completa"));
    till.click("Guardar");
    EXPECT_TRUE(audited("configuracion").empty());
    till.fill("Otra carpeta", (folder / "usb").string());
    till.click("Guardar"); // without "Agregar"
    wait_for("Último respaldo");
    wait_for("Restaurar");
    EXPECT_EQ(list_backups(app.settings.backup_dirs, describe_backup_place).size(), 3);
}

TEST_F(SettingsTest, ARestoreAsksForThePinAndEndsTheSession)
{
    keep_the_shop_in_a_file();
    till.click("Respaldos");
    ASSERT_TRUE(save_draft(app.db, format_draft({{new_cart_line({}, "Vendida hace mucho", 80'00)}})));
    till.click("Hacer respaldo ahora");
    wait_for("(hecho a mano)");
    ASSERT_TRUE(set_setting(app.db, "business_name", "La de después"));
    reload_settings(app);
    begin_shift();

    till.click("Restaurar");
    enter_pin("999999");
    EXPECT_TRUE(till.shows("El NIP de autorización no es correcto."));
    enter_pin(everybodys_pin);
    EXPECT_FALSE(till.shows("Cobrar")) << "nothing else can be done";
    wait_for("antes_de_restaurar_");
    till.press(Key::enter);
    EXPECT_TRUE(till.shows("Rosa") && !app.user) << till.everything();
    EXPECT_EQ(app.settings.business_name, "Tendora");
    EXPECT_FALSE(app.shift);
    EXPECT_FALSE(load_draft(app.db)->contains("Vendida hace mucho"));
    wait_for_tasks();
    Db days_copy = open_database_for_reading(folder / ("respaldos/tendora_" + today_text() + ".db")).value();
    EXPECT_EQ(get_setting(days_copy, "business_name"), "Tendora");
}

TEST_F(SettingsTest, AfterARestoreEverythingBeginsAnewButThePiecesOnTheCounter)
{
    const Id renamed = add_category("Gorra", 80'00);
    const Id same = add_category("Falda", 120'00);
    keep_the_shop_in_a_file();
    ASSERT_TRUE(make_backup_file(app.db, folder / "copia.db"));
    ASSERT_TRUE(app.db.run("UPDATE categories SET name='Blusa' WHERE id=?1", renamed));
    app.sale.cart.items = {new_cart_line(renamed, "Blusa", 80'00), new_cart_line(same, "Falda", 120'00)};
    app.customers.customer_form = CustomerForm{.id = 7};
    app.payments.pay_dialog = PayDialog{.user_id = ana.id};
    till.click("Respaldos");
    wait_for("No hay respaldos en las carpetas."); // it moves the button
    choose_backup(folder / "copia.db");
    wait_for("Sí, restaurar (Enter)");
    enter_pin(everybodys_pin);
    wait_for("antes_de_restaurar_");
    till.press(Key::enter);

    EXPECT_FALSE(app.customers.customer_form || app.payments.pay_dialog);
    const std::vector<SaleItem>& pieces = app.sale.cart.items;
    ASSERT_EQ(pieces.size(), 2u);
    EXPECT_EQ(pieces[0].category_id, std::nullopt) << "its number is another garment's now";
    EXPECT_EQ(pieces[1].category_id, same);
    EXPECT_EQ(load_draft(app.db), format_draft(app.sale.cart));
}

TEST_F(SettingsTest, ADamagedForeignOrNewerBackupIsRefused)
{
    keep_the_shop_in_a_file();
    const auto make_copy = [&](std::string_view name, const char* change) {
        EXPECT_TRUE(make_backup_file(app.db, folder / name));
        EXPECT_TRUE(open_database(folder / name)->run(change));
        return folder / name;
    };
    const fs::path foreign = make_copy("ajeno.db", "DROP TABLE sales");
    const fs::path newer = make_copy("nuevo.db", "PRAGMA user_version=99");
    const fs::path damaged = make_copy("roto.db", "VACUUM");
    fs::resize_file(damaged, fs::file_size(damaged) / 2);
    add_category("Blusa", 150'00);

    till.click("Respaldos");
    wait_for("No hay respaldos en las carpetas.");
    for (const auto& [file, refusal] : {std::pair{damaged, "está dañado"},
                                        {foreign, "no es un respaldo de Tendora"},
                                        {newer, "una versión más nueva"}}) {
        choose_backup(file);
        wait_for(refusal);
        EXPECT_FALSE(till.shows("Sí, restaurar (Enter)"));
        till.press(Key::esc);
    }
    EXPECT_EQ(app.user, rosa);
    EXPECT_EQ(list_categories(app.db, true)->size(), 1);
}

} // namespace
} // namespace tendora
