# The web app becomes part of the program: writes the table that web/rutas/archivos.h declares.

# Each file is served under its own name. A file may be the output of a custom command.
function(embed_assets room)
  set(names "")
  foreach(file ${ARGN})
    cmake_path(GET file FILENAME name)
    list(APPEND names ${name})
    set(file_of_${name} ${file})
  endforeach()
  list(SORT names)

  set(bytes "")
  set(rows "")
  foreach(name ${names})
    string(MAKE_C_IDENTIFIER "asset_${name}" symbol)
    string(APPEND bytes "__asm__(R\"(.pushsection .rodata\n${symbol}: .incbin \"${file_of_${name}}\"\n"
      "${symbol}_end: .popsection)\");\nextern \"C\" const char ${symbol}[], ${symbol}_end[];\n")
    string(APPEND rows "        {\"${name}\", {${symbol}, ${symbol}_end}},\n")
  endforeach()

  set(table ${CMAKE_BINARY_DIR}/assets.cpp)
  file(CONFIGURE OUTPUT ${table} @ONLY CONTENT [[
#include "web/rutas/archivos.h"

#include <vector>

@bytes@
std::span<const tendora::web::EmbeddedAsset> tendora::web::embedded_assets()
{
    static const auto& assets = *new std::vector<EmbeddedAsset>{
@rows@    };
    return assets;
}
]])
  set_source_files_properties(${table} PROPERTIES OBJECT_DEPENDS "${ARGN}")
  target_sources(${room} PRIVATE ${table})
endfunction()

include(${CMAKE_SOURCE_DIR}/web/assets/juntar.cmake)
embed_assets(web_rutas ${WEB_FILES})
