#pragma once

#include <QEvent>

#include "platform/Export.h"

class Gq_PropItem;
class Gq_PropSheet;

// What a property sheet tells a page. The page gets it in customEvent(), and has dealt with it when that
// returns.
class DORVEL_API Gq_PropSheetEvent : public QEvent {
public:
    enum PseType : int {
        PseActivate = QEvent::User,  // shown for the first time
        PseReactivate,               // shown again
        PseDeactivate,
        PseValidate,  // to refuse, call the sheet's setPropPageValidationError
        PseApply,
        PseHelp,
    };

    PseType getPseType() const { return static_cast<PseType>(type()); }
    // Null for an item that is in no sheet.
    Gq_PropSheet* getPropSheet() const { return sheet_; }
    Gq_PropItem* getPropItem() const { return item_; }
    // "Activate" and so on; "Unknown" for another number.
    static const char* getPseTypeName(PseType type);

protected:
    Gq_PropSheetEvent(Gq_PropSheet* sheet, Gq_PropItem* item, PseType type)
        : QEvent(static_cast<Type>(type)), sheet_(sheet), item_(item) {}
    ~Gq_PropSheetEvent() override;

private:
    Gq_PropSheet* sheet_;
    Gq_PropItem* item_;
};

namespace gui {

template <Gq_PropSheetEvent::PseType kType>
class DORVEL_API PageEvent : public Gq_PropSheetEvent {
public:
    PageEvent(Gq_PropSheet* sheet, Gq_PropItem* item) : Gq_PropSheetEvent(sheet, item, kType) {}
};

}  // namespace gui

using Gq_PropSheetActivateEvent = gui::PageEvent<Gq_PropSheetEvent::PseActivate>;
using Gq_PropSheetReactivateEvent = gui::PageEvent<Gq_PropSheetEvent::PseReactivate>;
using Gq_PropSheetDeactivateEvent = gui::PageEvent<Gq_PropSheetEvent::PseDeactivate>;
using Gq_PropSheetValidateEvent = gui::PageEvent<Gq_PropSheetEvent::PseValidate>;
using Gq_PropSheetApplyEvent = gui::PageEvent<Gq_PropSheetEvent::PseApply>;
using Gq_PropSheetHelpEvent = gui::PageEvent<Gq_PropSheetEvent::PseHelp>;
