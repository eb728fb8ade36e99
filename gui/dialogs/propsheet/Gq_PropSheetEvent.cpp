/*
 * Turns a page event's type into text by its distance from PseActivate, so kNames must follow the
 * enum's order.
 */
#include "gui/dialogs/propsheet/Gq_PropSheetEvent.h"

Gq_PropSheetEvent::~Gq_PropSheetEvent() = default;

const char* Gq_PropSheetEvent::getPseTypeName(PseType type) {
    constexpr const char* kNames[] = {"Activate", "Reactivate", "Deactivate", "Validate", "Apply", "Help"};
    return type >= PseActivate && type <= PseHelp ? kNames[type - PseActivate] : "Unknown";
}
