#include "tcl/script/detail/PtrHandleType.h"

#include <cstring>
#include <mutex>
#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "tcl/script/detail/Attached.h"
#include "tcl/script/detail/Failures.h"

namespace Script {
namespace {

constexpr char kUnowned[] = "dorvel::unowned";

struct LivingHandles {
    std::mutex mutex;
    std::unordered_map<std::uint64_t, PtrHandleBase*> byIdentity;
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

// Tcl calls the same procedure when an object ends, when its only holder gives it another value, as a result
// is reset, and when it only changes its inner type. In the last case alone it has its text.
bool losesItsValue(const Tcl_Obj* obj) {
    return obj->refCount <= 0 || (obj->refCount == 1 && (!obj->bytes || obj->length == 0));
}

bool isHeld(const Tcl_Obj* obj) { return obj && obj->refCount > 0; }

}  // namespace

// The handles of an interpreter that have lost their owner at some time.
struct PtrHandleType::Unowned {
    std::unordered_set<std::uint64_t> identities;

    ~Unowned() {
        for (const std::uint64_t identity : identities) {
            PtrHandleBase* const handle = find(identity);
            if (!handle) continue;
            const bool isAbandoned = std::exchange(handle->absentOwner_, nullptr) != nullptr;
            if (!handle->owner_ || (isAbandoned && !isHeld(handle->owner_))) release(handle);
        }
    }
};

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
    }
    leaveInterpreter(handle);
    setOwner(handle, nullptr);
    if (handle.formerText_) Tcl_Free(handle.formerText_);
}

PtrHandleBase* PtrHandleType::find(std::uint64_t identity) {
    const std::lock_guard lock(living().mutex);
    const auto found = living().byIdentity.find(identity);
    return found == living().byIdentity.end() ? nullptr : found->second;
}

void PtrHandleType::bind(Tcl_Obj* obj, const PtrHandleBase& handle) {
    Tcl_InvalidateStringRep(obj);
    if (obj->typePtr && obj->typePtr->freeIntRepProc) obj->typePtr->freeIntRepProc(obj);
    Tcl_InvalidateStringRep(obj);  // another handle may have left its long text
    obj->typePtr = &PtrHandleObjType;
    obj->internalRep.ptrAndLongRep = {const_cast<PtrHandleBase*>(&handle), handle.identity_};
}

std::uint64_t PtrHandleType::identityOf(const Tcl_Obj* obj) { return obj->internalRep.ptrAndLongRep.value; }

void PtrHandleType::setOwner(PtrHandleBase& handle, Tcl_Obj* obj) {
    handle.absentOwner_ = nullptr;
    Tcl_Obj* const before = std::exchange(handle.owner_, obj);
    if (before && before != obj && before->refCount == 0) const TclObject lastHolder(before);
}

void PtrHandleType::leaveInterpreter(PtrHandleBase& handle) {
    Tcl_Interp* const interp = handle.GetTclInterp();
    if (!std::exchange(handle.hasCommands_, false) || !interp) return;
    attachedTo<Unowned>(interp, kUnowned).identities.erase(handle.identity_);
    Tcl_DeleteCommand(interp, textOf(handle).shortForm().c_str());
    Tcl_DeleteCommand(interp, textOf(handle).longForm().c_str());
}

PtrHandleBase* PtrHandleType::recover(Tcl_Obj* obj) {
    // A number or a list that has no text yet was never a handle.
    if (!IsPtrHandleObj(obj) && obj->bytes) SetPtrHandleFromAny(nullptr, obj);
    return PtrHandleBase::GetPtr(obj);
}

PtrHandleBase* PtrHandleType::recoverOwner(Tcl_Obj* obj) {
    const PtrHandleBase* const handle = namedByLongText(obj);
    return handle && handle->absentOwner_ == obj ? recover(obj) : PtrHandleBase::GetPtr(obj);
}

PtrHandleBase* PtrHandleType::namedByLongText(const Tcl_Obj* obj) {
    if (!obj->bytes) return nullptr;
    const auto numbers = HandleText::readLong({obj->bytes, static_cast<std::size_t>(obj->length)});
    PtrHandleBase* const handle = numbers ? find(numbers->identity) : nullptr;
    return handle && textOf(*handle) == *numbers ? handle : nullptr;
}

HandleText PtrHandleType::textOf(const PtrHandleBase& handle) {
    return {handle.identity_, reinterpret_cast<std::uintptr_t>(handle.pointer_), handle.interp_.identity()};
}

void PtrHandleType::release(PtrHandleBase* handle) {
    handle->OnRelease();
    delete handle;
}

