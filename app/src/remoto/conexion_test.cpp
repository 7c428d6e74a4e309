/*
 * Checks what the connection file accepts, what is written to it, and that a sealed secret opens
 * only for the user who sealed it. Each test works in temporary folders and begins as "rosa";
 * `become` switches users by pretending another home folder, which is where the sealing key is
 * kept.
 */
#include "comun/archivos.h"
#include "plataforma/maquina.h"
#include "pruebas/mundo/carpeta.h"
#include "remoto/conexion.h"

#include <gtest/gtest.h>

namespace tendora {
namespace {

namespace fs = std::filesystem;

class ConnectionFile : public testing::Test {
protected:
    ConnectionFile() { become("rosa"); }
    // The pretended machine outlives the fixture unless it is removed, and would reach later
    // tests.
    ~ConnectionFile() override { set_machine_for_tests(std::nullopt); }

    void become(const char* user) { set_machine_for_tests(PretendedMachine{{{"HOME", homes / user}}}); }

    std::optional<RemoteConfig> read(std::string_view text)
    {
        write_file(file, text).value();
        return read_remote_config(data);
    }

    TestFolder homes;
    TestFolder folder;
    // Declared after `folder`, and `data` after `file`, as each is built from the one before.
    const fs::path file = folder / "conectado.txt";
    const fs::path data = file.parent_path();
};

TEST_F(ConnectionFile, TheFirstAddressAndTheLastKeyCount)
{
    EXPECT_FALSE(read_remote_config(data));
    EXPECT_FALSE(read("# nada\n\ncf_id=a\n"));
    // The address is good, but "\xff" is not UTF-8 and spoils the file.
    EXPECT_FALSE(read("tienda.mx\n\xff"));
    // The indented remark is skipped, "otra.mx" comes too late, and the id 'b' replaces "a"
    // without its quotes.
    EXPECT_EQ(read(" # hola\r\ncf_id=a\r\n  tienda.mx/ \r\notra.mx\ncf_id= 'b'\ncf_secret=Client Secret: claro"),
              (RemoteConfig{"https://tienda.mx", "b", "claro"}));
}

TEST_F(ConnectionFile, WithoutAnIdNoKeyIsWritten)
{
    ASSERT_TRUE(write_remote_config(data, {" http://localhost:8// ", " ", "secreto"}));
    EXPECT_EQ(read_file(file), "# Esta computadora NO es la caja del negocio: solo se conecta a ella.\n"
                               "# Para volverla caja, borra este archivo.\nhttp://localhost:8\n");
    // The folder does not exist, so the write must report failure.
    EXPECT_FALSE(write_remote_config(data / "falta", {"tienda.mx"}));
}

TEST_F(ConnectionFile, OnlyWhoWroteTheSecretReadsIt)
{
    // Labels in mixed case, quotes, a line end and a no-break space, as a paste may bring them;
    // `clean` is what must be left.
    const RemoteConfig pasted{"tienda.mx", "CF-Access-Client-Id: a1.access",
                              " client SECRET: \"muy\u00a0secreto\"\n"};
    const RemoteConfig clean{"https://tienda.mx", "a1.access", "muysecreto"};
    ASSERT_TRUE(write_remote_config(data, pasted));
    const std::string text = read_file(file).value();
    EXPECT_FALSE(text.contains("secreto"));
    EXPECT_EQ(read_remote_config(data), clean);
    EXPECT_EQ(fs::status(homes / "rosa/.config/tendora/llave").permissions(),
              fs::perms::owner_read | fs::perms::owner_write);

    // The same values sealed again must give other text, yet the first text must still open with
    // the same key.
    ASSERT_TRUE(write_remote_config(data, pasted));
    EXPECT_NE(read_file(file), text) << "a nonce served twice";
    EXPECT_EQ(read(text), clean) << "the key was made anew";

    // Alters one character inside the sealed secret, always to a different one, so that unsealing
    // has to fail.
    std::string changed = text;
    changed[text.size() - 30] = text[text.size() - 30] == 'A' ? 'B' : 'A';
    EXPECT_EQ(read(changed)->cf_secret, "");
    EXPECT_EQ(read("tienda.mx\ncf_secret=sellado:AAAA")->cf_secret, "");

    // Another home means another key: the address and id still read, the secret does not. It stays
    // closed after Ana has sealed one of her own.
    become("ana");
    EXPECT_EQ(read(text), (RemoteConfig{clean.url, clean.cf_id, ""}));
    ASSERT_TRUE(write_remote_config(data, {"tienda.mx", "a1", "suyo"}));
    EXPECT_EQ(read(text)->cf_secret, "");
}

} // namespace
} // namespace tendora
