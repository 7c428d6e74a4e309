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

  # ccache doesn't see what the assembler reads: without this header it would hand back the files of an earlier build.
  set(sums ${CMAKE_BINARY_DIR}/assets_sums.h)
  add_custom_command(OUTPUT ${sums} DEPENDS ${ARGN} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E sha256sum ${ARGN} | sed "s,^,// ," > ${sums})

  set(table ${CMAKE_BINARY_DIR}/assets.cpp)
  file(CONFIGURE OUTPUT ${table} @ONLY CONTENT [[
#include "assets_sums.h"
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
  set_source_files_properties(${table} PROPERTIES OBJECT_DEPENDS ${sums})
  target_sources(${room} PRIVATE ${table})
endfunction()

include(${CMAKE_SOURCE_DIR}/web/assets/juntar.cmake)
embed_assets(web_rutas ${WEB_FILES})

# `./test web_app`. Only these need Node and Chromium.
if(TENDORA_TESTS)
  add_custom_target(web_app_test)
  add_dependencies(web_app_test tendora tendora_tienda)

  function(add_web_app_test name)
    add_test(NAME WebApp.${name} COMMAND ${ARGN} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}/web/assets)
    set_tests_properties(WebApp.${name} PROPERTIES LABELS web_app TIMEOUT 600
      ENVIRONMENT TENDORA_BUILD=${CMAKE_BINARY_DIR})
  endfunction()

  add_web_app_test(types npm run types)
  add_web_app_test(format npm run format-check)
  file(GLOB journeys CONFIGURE_DEPENDS web/assets/pruebas/*.test.js)
  foreach(journey ${journeys})
    get_filename_component(name ${journey} NAME_WE)
    add_web_app_test(${name} node --test-reporter=spec ${journey})
  endforeach()
endif()
