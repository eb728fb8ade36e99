# dorvel_library and dorvel_program: one call declares a folder's library or program, its unit
# tests and its benchmarks. What stands in the folder and its sub-folders belongs to it: NAME.cpp is source,
# NAME_test.cpp goes into <target>_tests, NAME_bench.cpp is a program of its own.
include(GoogleTest)
include(${CMAKE_CURRENT_LIST_DIR}/RoomFiles.cmake)
enable_testing()

set(DORVEL_INSTALL ${CMAKE_BINARY_DIR}/install)
set(DORVEL_PROGRAMS ${DORVEL_INSTALL}/bin/linux64)
set(DORVEL_LIBRARIES ${DORVEL_INSTALL}/lib/linux64)
set(DORVEL_TOOLS ${CMAKE_BINARY_DIR}/tools)  # programs that ./run finds, but which are no part of the product
# The leak check guesses where the thread variables of a plug-in lie, and at times crashes on a wrong guess.
set(DORVEL_TEST_ENVIRONMENT
  DORVEL=${DORVEL_INSTALL}
  DORVEL_SOURCE=${CMAKE_SOURCE_DIR}
  ASAN_OPTIONS=detect_stack_use_after_return=1:strict_string_checks=1:allocator_may_return_null=1:intercept_tls_get_addr=0
  UBSAN_OPTIONS=print_stacktrace=1
  TSAN_OPTIONS=second_deadlock_stack=1:allocator_may_return_null=1:suppressions=${CMAKE_SOURCE_DIR}/cmake/thread_sanitizer.txt)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)

# All that people run, without tests and benchmarks.
add_custom_target(installation)
set(DORVEL_INSTALLATION installation)  # what a room adds to; see cmake/Gui.cmake for the other one

# Most of a test's compile time goes into these headers, so they are compiled once for all tests.
set(DORVEL_TEST_HEADERS <gmock/gmock.h> <gtest/gtest.h> <algorithm> <array> <chrono> <filesystem> <fstream> <functional>
  <map> <memory> <optional> <set> <span> <sstream> <string> <thread> <vector>)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/TestHeaders.cpp CONTENT "int main() {}\n")
add_executable(TestHeaders EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/TestHeaders.cpp)
target_link_libraries(TestHeaders PRIVATE GTest::gmock Threads::Threads)
target_precompile_headers(TestHeaders PRIVATE ${DORVEL_TEST_HEADERS})
# Tests take half the time to compile without optimisation. What they test has it.
set(DORVEL_TEST_OPTIONS -O0 -U_FORTIFY_SOURCE)
target_compile_options(TestHeaders PRIVATE ${DORVEL_TEST_OPTIONS})
# Out of a precompiled header, g++ 12 may take the joining of two std::string for an overflow: these show, but end no build.
set(DORVEL_PRECOMPILED_OPTIONS -Wno-error=array-bounds -Wno-error=restrict -Wno-error=stringop-overflow -Wno-error=stringop-overread)

# dorvel_library(NAME [STATIC | HEADERS | PLUGIN <company>/<folder>]
#   [USES library…]      libraries of this system whose headers the folder may include
#   [LINKS target…]      outside libraries
#   [SOURCES file…]      only these, where a folder holds more than one library
#   [TESTS_SEE_INSIDE]   tests are linked with the objects, so they reach what isn't exported;
#                        not for libraries that other libraries of the same test load too
#   [TESTS_USE library…] further libraries for the tests and benchmarks
#   [AUTOMOC]            sources and tests hold Qt classes
#   [PRECOMPILE <header>…] heavy outside headers that most sources and tests include)
# Others can link with what is marked with DORVEL_API (platform/Export.h) only, and so can tests.
function(dorvel_library name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "STATIC;HEADERS;TESTS_SEE_INSIDE;AUTOMOC" "PLUGIN"
    "USES;LINKS;SOURCES;TESTS_USE;PRECOMPILE")
  set(CMAKE_AUTOMOC ${arg_AUTOMOC})
  dorvel_sources(sources "${arg_SOURCES}")
  if(arg_HEADERS)
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} INTERFACE ${arg_USES} ${arg_LINKS})
  else()
    add_library(${name}_objects OBJECT ${sources})
    target_include_directories(${name}_objects PUBLIC ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name}_objects PUBLIC ${arg_USES} ${arg_LINKS})
    if(arg_PRECOMPILE)
      target_precompile_headers(${name}_objects PRIVATE ${arg_PRECOMPILE})
      target_compile_options(${name}_objects PRIVATE ${DORVEL_PRECOMPILED_OPTIONS})
    endif()
    if(arg_STATIC)
      add_library(${name} STATIC)
    elseif(arg_PLUGIN)
      add_library(${name} MODULE)
      get_filename_component(plugin_name ${arg_PLUGIN} NAME)
      set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${plugin_name}
        LIBRARY_OUTPUT_DIRECTORY ${DORVEL_LIBRARIES}/plugins/${arg_PLUGIN})
    else()
      add_library(${name} SHARED)
      set_target_properties(${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${DORVEL_LIBRARIES})
    endif()
    target_link_libraries(${name} PUBLIC ${name}_objects)
    if(NOT arg_STATIC)
      add_dependencies(${DORVEL_INSTALLATION} ${name})
    endif()
  endif()
  dorvel_check_includes(${name} "${arg_USES}")
  if(arg_HEADERS OR NOT (arg_TESTS_SEE_INSIDE OR arg_PLUGIN))
    set(tested ${name})
  else()
    set(tested ${name}_objects)
  endif()
  dorvel_tests(${name} "${tested};${arg_TESTS_USE}" ${arg_PRECOMPILE})
endfunction()

# dorvel_program(NAME [USES …] [LINKS …] [SOURCES …] [TESTS_USE …] [AUTOMOC] [TOOL | NOT_INSTALLED])
# A source called main.cpp is left out of the program's tests. A TOOL, such as an example, isn't installed, but ./run
# builds and finds it.
function(dorvel_program name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "TOOL;NOT_INSTALLED;AUTOMOC" "" "USES;LINKS;SOURCES;TESTS_USE")
  set(CMAKE_AUTOMOC ${arg_AUTOMOC})
  dorvel_sources(sources "${arg_SOURCES}")
  set(main ${sources})
  list(FILTER main INCLUDE REGEX "(^|/)main\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "(^|/)main\\.cpp$")
  if(sources)
    add_library(${name}_objects OBJECT ${sources})
  else()
    add_library(${name}_objects INTERFACE)
  endif()
  set(scope PUBLIC)
  if(NOT sources)
    set(scope INTERFACE)
  endif()
  target_include_directories(${name}_objects ${scope} ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name}_objects ${scope} ${arg_USES} ${arg_LINKS})
  add_executable(${name} ${main})
  target_link_libraries(${name} PRIVATE ${name}_objects)
  if(arg_TOOL)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${DORVEL_TOOLS})
    add_dependencies(${DORVEL_INSTALLATION} ${name})
  elseif(NOT arg_NOT_INSTALLED)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${DORVEL_PROGRAMS})
    add_dependencies(${DORVEL_INSTALLATION} ${name})
  endif()
  dorvel_check_includes(${name} "${arg_USES}")
  dorvel_tests(${name} "${name}_objects;${arg_TESTS_USE}")
