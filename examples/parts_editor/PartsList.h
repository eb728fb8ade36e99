#pragma once

#include <deque>
#include <optional>

#include "gui/docview/Gq_MvModel.h"

// One line of a parts list; in the file its fields are parted by tabs.
struct Part {
    QString group;  // "Power", or with a subgroup "Power/Regulators"
    QString name;
    int count = 1;
    bool fitted = true;
    QString kind;

    static std::optional<Part> fromLine(const QString& line);
    QString line() const;
    // Also in a subgroup of it. Every part is in the group "".
    bool isIn(const QString& path) const;
    bool operator==(const Part&) const = default;
};

// What the views are told.
struct PartsChange : Gq_MvModelChange {
    enum Kind { Values, Rows };

    explicit PartsChange(Kind kind, QString oldGroup = {}, QString newGroup = {})
        : kind(kind), oldGroup(std::move(oldGroup)), newGroup(std::move(newGroup)) {}

    Kind kind;
    QString oldGroup;  // these two when a group was renamed
    QString newGroup;
};

// The document. All changes go through it, so that it is marked as modified and every view follows.
class PartsList : public Gq_MvModel {
    Q_OBJECT

public:
    // The factory's model types.
    enum Type { Empty, Million, Sample };

    using Gq_MvModel::Gq_MvModel;

    // In the order of the file. A part stays at its address as long as the document is open.
    const std::vector<Part*>& parts() const { return parts_; }
    Part* add(const QString& group);
    void change(Part& part, const Part& values);
    void remove(const std::vector<void*>& parts);
    void renameGroup(const QString& path, const QString& newPath);

    bool onNewModel() override;
    bool onOpenModel(const QString& fileName) override;
    bool onSaveModel(const QString& fileName) override;
    void deleteContents() override;

signals:
    // The time for the views to write what their open editors hold.
    void aboutToSave();

private:
    void append(Part part) { parts_.push_back(&storage_.emplace_back(std::move(part))); }
    void announce(PartsChange change);

    std::deque<Part> storage_;
    std::vector<Part*> parts_;
};
