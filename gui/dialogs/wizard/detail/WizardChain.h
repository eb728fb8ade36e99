#pragma once

#include <QMap>
#include <QPointer>

#include "gui/dialogs/wizard/Gq_WizardPage.h"

namespace gui {

// The pages of a wizard, and where their links lead.
class WizardChain {
public:
    enum Direction { Back, Forward };

    static QString linkOf(const Gq_WizardPage& page, Direction direction);
    // Whether the page says that none lies in that direction.
    static bool endsAt(const Gq_WizardPage& page, Direction direction);

    // Fills in the empty links between the page and the one added before it.
    void add(Gq_WizardPage* page);
    // Null for a name that is no page's.
    Gq_WizardPage* find(const QString& name) const { return pages_.value(name); }
    // In the order of their names.
    QList<Gq_WizardPage*> pages() const;

    QString firstName() const { return firstName_; }
    bool isFirstOrLast(const Gq_WizardPage* page) const;

    // The page and those that its links lead to, each once even where the links form a ring.
    QList<Gq_WizardPage*> walk(Gq_WizardPage* from, Direction direction) const;
    bool hasVisibleNeighbour(Gq_WizardPage* page, Direction direction) const;

private:
    // The first page that was added at which the chain ends; `otherwise` when there is none.
    QString endName(Direction direction, const QString& otherwise) const;

    QMap<QString, QPointer<Gq_WizardPage>> pages_;
    QStringList order_;
    QString firstName_;
    QString lastName_;
};

}  // namespace gui
