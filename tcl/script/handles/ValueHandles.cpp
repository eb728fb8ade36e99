#include "tcl/script/handles/ValueHandles.h"

#include <tcl.h>

#include <limits>

namespace Script {
namespace {

constexpr int kBehindTheEnd = std::numeric_limits<int>::max();

}  // namespace

int TclListHandle::GetLength(unsigned& count) const {
    return TclObject(GetTclObj()).ListObjectLength(count) ? TCL_OK : TCL_ERROR;
}

int TclListHandle::GetElementByIndex(unsigned index, Handle*& element) const {
    TclObject found;
    TclObject(GetTclObj()).ListObjectByIndex(index, found);
    return ManufactureHandle(element, found, nullptr) ? TCL_OK : TCL_ERROR;
}

int TclListHandle::AppendElement(const Handle* element) { return replace(kBehindTheEnd, 0, element); }
int TclListHandle::AppendList(const TclListHandle* list) { return ReplaceElements(kBehindTheEnd, 0, list); }
int TclListHandle::InsertElement(int index, const Handle* element) { return replace(index, 0, element); }
int TclListHandle::InsertList(int index, const TclListHandle* list) {
    return ReplaceElements(index, 0, list);
}
int TclListHandle::ReplaceElement(int index, const Handle* element) { return replace(index, 1, element); }
int TclListHandle::RemoveElements(int first, int count) { return splice(first, count, {}); }

int TclListHandle::ReplaceElements(int first, int count, const TclListHandle* list) {
    if (!list) return TCL_OK;
    int length = 0;
    Tcl_Obj** elements = nullptr;
    if (!list->GetTclObj() ||
        Tcl_ListObjGetElements(nullptr, list->GetTclObj(), &length, &elements) != TCL_OK) {
        return TCL_ERROR;
    }
    return splice(first, count, std::vector<TclObject>(elements, elements + length));
}

int TclListHandle::replace(int first, int count, const Handle* element) {
    if (!element || !element->GetTclObj()) return TCL_OK;
    // Before the element is held: letting go of a new pointer handle's object would delete the handle.
    if (unsigned length = 0; GetLength(length) != TCL_OK) return TCL_ERROR;
    const TclObject held = element->GetTclObj();
    return splice(first, count, {&held, 1});
}

// The caller holds the elements, so they may come from this list, or be this list.
int TclListHandle::splice(int first, int count, std::span<const TclObject> elements) {
    if (!GetTclObj()) return TCL_ERROR;
    if (Tcl_IsShared(GetTclObj())) SetTclObj(Tcl_DuplicateObj(GetTclObj()));
    const std::vector<Tcl_Obj*> objects(elements.begin(), elements.end());
    return Tcl_ListObjReplace(nullptr, GetTclObj(), first, count, static_cast<int>(objects.size()),
                              objects.data());
}

}  // namespace Script
