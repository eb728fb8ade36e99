#pragma once

#include <QLibrary>

#include "platform/Export.h"

// A QLibrary whose file name has passed the one place where the toolkit may adjust it to the platform.
class DORVEL_API Gq_Library : public QLibrary {
public:
    explicit Gq_Library(const QString& fileName) : QLibrary(adjustFileName(fileName)) {}

    // Linux needs no adjustment.
    static QString adjustFileName(const QString& fileName) { return fileName; }
};
