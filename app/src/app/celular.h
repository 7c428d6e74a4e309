/// The phones' page in the top bar: its address, or why there is none.
#pragma once

#include "estado/app.h"
#include "gui/region.h"

namespace tendora {

struct PageLabel {
    std::string text;
    std::string hint;
    bool is_failure = false;
};

/// A new address stands in full for a minute, and afterwards while it is pointed at.
std::optional<PageLabel> describe_page(App& app, Ui& ui);

float page_label_width(Ui& ui, const PageLabel& page);
void draw_page_label(App& app, Ui& ui, const PageLabel& page);

void stage_page_scenes(App& app);

} // namespace tendora
