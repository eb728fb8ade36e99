#pragma once

#include "platform/Export.h"

// Reports a state that can't be on standard error and returns. With TESK_BUILD in the environment the
// process ends with exit code 1 instead, so that automatic runs don't pass over it.
DORVEL_API void ut_assert_failed(const char* file, int line, const char* expression, const char* message);
