#include "foundation/portability/messages/ut_assert.h"

#include <cstdio>
#include <cstdlib>

void ut_assert_failed(const char* file, int line, const char* expression, const char* message) {
    std::fprintf(stderr, "Assertion failed: file %s, line %d, expression \"%s\": %s\n", file, line,
                 expression, message);
    if (std::getenv("TESK_BUILD")) std::exit(1);
}
