#pragma once

#include <vector>

#include "utilities/containers/UT_BLIST.h"

// For the lists of properties, designs and libraries. A null list is an empty one.
namespace netlist {

constexpr std::uint8_t kShortListBlock = 5;
constexpr std::uint32_t kShortListLimit = 65535;

// The first element that passes the test, or null.
template <class Element, class Test>
Element* findIn(BlockListOf<Element, UT_BLISTS>* list, Test test) {
    if (!list) return nullptr;
    BlockListIteratorOf<Element, UT_BLISTS> iterator(list);
    Element* element = iterator.l_next();
    while (element && !test(element)) element = iterator.l_next();
    return element;
}

template <class Element>
std::vector<Element*> elementsOf(BlockListOf<Element, UT_BLISTS>* list) {
    std::vector<Element*> elements;
    if (!list) return elements;
    elements.reserve(list->get_count());
    BlockListIteratorOf<Element, UT_BLISTS> iterator(list);
    while (Element* const element = iterator.l_next()) elements.push_back(element);
    return elements;
}

}  // namespace netlist