void PtrHandleType::FreePtrHandleIntRep(Tcl_Obj* obj) {
    PtrHandleBase* const handle = find(identityOf(obj));
    obj->typePtr = nullptr;
    if (!handle) return;
    const bool wasOwner = handle->owner_ == obj || handle->absentOwner_ == obj;
    if (handle->owner_ == obj) handle->owner_ = nullptr;
    if (!losesItsValue(obj)) {
        if (wasOwner && !handle->absentOwner_) handle->absentOwner_ = obj;
        return flip(obj, *handle);
    }
    if (handle->absentOwner_ == obj) handle->absentOwner_ = nullptr;
    if (wasOwner && !handle->absentOwner_ && !isHeld(handle->owner_)) release(handle);
}

// The object is about to get another inner type: its text has to lead back to the handle.
void PtrHandleType::flip(Tcl_Obj* obj, PtrHandleBase& handle) {
    const std::string text = textOf(handle).longForm();
    if (obj->bytes && obj->length > 0) {
        if (handle.formerText_) Tcl_Free(handle.formerText_);
        handle.formerText_ = std::exchange(obj->bytes, nullptr);
    }
    Tcl_InvalidateStringRep(obj);
    giveText(obj, text);
    if (Tcl_Interp* const interp = handle.GetTclInterp()) {
        attachedTo<Unowned>(interp, kUnowned).identities.insert(handle.identity_);
        offerCommand(handle, text);
    }
}

void PtrHandleType::offerCommand(PtrHandleBase& handle, const std::string& name) {
    Tcl_Interp* const interp = handle.GetTclInterp();
    if (!interp || Tcl_FindCommand(interp, name.c_str(), nullptr, TCL_GLOBAL_ONLY)) return;
    handle.hasCommands_ = true;
    Tcl_CreateObjCommand(interp, name.c_str(), HandleCommandProc, nullptr, nullptr);
}

void PtrHandleType::DupPtrHandleIntRep(Tcl_Obj* source, Tcl_Obj* copy) {
    const PtrHandleBase* const original = find(identityOf(source));
    auto* const handle =
        original ? static_cast<PtrHandleBase*>(original->CreateHandle(original->GetTclInterp())) : nullptr;
    if (!handle) {
        copy->typePtr = source->typePtr;
        copy->internalRep = source->internalRep;
        return;
    }
    handle->pointer_ = original->pointer_;
    handle->SetPtr(copy);
    handle->OnDuplicate();
}

void PtrHandleType::UpdatePtrHandleString(Tcl_Obj* obj) {
    const std::string usual = HandleText{identityOf(obj)}.shortForm();
    PtrHandleBase* const handle = find(identityOf(obj));
    giveText(obj, handle ? handle->GetString() : usual.c_str());
    // Tcl looks a command up by the text that it finds, before the object learns that it is used as one.
    if (handle && usual == obj->bytes) offerCommand(*handle, usual);
}

int PtrHandleType::SetPtrHandleFromAny(Tcl_Interp* interp, Tcl_Obj* obj) {
    const char* const text = Tcl_GetString(obj);
    PtrHandleBase* const handle = namedByLongText(obj);
    if (!handle) {
        const char* const complaint = interp ? HandleText::complaintAbout(text) : nullptr;
        if (complaint) Tcl_SetObjResult(interp, TclObject(complaint));
        return TCL_ERROR;
    }
    bind(obj, *handle);
    if (handle->absentOwner_ == obj && !isHeld(handle->owner_)) setOwner(*handle, obj);
    if (!handle->owner_) handle->owner_ = obj;
    return TCL_OK;
}

int PtrHandleType::HandleCommandProc(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    if (objc == 0) return TCL_OK;
    PtrHandleBase* const handle =
        recover(objv[0]) ? PtrHandleBase::GetPtr(objv[0]) : PtrHandleBase::GetHandleFromTclObj(objv[0]);
    if (!handle) return TCL_OK;
    return withFailuresAsErrors(interp, [&] {
        const TclObject alive =
            handle->absentOwner_ || isHeld(handle->owner_) ? handle->GetTclObj() : nullptr;
        const auto held = Handle::ManufactureHandles(interp, {objv + 1, objv + objc});
        std::vector<Handle*> words = {handle};
        for (const auto& word : held) words.push_back(word.get());
        if (!handle->absentOwner_) Tcl_DeleteCommand(interp, textOf(*handle).longForm().c_str());
        return handle->Execute(objc, words.data(), interp);
    });
}

}  // namespace Script
