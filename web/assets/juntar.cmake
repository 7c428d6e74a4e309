# The twelve files of the web app, made from the small sources of this folder without any tool but CMake.
# Sets WEB_FILES to their paths.

if(CMAKE_SCRIPT_MODE_FILE)
  set(whole "")
  if(OUTPUT MATCHES "\\.js$")
    set(whole "\"use strict\";\n")
  endif()
  foreach(source ${SOURCES})
    file(READ ${source} text)
    string(APPEND whole "${text}\n")
  endforeach()
  file(WRITE ${OUTPUT} "${whole}")
  return()
endif()

set(WEB_FILES_DIR ${CMAKE_BINARY_DIR}/web_files)
set(WEB_FILES)

# Folder after folder, and within one by name.
function(join_web_file name)
  get_filename_component(extension ${name} LAST_EXT)
  set(sources)
  foreach(folder ${ARGN})
    file(GLOB found CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/${folder}/*${extension})
    list(APPEND sources ${found})
  endforeach()
  add_custom_command(OUTPUT ${WEB_FILES_DIR}/${name} DEPENDS ${sources} ${CMAKE_CURRENT_LIST_FILE} VERBATIM
    COMMAND ${CMAKE_COMMAND} -DOUTPUT=${WEB_FILES_DIR}/${name} "-DSOURCES=${sources}" -P ${CMAKE_CURRENT_LIST_FILE})
  set(WEB_FILES ${WEB_FILES} ${WEB_FILES_DIR}/${name} PARENT_SCOPE)
endfunction()

join_web_file(app.js base kit paginas avisos)
join_web_file(admin.js admin)
join_web_file(admin-pagos.js admin-pagos)
join_web_file(app.css base kit paginas avisos)
join_web_file(admin.css admin)

foreach(source index.html manifest.webmanifest sw.js
    iconos/icono.svg iconos/icono-180.png iconos/icono-192.png iconos/icono-512.png)
  get_filename_component(name ${source} NAME)
  add_custom_command(OUTPUT ${WEB_FILES_DIR}/${name} DEPENDS ${CMAKE_CURRENT_LIST_DIR}/${source} VERBATIM
    COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_CURRENT_LIST_DIR}/${source} ${WEB_FILES_DIR}/${name})
  list(APPEND WEB_FILES ${WEB_FILES_DIR}/${name})
endforeach()
