/*
 * Puts the last user of the list into the editor when the scene TENDORA_USUARIO is wanted and the
 * list has users.
 */
#include "servicios/escenas.h"

#include "db/usuarios/usuarios.h"
#include "estado/usuarios.h"
#include "servicios/lectura.h"
#include "usuarios/pantalla.h"

namespace tendora {

void stage_users_scenes(App& app)
{
    if (const auto& users = look_up_quietly(app, list_users); scene_wanted("TENDORA_USUARIO") && !users.empty())
        app.users.editor = UserForm{.user = users.back()};
}

} // namespace tendora
