/*
 * Both readers answer with a Pel_Exception whatever they are given, so a caller always lands on
 * its failure path.
 */
#include "engine/jtag/detail/BsdlDevice.h"

#include "engine/util/Pel_Exception.h"

namespace PelRT {

BsdlDevice readBsdlFile(const std::string&) {
    throw Pel_Exception("This build reads no BSDL.");
}
BsdlDevice readBsdlText(const std::string&, std::string_view) {
    throw Pel_Exception("This build reads no BSDL.");
}

}  // namespace PelRT
