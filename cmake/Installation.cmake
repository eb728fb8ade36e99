# The build lays out a complete installation; tests, benchmarks and people run from it.
add_custom_target(installation_data ALL)
add_dependencies(installation installation_data)

# dorvel_ship(NAME FROM folder TO folder [PATTERN pattern] [EXCEPT regex])
# Copies the files of a folder of the tree and of its sub-folders into the installation.
function(dorvel_ship name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "FROM;TO;PATTERN;EXCEPT" "")
  if(NOT arg_PATTERN)
    set(arg_PATTERN *)
  endif()
  set(from ${CMAKE_SOURCE_DIR}/${arg_FROM})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${from} ${from}/${arg_PATTERN})
  if(arg_EXCEPT)
    list(FILTER files EXCLUDE REGEX "${arg_EXCEPT}")
  endif()
  set(shipped "")
  foreach(file IN LISTS files)
    cmake_path(SET copy NORMALIZE ${DORVEL_INSTALL}/${arg_TO}/${file})
    add_custom_command(OUTPUT ${copy} COMMAND ${CMAKE_COMMAND} -E copy ${from}/${file} ${copy} DEPENDS ${from}/${file} COMMENT "")
    list(APPEND shipped ${copy})
  endforeach()
  add_custom_target(installed_${name} DEPENDS ${shipped})
  add_dependencies(installation_data installed_${name})
endfunction()

dorvel_ship(data FROM data TO .)
dorvel_ship(interfaces FROM engine/api TO include PATTERN *.h)
dorvel_ship(host_interfaces FROM hostaccess/api TO include PATTERN *.h)
dorvel_ship(manual FROM docs TO share/docs)
# Without what only the build and the tests need. merge_memory stands on a library that isn't installed.
dorvel_ship(examples FROM examples TO share/examples
  EXCEPT "^merge_memory/|CMakeLists\\.txt$|_(test|bench)\\.cpp$|(^|/)[^./]+$|^with_board\\.sh$")
