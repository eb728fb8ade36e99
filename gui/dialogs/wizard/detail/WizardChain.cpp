/*
 * Stores the pages by name and follows their links by looking up each name when it is needed, so
 * changed links count at once. add() completes the links and then works out both ends of the chain
 * again.
 */
#include "gui/dialogs/wizard/detail/WizardChain.h"

#include <algorithm>

namespace gui {

QString WizardChain::linkOf(const Gq_WizardPage& page, Direction direction) {
    return direction == Forward ? page.pageNextName() : page.pageBackName();
}

bool WizardChain::endsAt(const Gq_WizardPage& page, Direction direction) {
    const QString link = linkOf(page, direction);
    return link.isEmpty() ||
           link == (direction == Forward ? Gq_WizardPage::kEndTag : Gq_WizardPage::kBeginTag);
}

void WizardChain::add(Gq_WizardPage* page) {
    // Only empty links are filled, so an end tag or a name set earlier stays. Adding "A" and then
    // "B" without links gives "A" the next name "B", and "B" the back name "A".
    if (Gq_WizardPage* previous = order_.isEmpty() ? nullptr : find(order_.last())) {
        if (page->pageBackName().isEmpty()) page->setPageBackName(order_.last());
        if (previous->pageNextName().isEmpty()) previous->setPageNextName(page->pageName());
    }
    order_ << page->pageName();
    pages_[page->pageName()] = page;
    // Needs the links filled in above: with "A" and "B", "A" no longer ends forward, so the last
    // name becomes "B". In a ring no page is an end, and the earlier name stays.
    firstName_ = endName(Back, firstName_.isEmpty() ? order_.first() : firstName_);
    lastName_ = endName(Forward, lastName_.isEmpty() ? order_.last() : lastName_);
}

QString WizardChain::endName(Direction direction, const QString& otherwise) const {
    for (const QString& name : order_) {
        if (find(name) && endsAt(*find(name), direction)) return name;
    }
    return otherwise;
}

QList<Gq_WizardPage*> WizardChain::pages() const {
    QList<Gq_WizardPage*> living(pages_.begin(), pages_.end());
    // A deleted page leaves a null QPointer in the map.
    living.removeAll(nullptr);
    return living;
}

bool WizardChain::isFirstOrLast(const Gq_WizardPage* page) const {
    return page && (page == find(firstName_) || page == find(lastName_));
}

QList<Gq_WizardPage*> WizardChain::walk(Gq_WizardPage* from, Direction direction) const {
    QList<Gq_WizardPage*> visited;
    for (Gq_WizardPage* page = from; page && !visited.contains(page);) {
        visited << page;
        page = endsAt(*page, direction) ? nullptr : find(linkOf(*page, direction));
    }
    return visited;
}

bool WizardChain::hasVisibleNeighbour(Gq_WizardPage* page, Direction direction) const {
    if (endsAt(*page, direction)) return false;
    // An unknown name gives an empty walk, for which all_of is true, so it counts as no neighbour.
    return !std::ranges::all_of(walk(find(linkOf(*page, direction)), direction), &Gq_WizardPage::isHidden);
}

}  // namespace gui
