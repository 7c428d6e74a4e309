/// Everything a screen draws with. Where to look:
///   region.h   Ui: regions, tables, scrolling, painting, answering the pointer and the keys
///   text.h     label, link, separator, icons, framed
///   field.h    text_field
///   layers.h   modal, floating, drop_down
///   context.h  the clock, the focus, memory of widgets, the list of what was drawn
#pragma once

#include "gui/field.h"
#include "gui/layers.h"
#include "gui/region.h"
#include "gui/text.h"
#include "plataforma/fuentes.h"
