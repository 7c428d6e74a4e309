/*
 * Checks who passes as an administrator on a freshly opened backend, and that a failed start of
 * the web part still leaves a working hub.
 */
#include "comun/archivos.h"
#include "pruebas/web/web.h"
#include "web_admin/arranque.h"
#include "web_admin/backend.h"

namespace tendora {
namespace {

using BackendStartTest = web::WebTest;

TEST_F(BackendStartTest, OnlyAnActiveAdministratorCounts)
{
    const auto backend = backends->open_backend(config.ruta_base).value();
    EXPECT_EQ(backends->schema_version(), read_user_version(db).value());
    EXPECT_TRUE(backend->is_admin(rosa.id));
    EXPECT_FALSE(backend->is_admin(ana.id));
    // An id without a user has to give false, not an error.
    EXPECT_FALSE(backend->is_admin(99));
    ASSERT_TRUE(db.run("UPDATE users SET active=0"));
    EXPECT_FALSE(backend->is_admin(rosa.id));
}

TEST_F(BackendStartTest, WithoutItsFolderTheWebPartDoesNotStartAndTheHubStillWorks)
{
    std::filesystem::remove_all(folder / "web");
    // A plain file under the folder's name keeps the folder from being created, which is the
    // failure wanted here.
    ASSERT_TRUE(write_file(folder / "web", "no es una carpeta"));
    const WebPart part = start_web_part(folder.path(), config.ruta_base);
    EXPECT_EQ(part.thread, nullptr);
    EXPECT_EQ(get_page_error(*part.hub), std::nullopt);
}

} // namespace
} // namespace tendora
