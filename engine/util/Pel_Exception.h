#pragma once

#include <stdexcept>
#include <string>

#include "platform/Export.h"

namespace PelRT {

// Failure with a text, thrown and caught inside the engine.
class DORVEL_API Pel_Exception {
public:
    explicit Pel_Exception(std::string text);
    Pel_Exception(const Pel_Exception&) = default;
    Pel_Exception& operator=(const Pel_Exception&) = default;
    virtual ~Pel_Exception();

    virtual std::string what() const;

private:
    std::string text_;
};

// Ends an operation whose failure the session has already been told: whoever catches it answers with a
// failing status and says nothing more.
class DORVEL_API Pel_AbortException : public std::logic_error {
public:
    Pel_AbortException();
    ~Pel_AbortException() override;
};

}  // namespace PelRT
