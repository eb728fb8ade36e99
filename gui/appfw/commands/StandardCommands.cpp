/*
 * Holds one constant table of command texts, shortcuts and pictures, and answers two questions
 * from it: which names a group has, and what belongs to one name. A caller that defines commands
 * can take the names of a group first and then ask for the properties of each. The table keeps the
 * source texts; they are translated on each call, so the language in force at that moment counts.
 * Nothing here changes after compilation, so the order of the calls doesn't matter.
 */
#include "gui/appfw/commands/StandardCommands.h"

#include <algorithm>
#include <string_view>

#include "gui/appfw/Gq_Application.h"

namespace gui {
namespace {

using enum CommandGroup;

// The picture is named after the command.
constexpr char kOwnName[] = "";

// The rows are filled by position, so a row that has a picture but no shortcut must write nullptr
// for the shortcut, as "file-save-all" does. The last three fields may be left off and are then
// null, which means that the command has no such thing.
struct Row {
    CommandGroup group;
    const char* name;
    // The ampersand marks the letter that is underlined in the menu. It is null for
    // "edit-find-from-combobox", which then gets an empty menu text.
    const char* menuText;
    const char* statusLineText;
    const char* toolTipText = nullptr;
    // A key sequence in Qt's text form. It passes through the translation like the other texts, so
    // the English spelling here is also the key for looking it up.
    const char* accel = nullptr;
    // Three cases: null for no picture, kOwnName for one named after the command, and any other
    // text for a picture with that name. "edit-object-properties" is of the third kind and uses
    // "gq-properties".
    const char* picture = nullptr;
};

// The order of the rows within a group decides the ids. The eleven File rows run from "file-new"
// at 100000 to "file-exit" at 100010, so a row put between them would move "file-exit" to 100011
// and shift what follows. How the groups are interleaved makes no difference, since
// standardCommandNames picks out one group at a time. The rows of group None at the end are found
// by name like the others; two of them are the patterns for numbered commands, such as
// "file-mru-file1".
constexpr Row kCommands[] = {
    {File, "file-new", "&New", "Create a new file", "New", "Ctrl+N", kOwnName},
    {File, "file-open", "&Open...", "Open an existing file", "Open", "Ctrl+O", kOwnName},
    {File, "file-close", "&Close", "Close the active file", "Close"},
    {File, "file-save", "&Save", "Save the active file", "Save", "Ctrl+S", kOwnName},
    {File, "file-save-as", "Save &As...", "Save the active file with a new name", "Save As"},
    {File, "file-save-all", "Save Al&l", "Save all the files that need saving", "Save All", nullptr,
     kOwnName},
    {File, "file-print", "&Print...", "Print the current file", "Print", "Ctrl+P", kOwnName},
    {File, "file-print-preview", "Print Pre&view...", "Preview the printing of the current file",
     "Print Preview", nullptr, kOwnName},
    {File, "file-print-setup", "Print Set&up...", "Change the printer and printer options", "Print Setup"},
    {File, "file-mru-list", "Recent Files", "Open a recently opened file"},
    {File, "file-exit", "E&xit", "Exit the application", "Exit"},

    {Edit, "edit-undo", "&Undo", "Undo the last action", "Undo", "Ctrl+Z", kOwnName},
    {Edit, "edit-redo", "&Redo", "Redo the previously undone action", "Redo", "Ctrl+Y", kOwnName},
    {Edit, "edit-cut", "Cu&t", "Cut the selection and put it on the Clipboard", "Cut", "Ctrl+X", kOwnName},
    {Edit, "edit-copy", "&Copy", "Copy the selection and put it on the Clipboard", "Copy", "Ctrl+C",
     kOwnName},
    {Edit, "edit-paste", "&Paste", "Insert Clipboard contents", "Paste", "Ctrl+V", kOwnName},
    {Edit, "edit-delete", "&Delete", "Delete the selection", "Delete", nullptr, kOwnName},
    {Edit, "edit-select-all", "Select &All", "Select everything in the active file", "Select All", "Ctrl+A"},
    {Edit, "edit-unselect-all", "U&nselect All", "Unselect everything in the active file", "Unselect All"},
    {Edit, "edit-find", "&Find...", "Find the specified text", "Find", "Ctrl+F", kOwnName},
    {Edit, "edit-find-next", "Find Ne&xt", "Find the next matching text in active window", "Find Next", "F3"},
    {Edit, "edit-object-properties", "O&bject Properties",
     "View and edit the properties of the objects in the selection", "Object Properties", "Alt+Enter",
     "gq-properties"},
    {Edit, "edit-preferences", "Pr&eferences...", "View and edit properties of the program",
     "Program Preferences"},

    {View, "view-toolbar", "&Toolbar", "Show or hide the toolbar"},
    {View, "view-toolbar-large-icons", "L&arge Icons", "Show large or small toolbar buttons"},
    {View, "view-statusbar", "&Status Bar", "Show or hide the status bar"},
    {View, "view-show-related-tabs", "Show &Related Tabs",
     "Show related tabs in docked windows for active view"},
    {View, "view-refresh", "R&efresh", "Redraw all the windows", "Redraw All Windows", "F5", kOwnName},
    {View, "view-zoom-full", "To &Full View", "Set view such that the entire contents is visible",
     "Zoom to Full View", "F6", kOwnName},
    {View, "view-zoom-out", "&Out", "Zoom out such that objects become smaller", "Zoom Out", "F7", kOwnName},
    {View, "view-zoom-in", "&In", "Zoom in such that objects become larger", "Zoom In", "F8", kOwnName},
    {View, "view-zoom-to-box", "To &Box", "Define a box for zooming", "Zoom to Box", "F9", kOwnName},
    {View, "view-zoom-to-selected", "To &Selected", "Zoom to view all selected objects", "Zoom to Selected",
     "F11", kOwnName},
    {View, "view-pan-left", "Pan &Left", "Scroll the current window to the left", "Pan Left", "Left"},
    {View, "view-pan-right", "Pan &Right", "Scroll the current window to the right", "Pan Right", "Right"},
    {View, "view-pan-up", "Pan &Up", "Scroll the current window up", "Pan Up", "Up"},
    {View, "view-pan-down", "Pan &Down", "Scroll the current window down", "Pan Down", "Down"},
    {View, "view-pan-to-left-side", "Pan to L&eft Side", "Scroll the current window to the left side",
     "Pan to Left Side", "Ctrl+Left"},
    {View, "view-pan-to-right-side", "Pan to R&ight Side", "Scroll the current window to the right side",
     "Pan to Right Side", "Ctrl+Right"},
    {View, "view-pan-to-top", "Pan to &Top", "Scroll the current window to the top", "Pan to Top", "Home"},
    {View, "view-pan-to-bottom", "Pan to &Bottom", "Scroll the current window to the bottom", "Pan to Bottom",
     "End"},
    {View, "view-layout-horizontally", "Layout &Horizontally",
     "Layout Processes and Source tab groups horizontally",
     "Layout Processes and Source tab groups horizontally"},
    {View, "view-layout-vertically", "Layout &Vertically",
     "Layout Processes and Source tab groups vertically",
     "Layout Processes and Source tab groups vertically"},
    {View, "view-restore-default-layout", "Restore &Default Layout", "Restore views to their intial layout",
     "Restore Default Layout"},
    {View, "view-toolbar-list", "ToolBar List", "Activate one of the toolbars"},

    {Window, "window-new", "&New Window", "Open another window for the active file", "New Window", nullptr,
     kOwnName},
    {Window, "window-close", "&Close", "Close the active window", "Close Window", "Ctrl+F4", kOwnName},
    {Window, "window-close-others", "Close &Others", "Close all windows except the active window",
     "Close Other Windows"},
    {Window, "gq-mdi-tabbar-close", "&Close", "Close this view", "Close"},
    {Window, "window-close-all", "Close &All", "Close all windows", "Close All Windows"},
    {Window, "window-next", "N&ext", "Activate the next window", "Next Window", "Ctrl+Tab"},
    {Window, "window-previous", "&Previous", "Activate the previous window", "Previous Window",
     "Shift+Ctrl+Tab"},
    {Window, "window-maximize", "&Maximize", "Maximize all windows", "Maximize Windows", "Ctrl+F10"},
    {Window, "window-minimize-all", "Minimi&ze All", "Minimize all windows", "Minimize All Windows", nullptr,
     kOwnName},
    {Window, "window-cascade", "Ca&scade", "Arrange windows so they overlap", "Cascade Windows", nullptr,
     kOwnName},
    {Window, "window-tile-horizontally", "Tile &Horizontally",
     "Arrange the windows as horizontal non-overlapping tiles", "Tile Windows Horizontally", nullptr,
     kOwnName},
    {Window, "window-tile-vertically", "Tile &Vertically",
     "Arrange the windows as vertical non-overlapping tiles", "Tile Windows Vertically", nullptr, kOwnName},
    {Window, "window-arrange-minimized", "A&rrange Minimized Windows",
     "Arrange the minimized windows at the bottom of the window", "Arrange Minimized Windows"},
    {Window, "window-list", "Window List", "Activate one of the windows"},
    {Window, "window-more-windows", "&Windows...", "Show list of all open windows"},
    {Window, "window-floating", "&Float", "Float this window", "Float this window", nullptr, kOwnName},
    {Window, "window-docking", "Doc&k", "Dock this window", "Dock this window", nullptr, kOwnName},

    {Help, "help-whats-this", "&What's this?", "Display help for clicked on buttons, menus and windows",
     "What's this?", nullptr, kOwnName},
    {Help, "help-topics", "&Help Topics", "Display help contents", "Help Topics", nullptr, kOwnName},
    {Help, "help-online-docs", "Software &Manuals", "Opens Dorvel Software manuals collection",
     "Software Manuals", nullptr, kOwnName},
    {Help, "help-support-home", "&Support and Services",
     "Launch default Web browser and open the Dorvel Support home page", "Support and Services", nullptr,
     kOwnName},
    {Help, "help-appnotes-home", "Dorvel &Application Notes", "Opens the Dorvel Application Notes home page",
     "Dorvel &Application Notes"},
    {Help, "help-tivoro-home", "&Open a Support Case",
     "Launch default Web browser and open the Tivoro home page", "Open a Support Case"},
    {Help, "help-user-forum", "Dorvel &User Community Forum", "Opens the Dorvel User Community Forum page",
     "Dorvel &User Community Forum"},
    {Help, "help-dorvel-home", "&Dorvel Home Page",
     "Launch default Web browser and open the Dorvel home page", "Dorvel Home Page"},
    {Help, "help-about", "&About...", "Display program information and copyright", "About"},

    {None, "file-mru-file", "Recent File", "Open this file"},
    {None, "edit-find-from-combobox", nullptr, "Find specified text", "Find"},
    {None, "window-list-window", "Window ", "Activate this window"},
};

// Null has to be caught before tr, because it stands for a text that the command doesn't have and
// must come out as an empty string. `comment` tells apart equal source texts that need different
// translations; the texts other than shortcuts go without one, so "&Close" is translated the same
// way for a file and for a window.
QString translated(const char* text, const char* comment = nullptr) {
    return text ? Gq_Application::tr(text, comment) : QString();
}

}  // namespace

// Walks the whole table and keeps the order of the rows. The pointers lead to string literals, so
// they stay valid for the whole run and mustn't be freed. CommandGroup::None is a group like the
// others here and yields its three rows.
std::vector<const char*> standardCommandNames(CommandGroup group) {
    std::vector<const char*> names;
    for (const Row& row : kCommands) {
        if (row.group == group) names.push_back(row.name);
    }
    return names;
}

// Writes all the output parameters whether or not the name is known, so nothing from an earlier
// call is left in them.
bool commonCmdProperties(const char* cmdName, QString& menuText, QString& statusLineText,
                         QString& toolTipText, QString& accel, bool& loadIcon, QString& iconName) {
    // Stands in for the missing row, so that the assignments below need no case of their own. Its
    // optional fields are null by default, which makes the texts empty and loadIcon false.
    constexpr Row kNone{None, "", nullptr, nullptr};
    // The string_view makes this compare characters instead of addresses. The whole name must
    // match, with its case: "file-mru-file" is found, but "file-mru-file1" isn't. A null name is
    // searched for as an empty one, since a string_view can't be made from null.
    const Row* found = std::ranges::find(kCommands, std::string_view(cmdName ? cmdName : ""), &Row::name);
    // Both branches are const lvalues of the same type, so this refers to the table or to kNone
    // without a copy.
    const Row& row = found == std::end(kCommands) ? kNone : *found;

    menuText = translated(row.menuText);
    statusLineText = translated(row.statusLineText);
    toolTipText = translated(row.toolTipText);
    // Each shortcut has a comment of its own, so that a translation can move it for one command.
    accel = translated(row.accel, QByteArray("accel:") + row.name);
    // Tests the pointer and not the text, so kOwnName counts as a picture.
    loadIcon = row.picture != nullptr;
    // A null pointer becomes an empty QString, so only loadIcon tells a command without a picture
    // from one whose picture has the command's name.
    iconName = row.picture;
    return found != std::end(kCommands);
}

}  // namespace gui
