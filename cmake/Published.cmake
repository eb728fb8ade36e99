# What others build on: a package of pkg-config for each set of libraries, with their public headers.
#
# dorvel_package(NAME "what it is" LIBRARIES library… [REQUIRES package…] [CONFLICTS package] [FLAGS flag…] [C])
# The headers of a C package are those in the root of include/. A package is left out with its libraries.
function(dorvel_package name description)
  cmake_parse_arguments(PARSE_ARGV 2 arg "C" "CONFLICTS" "LIBRARIES;REQUIRES;FLAGS")
  set(libraries "")
  foreach(library IN LISTS arg_LIBRARIES)
    if(NOT TARGET ${library})
      return()
    endif()
    string(APPEND libraries " -l${library}")
    get_property(room GLOBAL PROPERTY DORVEL_FOLDER_${library})
    if(NOT arg_C)
      set_property(GLOBAL APPEND PROPERTY DORVEL_PUBLIC_ROOMS ${room})
    endif()
  endforeach()
  set(flags "-I\${includedir}" ${arg_FLAGS})
  if(NOT arg_C)
    list(APPEND flags -std=c++20)
  endif()
  list(JOIN flags " " flags)
  list(JOIN arg_REQUIRES " " requires)
  file(CONFIGURE OUTPUT ${DORVEL_LIBRARIES}/pkgconfig/${name}.pc @ONLY CONTENT [[
libdir=${pcfiledir}/..
includedir=${pcfiledir}/../../../include

Name: @name@
Description: @description@
Version: @PROJECT_VERSION@
Requires: @requires@
Conflicts: @arg_CONFLICTS@
Cflags: @flags@
Libs: -L${libdir} -Wl,-rpath,${libdir}@libraries@
]])
endfunction()

# These two export the same names, so a program takes all of one and nothing of the other.
dorvel_package(dorvel-engine "JTAG, FPGA configuration and debug cores, in the program itself" C
  LIBRARIES PelKbus PelKnob PelCore PelFpga PelJtag CONFLICTS dorvel-client)
dorvel_package(dorvel-client "The same functions as dorvel-engine, at a debug server" C
  LIBRARIES PelKbusClient PelKnobClient PelCoreClient PelFpgaClient PelJtagClient CONFLICTS dorvel-engine)
dorvel_package(dorvel-scanio "Register access to a running design" C LIBRARIES HvScanio)
dorvel_package(dorvel-scanio-gx "Register access for the graphical host" C LIBRARIES HvScanioGx REQUIRES dorvel-scanio)

dorvel_package(dorvel-foundation "Texts, messages, threads, files, processes and command lines"
  LIBRARIES HostLayer StreamFilters Tasking HostStd)
dorvel_package(dorvel-utilities "Containers and keyed data files"
  LIBRARIES CommonUtils StaticReaders REQUIRES dorvel-foundation)
dorvel_package(dorvel-devices "Device families, parts and their data" LIBRARIES DeviceTraits REQUIRES dorvel-utilities)
dorvel_package(dorvel-bsdl "The reader of BSDL files" LIBRARIES PelBsdlParser PelDorCommException REQUIRES dorvel-devices)
dorvel_package(dorvel-engine-classes "The C++ classes of the engine, for libraries that extend it"
  LIBRARIES PelKbus PelKnob PelCore PelFpga PelJtag PelUtil REQUIRES dorvel-foundation CONFLICTS dorvel-client)
dorvel_package(dorvel-cable "Download cables and vector files, without the engine"
  LIBRARIES PelDorComm PelDorCommJtpAPI PelDorCommCommUtility PelDorCommUtility PelDorCommException REQUIRES dorvel-devices)
dorvel_package(dorvel-cable-ports "The USB ports of download cables, for programs that drive them themselves"
  LIBRARIES PelDorCommJtpPortUsb PelDorCommJtpPortVcommUsb REQUIRES dorvel-cable)
dorvel_package(dorvel-script "Native code in Tcl, and Tcl in native code"
  LIBRARIES ScriptHost DorvelPkg REQUIRES dorvel-foundation tcl8.6)
dorvel_package(dorvel-tcl-commands "What further Tcl packages for the engine are made of"
  LIBRARIES PelJtagDTcl REQUIRES dorvel-engine-classes tcl8.6)
dorvel_package(dorvel-blockweave "Merging programs into block RAM" LIBRARIES BlockweaveUtil REQUIRES dorvel-foundation)
dorvel_package(dorvel-memweave "The same for data files" LIBRARIES MemweaveDataUtil REQUIRES dorvel-foundation)
dorvel_package(dorvel-bitstream "Bit files and PROM files" LIBRARIES BitImage REQUIRES dorvel-devices)
dorvel_package(dorvel-netlist "The netlist database and its checks" LIBRARIES NetDb_Util NetDb REQUIRES dorvel-devices)
# Without the flag a program gets copies of Qt's variables, such as qApp, which Qt itself never fills or looks at.
dorvel_package(dorvel-gui "The GUI toolkit" LIBRARIES GuiKit REQUIRES dorvel-foundation Qt6Widgets Qt6PrintSupport
  FLAGS -fPIC)

function(dorvel_ship_public_headers)
  get_property(rooms GLOBAL PROPERTY DORVEL_PUBLIC_ROOMS)
  list(REMOVE_DUPLICATES rooms)
  set(headers "")
  foreach(room IN LISTS rooms ITEMS platform engine/api)
    file(GLOB_RECURSE found ${CMAKE_SOURCE_DIR}/${room}/*.h)
    list(APPEND headers ${found})
  endforeach()
  list(JOIN rooms "," rooms)
  set(stamp ${CMAKE_BINARY_DIR}/public_headers.copied)
  add_custom_command(OUTPUT ${stamp}
    COMMAND ${CMAKE_COMMAND} -DROOT=${CMAKE_SOURCE_DIR} -DROOMS=${rooms} -DINCLUDE=${DORVEL_INSTALL}/include
            -DSTAMP=${stamp} -P ${CMAKE_SOURCE_DIR}/cmake/CopyHeaders.cmake
    DEPENDS ${headers} ${CMAKE_SOURCE_DIR}/cmake/CopyHeaders.cmake COMMENT "Public headers")
  add_custom_target(public_headers ALL DEPENDS ${stamp})
  add_dependencies(installation public_headers)
  add_dependencies(gui_installation public_headers)
endfunction()
dorvel_ship_public_headers()
