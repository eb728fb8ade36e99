#pragma once

#include <span>
#include <string>

#include "tools/memmerge/engine/options/CmdOptions.h"

// Option text is read like any other, with comments, directives and macros. Options that were read before a
// failure stay in the record. "-h" ends with NothingToDo, "-msg" and "-msgc" with CatalogueWritten.
namespace memmerge {

// A whole command line, the program first. One without options ends with NothingToDo.
void parseCommandOptions(const std::string& text, CmdOptionsType& options);
// Further options.
void parseOptionText(const std::string& text, CmdOptionsType& options);

// A command line that reads back to these arguments, but for the folder of the program.
std::string joinCommandArguments(std::span<const char* const> arguments);

// Single options, for those who have their arguments as values. Errors are told for the place, if any.
void addBmmFile(CmdOptionsType& options, const std::string& name);
void setPartName(CmdOptionsType& options, const std::string& name, const Place& place = {});
void setOutputs(CmdOptionsType& options, const std::string& letters, const std::string& name,
                const Place& place = {});
void setMessageClasses(CmdOptionsType& options, const std::string& letters, const Place& place = {});
void setLogFile(CmdOptionsType& options, const std::string& name);
void readOptionFile(CmdOptionsType& options, const std::string& name, const Place& place = {});
// Statements of "-mf" and nothing else.
void addBmmInfo(CmdOptionsType& options, const std::string& statements);

// Letters, digits, '_', '-' and '.', and no '-' at its start.
bool isOneWord(std::string_view text);

}  // namespace memmerge
