/*
 * Names the netlist classes without defining them, so that headers can refer to one another's
 * classes by pointer or reference without including each other, and sets the index that stands for
 * no pin.
 */
#pragma once

#include <cstdint>

class RN_BASELOGBLOCK;
class RN_BASEPHYSBLOCK;
class RN_BASESIGNAL;
class RN_BLOCK;
class RN_CONN;
class RN_DESIGN;
class RN_ENVIRONMENT;
class RN_LIBRARY;
class RN_LOGBLOCK;
class RN_LOGPRIM;
class RN_MAPSIGNAL;
class RN_NETWORK;
class RN_NONPRIMITIVE;
class RN_OBJECT;
class RN_PHYSBLOCK;
class RN_PHYSPRIM;
class RN_PIN;
class RN_PRIMITIVE;
class RN_PROPERTY;
class RN_SIGNAL;
class UT_PTRFILE;

namespace Port {
class Stream;
}
namespace netlist {
class FileReader;
class HierarchyReader;
}  // namespace netlist

// The index that no pin has.
constexpr std::uint16_t RN_NO_PIN = 0xFFFF;
