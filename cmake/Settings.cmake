# Compiler settings that hold for every target.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_C_STANDARD 11)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Several libraries export the same names (an engine library and its remote client, every
# plug-in), so nothing leaves a library unless it is marked, and no symbol is unique per process.
set(CMAKE_C_VISIBILITY_PRESET hidden)
set(CMAKE_CXX_VISIBILITY_PRESET hidden)
set(CMAKE_VISIBILITY_INLINES_HIDDEN ON)
add_compile_options($<$<COMPILE_LANG_AND_ID:CXX,GNU>:-fno-gnu-unique>)

# Messages name their source file as it stands in the tree, also when ccache has made the path relative.
file(RELATIVE_PATH source_from_build ${CMAKE_BINARY_DIR} ${CMAKE_SOURCE_DIR})
add_compile_options(-Wall -Wextra
  -ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=${source_from_build}=)
# Later compilers warn of more, which must keep nobody from building.
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
  add_compile_options(-Werror)
endif()
# One level for all files of a build: g++ 12 crashes on a precompiled header that was made with another.
set(optimisation -O2)
set(debugging -g1)
if(CMAKE_BUILD_TYPE STREQUAL Debug)
  set(optimisation -O0)
  set(debugging -g)
endif()

set(DORVEL_SANITIZE "" CACHE STRING "Value of -fsanitize= for every target, empty for none")
if(DORVEL_SANITIZE)
  add_compile_options(-fsanitize=${DORVEL_SANITIZE} -fno-omit-frame-pointer)
  set(optimisation -O1)
  add_link_options(-fsanitize=${DORVEL_SANITIZE})
  # A read past the end of a span or view, which no sanitizer sees, ends the program.
  add_compile_definitions(_GLIBCXX_ASSERTIONS)
  if(DORVEL_SANITIZE MATCHES undefined)
    add_compile_options(-fno-sanitize-recover=undefined)
  endif()
endif()
foreach(language C CXX)
  set(CMAKE_${language}_FLAGS_RELWITHDEBINFO "${optimisation} ${debugging}")
  set(CMAKE_${language}_FLAGS_DEBUG "${optimisation} ${debugging}")
endforeach()

# The server faces the network, and every program reads files that others made.
if(NOT DORVEL_SANITIZE AND NOT CMAKE_BUILD_TYPE STREQUAL Debug)
  add_compile_options(-fstack-protector-strong -U_FORTIFY_SOURCE -D_FORTIFY_SOURCE=2)
  add_link_options(-Wl,-z,relro,-z,now)
endif()

find_program(DORVEL_CCACHE ccache)
if(DORVEL_CCACHE)
  # The sloppiness and the option let ccache keep what is compiled with a precompiled header, and its cache of inodes
  # saves it from reading those hundred megabytes for each file.
  set(launcher env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${DORVEL_CCACHE})
  add_compile_options($<$<COMPILE_LANG_AND_ID:CXX,GNU>:-fpch-preprocess>)
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()

find_program(DORVEL_MOLD mold)
find_program(DORVEL_LLD ld.lld)
if(DORVEL_MOLD)
  add_link_options(-fuse-ld=mold)
elseif(DORVEL_LLD)
  add_link_options(-fuse-ld=lld)
endif()
add_link_options(-Wl,--no-undefined -Wl,--as-needed -Wl,-Bsymbolic-functions)
if(DORVEL_SANITIZE)
  # The sanitizers' run-time functions come from the program, not from the library.
  add_link_options(-Wl,-z,undefs)
endif()
