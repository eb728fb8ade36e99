#pragma once

#include <QStringList>
#include <cstddef>

// The files of one document, the main one first. It holds no empty name.
class Gq_MvModelFileNames {
public:
    Gq_MvModelFileNames() = default;
    Gq_MvModelFileNames(const QString& fileName) { push_back(fileName); }

    std::size_t size() const { return static_cast<std::size_t>(names_.size()); }
    // Null beyond the end.
    QString at(std::size_t index) const {
        return index < size() ? names_[static_cast<qsizetype>(index)] : QString();
    }
    QString operator[](std::size_t index) const { return at(index); }

    void push_back(const QString& fileName) {
        if (!fileName.isEmpty()) names_ << fileName;
    }
    void clear() { names_.clear(); }

private:
    QStringList names_;
};
