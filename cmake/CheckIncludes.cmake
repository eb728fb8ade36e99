# Refuses includes that cross a border between rooms:
#   a header of a library that this one doesn't name, or of another library's detail/;
#   a system header for a service that platform/ offers.
# Called with ROOT, FOLDER, ALLOWED (folders, by commas) and STAMP.
cmake_minimum_required(VERSION 3.25)
string(REPLACE "," ";" ALLOWED "${ALLOWED}")
set(platform_only
  dlfcn.h spawn.h termios.h netdb.h poll.h semaphore.h libusb.h sys/socket.h sys/un.h sys/mman.h sys/wait.h
  sys/inotify.h sys/eventfd.h sys/file.h netinet/in.h netinet/tcp.h arpa/inet.h linux/ppdev.h)

file(GLOB files RELATIVE ${ROOT} ${ROOT}/${FOLDER}/*.h ${ROOT}/${FOLDER}/*.c ${ROOT}/${FOLDER}/*.cpp
  ${ROOT}/${FOLDER}/detail/*.h ${ROOT}/${FOLDER}/detail/*.cpp)
set(refused "")
foreach(file IN LISTS files)
  if(file MATCHES "_(test|bench)\\.(cpp|c)$")
    continue()
  endif()
  file(STRINGS ${ROOT}/${file} lines REGEX "^[ \t]*#[ \t]*include")
  foreach(line IN LISTS lines)
    string(REGEX REPLACE "^[^<\"]*[<\"]([^>\"]+).*" "\\1" header "${line}")
    get_filename_component(from ${header} DIRECTORY)
    if(line MATCHES "\"" OR EXISTS ${ROOT}/${header})
      if(from AND NOT from IN_LIST ALLOWED AND NOT from STREQUAL "${FOLDER}/detail")
        string(APPEND refused "\n  ${file}: ${from}")
        file(GLOB declaration ${ROOT}/${from}/CMakeLists.txt)
        if(declaration)
          file(STRINGS ${declaration} declaration REGEX "^dorvel_library")
          string(REGEX REPLACE "^dorvel_library.([A-Za-z]+).*" "\\1" library "${declaration}")
          string(APPEND refused "; it is of ${library}, which USES must name")
        endif()
      endif()
    elseif(header IN_LIST platform_only AND NOT FOLDER STREQUAL "platform")
      string(APPEND refused "\n  ${file}: <${header}>; use the service of platform/")
    endif()
  endforeach()
endforeach()
if(refused)
  message(FATAL_ERROR "Headers that ${FOLDER} may not include:${refused}")
endif()
file(TOUCH ${STAMP})
