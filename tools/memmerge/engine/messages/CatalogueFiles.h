#pragma once

#include <string>

// The catalogue for those who translate it.
namespace memmerge {

// "name.msg": number, text, and the text with numbered arguments.
void writeMessageFile(const std::string& name);
// "name.c": each text as the argument of a call.
void writeMessageSourceFile(const std::string& name);

}  // namespace memmerge
