#pragma once

#include "tcl/script/values/TclObject.h"

// The native implementation of the task Words: how many words the text has, and the longest of them.
extern "C" DORVEL_API int countWords(const Script::String& text, Script::String& longest);
