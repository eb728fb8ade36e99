#include "tcl/script/detail/PtrHandleType.h"

#include <algorithm>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "tcl/script/detail/HandleText.h"
#include "tcl/script/detail/InterpHandles.h"
#include "tcl/text/Text.h"

// Tcl calls the four procedures of a type wherever it reads a text, changes an inner type or drops a value,
// often in the middle of an instruction. So they make and delete no command, run no script, and give up no
// object of Tcl's but by a reference of their own.
//
// A handle counts its values. Tcl lets go of one in three ways, which the object's text tells apart:
// - The object ends. Its length is -1, by which Tcl marks what it frees at once or soon.
// - It is given another value. Its text is gone or empty.
// - It is only read as a list, a command's name or the like. It has its text, and scripts may still hold it.
//   InterpHandles takes hold of it, too, and gives it back its type at the next opportunity.
namespace Script {
namespace {

struct LivingHandles {
    std::mutex mutex;
    std::unordered_map<std::uint64_t, PtrHandleBase*> byIdentity;
    // Copies have the text of their original, and take its place when that has ended.
    std::unordered_multimap<std::uint64_t, PtrHandleBase*> copies;
    std::uint64_t lastIdentity = 0;
};

// Never destroyed: Tcl frees objects until the process ends.
LivingHandles& living() {
    static auto& living = *new LivingHandles;
    return living;
}

// For an object that has no text.
void giveText(Tcl_Obj* obj, std::string_view text) {
    obj->bytes = Tcl_Alloc(static_cast<unsigned>(text.size() + 1));
    obj->bytes[text.copy(obj->bytes, text.size())] = '\0';
    obj->length = static_cast<int>(text.size());
}

bool isEnding(const Tcl_Obj* obj) { return obj->length < 0; }
bool isOnlyConverted(const Tcl_Obj* obj) { return obj->bytes && obj->length > 0; }
bool isNew(const Tcl_Obj* obj) { return obj && obj->refCount == 0 && !isEnding(obj); }

}  // namespace

const Tcl_ObjType PtrHandleType::PtrHandleObjType = {"PtrHandleBase", FreePtrHandleIntRep, DupPtrHandleIntRep,
                                                     UpdatePtrHandleString, SetPtrHandleFromAny};

std::uint64_t PtrHandleType::enrol(PtrHandleBase& handle) {
    const std::lock_guard lock(living().mutex);
    return living().byIdentity.emplace(++living().lastIdentity, &handle).first->first;
}

void PtrHandleType::withdraw(PtrHandleBase& handle) {
    {
        const std::lock_guard lock(living().mutex);
        living().byIdentity.erase(handle.identity_);
        const auto [first, end] = living().copies.equal_range(handle.name_);
        const auto copy =
            std::find_if(first, end, [&](const auto& entry) { return entry.second == &handle; });
        if (copy != end) living().copies.erase(copy);
    }
    if (isNew(handle.value_)) const TclObject onlyHolder(handle.value_);
}

PtrHandleBase* PtrHandleType::find(std::uint64_t identity) {
    const std::lock_guard lock(living().mutex);
    const auto found = living().byIdentity.find(identity);
    return found == living().byIdentity.end() ? nullptr : found->second;
}

PtrHandleBase* PtrHandleType::named(std::string_view text, Tcl_Interp* interp) {
    const auto name = HandleText::read(text);
    if (!name) return nullptr;
    const std::uint64_t asker = WeakInterp(interp).identity();
    const std::lock_guard lock(living().mutex);
    const auto original = living().byIdentity.find(name->identity);
    const auto copy = living().copies.find(name->identity);
    const bool isLiving = original != living().byIdentity.end();
    if (!isLiving && copy == living().copies.end()) return nullptr;
    PtrHandleBase* const handle = isLiving ? original->second : copy->second;
    const std::uint64_t home = handle->interp_.identity();
    const bool isMeant = name->isLong ? name->pointer == reinterpret_cast<std::uintptr_t>(handle->pointer_) &&
                                            name->interpreter == home
                                      : !interp || asker == home;
    return isMeant ? handle : nullptr;
}

Tcl_Obj* PtrHandleType::valueOf(PtrHandleBase& handle) {
    if (!handle.value_ || isEnding(handle.value_)) {
        handle.value_ = Tcl_NewObj();
        Tcl_InvalidateStringRep(handle.value_);
        adopt(handle, handle.value_);
    }
    return handle.value_;
}

void PtrHandleType::setValue(PtrHandleBase& handle, Tcl_Obj* obj) {
    if (handle.value_ == obj) return;
    if (PtrHandleBase::GetPtr(obj) != &handle) {
        Tcl_InvalidateStringRep(obj);
        adopt(handle, obj);
    }
    if (isNew(handle.value_)) const TclObject onlyHolder(handle.value_);
    handle.value_ = obj;
}

void PtrHandleType::adopt(PtrHandleBase& handle, Tcl_Obj* obj) {
    ++handle.valueCount_;
    giveType(obj, handle);
}

void PtrHandleType::giveType(Tcl_Obj* obj, const PtrHandleBase& handle) {
    if (obj->typePtr && obj->typePtr->freeIntRepProc) obj->typePtr->freeIntRepProc(obj);
    obj->typePtr = &PtrHandleObjType;
    obj->internalRep.ptrAndLongRep = {const_cast<PtrHandleBase*>(&handle), handle.identity_};
}

// Tcl doesn't tell when it takes a new object.
bool PtrHandleType::isInTcl(const PtrHandleBase& handle) {
    return handle.valueCount_ > (isNew(handle.value_) ? 1 : 0);
}

TclObject PtrHandleType::keep(PtrHandleBase& handle) { return isInTcl(handle) ? valueOf(handle) : nullptr; }

bool PtrHandleType::isLast(const PtrHandleBase& handle, const TclObject& kept) {
    return handle.valueCount_ == 1 && static_cast<Tcl_Obj*>(kept)->refCount == 1;
}

void PtrHandleType::loseValue(PtrHandleBase& handle) {
    --handle.valueCount_;
    if (!isInTcl(handle)) release(handle);
}

void PtrHandleType::release(PtrHandleBase& handle) {
    handle.valueCount_ = 0;
    handle.OnRelease();
    delete &handle;
}

void PtrHandleType::releaseAll(Tcl_Interp* interp) {
    const std::uint64_t home = WeakInterp(interp).identity();  // other threads' interpreters may be ending
    std::vector<std::uint64_t> identities;
    {
        const std::lock_guard lock(living().mutex);
        for (const auto& [identity, handle] : living().byIdentity) {
            if (handle->interp_.identity() == home) identities.push_back(identity);
        }
    }
    for (const std::uint64_t identity : identities) {
        PtrHandleBase* const handle = find(identity);  // one may end another
        if (handle && isInTcl(*handle)) release(*handle);
    }
}

void PtrHandleType::FreePtrHandleIntRep(Tcl_Obj* obj) {
    PtrHandleBase* const handle = find(identityOf(obj));
    obj->typePtr = nullptr;
    if (!handle) return;
    if (handle->value_ == obj) handle->value_ = nullptr;
    if (isOnlyConverted(obj) &&
        InterpHandles::keepConverted(handle->interp_.getForItsData(), obj, handle->identity_))
        return;
    loseValue(*handle);
}

void PtrHandleType::giveTypeBack(Tcl_Obj* obj, std::uint64_t identity) {
    PtrHandleBase* const handle = find(identity);
    if (!handle) return;
    if (IsPtrHandleObj(obj))
        return loseValue(*handle);  // somebody has made it the value of a handle meanwhile
    giveType(obj, *handle);
    if (!handle->value_) handle->value_ = obj;
}

void PtrHandleType::loseTrace(std::uint64_t identity) {
    PtrHandleBase* const handle = find(identity);
    if (!handle) return;
    const TclObject last = valueOf(*handle);
    --handle->valueCount_;
}

// Tcl copies a value to change the copy, so that must read as the original does.
void PtrHandleType::DupPtrHandleIntRep(Tcl_Obj* source, Tcl_Obj* copy) {
    PtrHandleBase* const original = find(identityOf(source));
    if (!original) {
        copy->typePtr = source->typePtr;
        copy->internalRep = source->internalRep;
        return;
    }
    if (!copy->bytes) giveText(copy, Tcl_GetString(source));
    auto* const handle = static_cast<PtrHandleBase*>(original->CreateHandle(original->GetTclInterp()));
    adopt(handle ? *handle : *original, copy);
    if (!handle) return;
    setValue(*handle, copy);
    handle->pointer_ = original->pointer_;
    {
        const std::lock_guard lock(living().mutex);
        handle->name_ = original->name_;
        living().copies.emplace(handle->name_, handle);
    }
    handle->OnDuplicate();
}

void PtrHandleType::UpdatePtrHandleString(Tcl_Obj* obj) {
    PtrHandleBase* const handle = find(identityOf(obj));
    const std::string own = handle ? tcl::fromUtf8(handle->GetString()) : "";
    // An empty one would read as if Tcl had given the object another value.
    giveText(obj, own.empty() ? HandleText::shortFor(identityOf(obj)) : own);
}

int PtrHandleType::SetPtrHandleFromAny(Tcl_Interp* interp, Tcl_Obj* obj) {
    const std::string_view text = Tcl_GetString(obj);
    const auto name = HandleText::read(text);
    if (PtrHandleBase* const handle = name && name->isLong ? named(text, nullptr) : nullptr) {
        adopt(*handle, obj);
        return TCL_OK;
    }
    const char* const complaint = interp ? HandleText::complaintAbout(text) : nullptr;
    if (complaint) Tcl_SetObjResult(interp, TclObject(complaint));
    return TCL_ERROR;
}

}  // namespace Script
