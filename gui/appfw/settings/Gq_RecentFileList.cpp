#include "gui/appfw/settings/Gq_RecentFileList.h"

#include "foundation/portability/files/Port_FileName.h"
#include "gui/appfw/basics/Gq_String.h"

QString Gq_RecentFileList::canonicalName(const QString& fileName) {
    Port::FileName name(Gq_String::convert(fileName).c_str());
    if (name.HasMount()) {
        auto mount = name.GetMount();
        mount.MakeUpper();
        name.SetMount(mount);
    }
    return Gq_String::convert(name.GetAbsolutePath(true));
}

void Gq_RecentFileList::set_capacity(std::size_t capacity) {
    capacity_ = capacity;
    if (size() > capacity) entries_.resize(static_cast<qsizetype>(capacity));
}

void Gq_RecentFileList::push_front(const QString& fileName) {
    const QString name = canonicalName(fileName);
    entries_.removeOne(name);
    entries_.prepend(name);
    if (size() > capacity_) entries_.removeLast();
}

void Gq_RecentFileList::push_back(const QString& fileName) {
    const QString name = canonicalName(fileName);
    entries_.removeOne(name);
    entries_.append(name);
    if (size() > capacity_) entries_.removeFirst();
}
