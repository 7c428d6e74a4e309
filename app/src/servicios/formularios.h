/// The forms beside a list. A click on another row puts that one into the form at once.
#pragma once

#include "servicios/sesion.h"

#include <fmt/format.h>

#include <optional>
#include <utility>

namespace tendora {

/// Opens `next` in place of `open`. What was typed there and not saved is lost, and the bottom bar says so; returns
/// whether that happened.
template <class Form>
bool open_form(App& app, std::optional<Form>& open, Form next)
{
    const bool loses_text = open && open->has_unsaved();
    if (loses_text) {
        const auto& former = open->stored;
        set_status_error(app, former.id == 0 ? fmt::format("No se guardó {}.", Form::new_one)
                                             : fmt::format("No se guardó lo que escribiste de {}.", former.name));
    }
    open = std::move(next);
    return loses_text;
}

} // namespace tendora
