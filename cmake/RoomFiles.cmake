# The headers and sources of a room, relative to it: those of its folder and its sub-folders, but for rooms
# that lie inside it and for testing/. `watch` is CONFIGURE_DEPENDS or empty.
function(dorvel_room_files result folder watch)
  file(GLOB_RECURSE files ${watch} RELATIVE ${folder} ${folder}/*.h ${folder}/*.c ${folder}/*.cpp)
  file(GLOB_RECURSE inner_rooms RELATIVE ${folder} ${folder}/*/CMakeLists.txt)
  list(TRANSFORM inner_rooms REPLACE "CMakeLists.txt$" "")
  foreach(room IN LISTS inner_rooms)
    list(FILTER files EXCLUDE REGEX "^${room}")
  endforeach()
  list(FILTER files EXCLUDE REGEX "(^|/)testing/")
  set(${result} ${files} PARENT_SCOPE)
endfunction()
