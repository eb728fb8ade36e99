// A library of a personality module that tells what is done with it.
#include <cstdio>

#include "platform/Export.h"

#define JOINED(a, b) a##b
#define NAMED(prefix, name) JOINED(prefix, name)
#define TEXT(name) #name
#define TELL(what, name) std::fputs(what TEXT(name) "\n", stderr)

extern "C" {

DORVEL_API void NAMED(_init_lib, LIBRARY)() { TELL("init ", LIBRARY); }
DORVEL_API void NAMED(_fini_lib, LIBRARY)() { TELL("fini ", LIBRARY); }
DORVEL_API void create_JtpPortUsb() { TELL("create ", LIBRARY); }
}
