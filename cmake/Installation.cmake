# The build lays out a complete installation; tests, benchmarks and people run from it.
# data/ mirrors the root of that installation, file by file.
function(dorvel_ship)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR}/data ${CMAKE_SOURCE_DIR}/data/*)
  set(shipped "")
  foreach(file IN LISTS files)
    add_custom_command(OUTPUT ${DORVEL_INSTALL}/${file}
      COMMAND ${CMAKE_COMMAND} -E copy ${CMAKE_SOURCE_DIR}/data/${file} ${DORVEL_INSTALL}/${file}
      DEPENDS ${CMAKE_SOURCE_DIR}/data/${file} COMMENT "")
    list(APPEND shipped ${DORVEL_INSTALL}/${file})
  endforeach()
  file(GLOB headers CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/engine/api/*.h)
  foreach(header IN LISTS headers)
    get_filename_component(name ${header} NAME)
    add_custom_command(OUTPUT ${DORVEL_INSTALL}/include/${name}
      COMMAND ${CMAKE_COMMAND} -E copy ${header} ${DORVEL_INSTALL}/include/${name}
      DEPENDS ${header} COMMENT "")
    list(APPEND shipped ${DORVEL_INSTALL}/include/${name})
  endforeach()
  add_custom_target(installation_data ALL DEPENDS ${shipped})
  add_dependencies(installation installation_data)
endfunction()
dorvel_ship()
