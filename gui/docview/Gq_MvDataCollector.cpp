#include "gui/docview/Gq_MvDataCollector.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>

#include "gui/docview/Gq_MvApplication.h"

namespace {

template <class Entries, class Predicate>
int indexWhere(const Entries& entries, Predicate holds) {
    const auto found = std::ranges::find_if(entries, holds);
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

template <class Entries>
QStringList filtersOf(const Entries& entries) {
    QStringList filters;
    for (const auto& entry : entries)
        filters << Gq_MvDataCollector::buildFilter(entry.description, entry.extensions);
    return filters;
}

QString joined(QStringList filters, bool withAllFilesEntry) {
    if (withAllFilesEntry && filters.filter("*.*").isEmpty())
        filters << Gq_MvDataCollector::buildFilter(Gq_MvApplication::tr("All Files"), "*.*");
    return filters.join(";;");
}

// By the name's end rather than its last extension, so that "*.tar.gz" takes what the file dialog offers.
template <class Entries>
int indexOfFileName(const Entries& entries, const QString& fileName) {
    const auto fits = [&](const QString& extension) {
        return extension == "*" || fileName.endsWith('.' + extension, Qt::CaseInsensitive);
    };
    return indexWhere(entries, [&](const auto& entry) {
        return Gq_MvDataCollector::hasExtension(fileName, entry.extensions, true) ||
               std::ranges::any_of(Gq_MvDataCollector::parseExtensions(entry.extensions, true), fits);
    });
}

}  // namespace

void Gq_MvDataCollector::addNewFileData(Gq_MvFactory* factory, int modelType, const QString& description) {
    if (factory && !description.isEmpty()) newFiles_.append({factory, modelType, description});
}

void Gq_MvDataCollector::addOpenFileData(Gq_MvFactory* factory, int modelType, const QString& description,
                                         const QString& extensions) {
    if (factory && !description.isEmpty() && !extensions.isEmpty())
        openFiles_.append({factory, modelType, description, extensions});
}

void Gq_MvDataCollector::addSaveFileAsData(const QString& description, const QString& extensions,
                                           const QString& defaultExtension) {
    if (!description.isEmpty() && !extensions.isEmpty() && !defaultExtension.isEmpty())
        saveFiles_.append({description, extensions, defaultExtension});
}

void Gq_MvDataCollector::addModifiedFileData(Gq_MvModel* model, const QString& fileName) {
    modifiedFiles_.append({model, fileName});
}

int Gq_MvDataCollector::getOpenFileDataIndexUsingFilter(const QString& filter) const {
    return static_cast<int>(filtersOf(openFiles_).indexOf(filter));
}

int Gq_MvDataCollector::getSaveFileAsDataIndexUsingFilter(const QString& filter) const {
    return static_cast<int>(filtersOf(saveFiles_).indexOf(filter));
}

int Gq_MvDataCollector::getOpenFileDataIndexUsingFileName(const QString& fileName) const {
    return indexOfFileName(openFiles_, fileName);
}

int Gq_MvDataCollector::getSaveFileAsDataIndexUsingFileName(const QString& fileName) const {
    return indexOfFileName(saveFiles_, fileName);
}

int Gq_MvDataCollector::getModifiedFileDataIndexUsingFileName(const QString& fileName) const {
    return indexWhere(modifiedFiles_,
                      [&](const Gq_MvModifiedFileData& entry) { return entry.fileName == fileName; });
}

QString Gq_MvDataCollector::getOpenFileDataFilters(bool withAllFilesEntry) const {
    return joined(filtersOf(openFiles_), withAllFilesEntry);
}

QString Gq_MvDataCollector::getSaveFileAsDataFilters(bool withAllFilesEntry) const {
    return joined(filtersOf(saveFiles_), withAllFilesEntry);
}

QString Gq_MvDataCollector::buildFilter(const QString& description, const QString& extensions) {
    return description + " (" + extensions + ")";
}

void Gq_MvDataCollector::parseFilter(const QString& filter, QString& description, QString& extensions) {
    const QString text = filter;  // it may be one of the other two
    const qsizetype open = text.indexOf('('), close = text.indexOf(')');
    const bool hasPatterns = open >= 0 && open < close;
    description = hasPatterns ? text.left(open).trimmed() : text;
    extensions = hasPatterns ? text.mid(open + 1, close - open - 1).simplified() : QString("");
}

QStringList Gq_MvDataCollector::parseExtensions(const QString& extensions, bool byPattern) {
    if (!byPattern) return extensions.split(QRegularExpression("[\\s.*;]"), Qt::SkipEmptyParts);
    QStringList found;
    for (const QString& pattern : extensions.split(QRegularExpression("[\\s;]"), Qt::SkipEmptyParts))
        if (pattern.contains('.')) found << pattern.section('.', 1);
    return found;
}

bool Gq_MvDataCollector::isExtension(const QString& extension, const QString& extensions, bool byPattern,
                                     QString* matched) {
    for (const QString& listed : parseExtensions(extensions.toLower(), byPattern)) {
        if (listed != "*" && listed != extension.toLower()) continue;
        if (matched) *matched = listed;
        return true;
    }
    return false;
}

bool Gq_MvDataCollector::hasExtension(const QString& fileName, const QString& extensions, bool byPattern,
                                      QString* matched) {
    return isExtension(QFileInfo(fileName).suffix(), extensions, byPattern, matched);
}

void Gq_MvDataCollector::appendExtensionIfNeeded(QString& fileName, const QString& extensions,
                                                 const QString& defaultExtension, bool force) {
    if (fileName.endsWith('.'))
        fileName += defaultExtension;
    else if (QFileInfo(fileName).suffix().isEmpty() || (force && !hasExtension(fileName, extensions, false)))
        fileName += '.' + defaultExtension;
}
