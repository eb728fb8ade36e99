#include "gui/appfw/basics/Gq_DataFileLocator.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_PathList.h"

namespace {

using String = Gq_DataFileLocator::String;

String findBelow(const auto& directories, const String& relativeName) {
    for (String directory : directories) {
        directory.Trim(" \t");
        directory.ReplaceChars('\\', '/');
        const String path = directory + "/" + relativeName;
        if (Port::File::exist(path.c_str())) return path;
    }
    return {};
}

}  // namespace

Gq_DataFileLocator* Gq_DataFileLocator::getInstance() {
    static auto* const instance = new Gq_DataFileLocator;
    return instance;
}

String Gq_DataFileLocator::findFile(const String& relativeName) {
    const String added = findBelow(getInstance()->directories_, relativeName);
    return added.empty() ? findBelow(Port::DorvelPath::GetInstance(), relativeName) : added;
}

String Gq_DataFileLocator::findDataFile(const String& name) { return findFile(String("data/") + name); }

String Gq_DataFileLocator::findHelpMapFile(const String& name) {
    return findDataFile(String("helpmap/") + name + (name.GetCharCount('.') == 0 ? ".map" : ""));
}

String Gq_DataFileLocator::findDocFile(const String& name) {
    const String translated = findFile(String("doc/") + Port_Env::GetLang() + "/" + name);
    return translated.empty() ? findFile(String("doc/usenglish/") + name) : translated;
}

String Gq_DataFileLocator::findImageFile(const String& name) {
    const String bitmap = findDataFile(String("images/") + name + ".bmp");
    return bitmap.empty() ? findDataFile(String("images/") + name + ".xpm") : bitmap;
}
