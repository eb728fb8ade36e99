#include "engine/util/Pel_Exception.h"

#include <utility>

namespace PelRT {

Pel_Exception::Pel_Exception(std::string text) : text_(std::move(text)) {}
Pel_Exception::~Pel_Exception() = default;
std::string Pel_Exception::what() const { return text_; }

Pel_AbortException::Pel_AbortException() : std::logic_error("Pel abort command") {}
Pel_AbortException::~Pel_AbortException() = default;

}  // namespace PelRT