endfunction()

# The files of the present room whose names match the pattern.
function(dorvel_files_here result pattern)
  dorvel_room_files(files ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS)
  list(FILTER files INCLUDE REGEX "${pattern}")
  set(${result} ${files} PARENT_SCOPE)
endfunction()

function(dorvel_sources result given)
  if(given)
    set(sources ${given})
  else()
    dorvel_files_here(sources "\\.(cpp|c)$")
    list(FILTER sources EXCLUDE REGEX "_(test|bench)\\.(cpp|c)$")
  endif()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# Unit tests and benchmarks of the folder; they may use everything that the library uses. Further arguments are
# headers to precompile beside those of all tests.
function(dorvel_tests name libraries)
  dorvel_files_here(tests "_test\\.cpp$")
  dorvel_files_here(benches "_bench\\.cpp$")
  get_property(taken DIRECTORY PROPERTY DORVEL_TESTS_TAKEN)
  if(taken)
    return()
  endif()
  set_property(DIRECTORY PROPERTY DORVEL_TESTS_TAKEN ON)
  if(tests)
    add_executable(${name}_tests ${tests})
    target_link_libraries(${name}_tests PRIVATE ${libraries} GTest::gmock GTest::gtest_main Threads::Threads)
    if(ARGN OR CMAKE_AUTOMOC)  # Qt asks for other compiler options than the shared header was made with
      target_precompile_headers(${name}_tests PRIVATE ${DORVEL_TEST_HEADERS} ${ARGN})
    else()
      target_precompile_headers(${name}_tests REUSE_FROM TestHeaders)
    endif()
    target_compile_options(${name}_tests PRIVATE ${DORVEL_TEST_OPTIONS})
    dorvel_discover_tests(${name}_tests)
  endif()
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  foreach(bench IN LISTS benches)
    get_filename_component(program ${bench} NAME_WE)
    add_executable(${program} ${bench})
    target_link_libraries(${program} PRIVATE ${libraries} BenchmarkMain Threads::Threads)
    set_target_properties(${program} PROPERTIES
      RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/benchmarks/${folder})
  endforeach()
endfunction()

function(dorvel_discover_tests target)
  gtest_discover_tests(${target} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 PROPERTIES TIMEOUT 300)
  # gtest_discover_tests cuts a property that is a list after its first element.
  set(environment ${CMAKE_CURRENT_BINARY_DIR}/${target}_environment.cmake)
  file(CONFIGURE OUTPUT ${environment} @ONLY CONTENT [[
if(@target@_TESTS)
  set_tests_properties(${@target@_TESTS} PROPERTIES ENVIRONMENT "@DORVEL_TEST_ENVIRONMENT@")
endif()
]])
  set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${environment})
endfunction()

# The build of a library fails when one of its files includes a header of a room it does not name.
function(dorvel_check_includes name uses)
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
  set_property(GLOBAL PROPERTY DORVEL_FOLDER_${name} ${folder})
  set(allowed ${folder})
  foreach(library IN LISTS uses)
    get_property(other GLOBAL PROPERTY DORVEL_FOLDER_${library})
    if(NOT other)
      message(FATAL_ERROR "${name} uses ${library}, which no room above it declares")
    endif()
    list(APPEND allowed ${other})
  endforeach()
  dorvel_files_here(files ".")
  list(FILTER files EXCLUDE REGEX "_(test|bench)\\.(cpp|c)$")
  list(JOIN allowed "," allowed)
  set(stamp ${CMAKE_CURRENT_BINARY_DIR}/${name}.includes)
  add_custom_command(OUTPUT ${stamp}
    COMMAND ${CMAKE_COMMAND} -DROOT=${CMAKE_SOURCE_DIR} -DFOLDER=${folder} -DALLOWED=${allowed} -DSTAMP=${stamp}
            -P ${CMAKE_SOURCE_DIR}/cmake/CheckIncludes.cmake
    DEPENDS ${files} ${CMAKE_SOURCE_DIR}/cmake/CheckIncludes.cmake
    COMMENT "Includes of ${folder}")
  add_custom_target(${name}_includes ALL DEPENDS ${stamp})
  add_dependencies(${name} ${name}_includes)
endfunction()
