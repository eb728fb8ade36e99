#pragma once

#include <QString>
#include <vector>

// The commands that most programs have, with their texts in the user's language.
namespace gui {

// The routine of Gq_CmdManager that defines a command.
enum class CommandGroup { None, File, Edit, View, Window, Help };

// In the order in which they get their ids.
std::vector<const char*> standardCommandNames(CommandGroup group);

// False, and everything empty, for another name. `iconName` is empty unless the picture has a name of its
// own.
bool commonCmdProperties(const char* cmdName, QString& menuText, QString& statusLineText,
                         QString& toolTipText, QString& accel, bool& loadIcon, QString& iconName);

}  // namespace gui
