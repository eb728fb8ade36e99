#pragma once

#include "platform/Export.h"

class PM_DEVKEY;
class PM_SPEC;

// Finds functions that a personality module names in its data files, in the libraries that it names there:
//
//     VENTRY_CREATE_JtpPortUsb = create_JtpPortUsb, PelDorCommJtpPortUsb;
//
// A key for one platform, such as VENTRY_LINUX64_CREATE_JtpPortUsb, goes before the general one. The
// libraries are looked for with PM_SPEC::getdllfilename and stay loaded until the process ends. What a
// library needs stands in the data file "libPelDorCommJtpPortUsb.acd", as DEPEND=one,other, and is loaded
// before it.
//
// Any number of threads may have an object each.
class DORVEL_API PM_DLM {
public:
    using Function = void (*)();

    // The module must live as long.
    explicit PM_DLM(const PM_SPEC* module) : module_(module) {}

    // The function behind VENTRY_ and this name, in a data file of the module or else in its definition
    // data. Null when the module names none, or NULL, so that the caller uses its own. A library that is
    // named but can't be loaded ends the process with a message and exit code 91 or 92.
    Function get_ventrypoint(const char* function, const PM_DEVKEY* data = nullptr) const;
    Function get_ventrypoint(const char* function, const char* file) const;

private:
    const PM_SPEC* module_;
};
