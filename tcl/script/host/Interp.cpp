#include "tcl/script/host/Interp.h"

#include <tcl.h>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "tcl/script/handles/PtrHandleBase.h"
#include "tcl/script/tasks/TaskFiles.h"
#include "tcl/text/Text.h"

namespace Script {

class Interp::Shared {
public:
    explicit Shared(Tcl_Interp* given) : interp_(given), isToBeMade_(!given) {}
    Shared(const Shared&) = delete;
    ~Shared() {
        if (isOwned_ && interp_.get()) deleteInterp(interp_.get());
    }

    // Null when there is none, and when this call fails to prepare it.
    Tcl_Interp* use() { return !isToBeMade_ || make() ? interp_.get() : nullptr; }
    bool hasEnded() const { return !isToBeMade_ && !interp_.get(); }
    const Port_ThrThreadID* thread() const { return thread_.get(); }

private:
    bool make();

    WeakInterp interp_;
    bool isToBeMade_;
    bool isOwned_ = false;
    std::unique_ptr<Port_ThrThreadID> thread_;
};

bool Interp::Shared::make() {
    const auto fail = [](const char* format, auto... values) {
        PORT_MESSAGE("Scripting").issueError(format, values...);
        return false;
    };
    useInstalledTclLibrary();
    Tcl_Interp* const interp = createInterp();
    if (!interp) return fail("Couldn't create Tcl interpreter\n");
    interp_ = interp;
    isToBeMade_ = false;
    isOwned_ = true;
    if (Tcl_Init(interp) == TCL_ERROR) return fail("Couldn't run Tcl library initialization script\n");
    if (evalFile(interp, GetInitScriptPathName().c_str()) != TCL_OK)
        return fail("Couldn't run Dorvel Tcl initialization script\n");
    if (String command; addPackageFolders(interp, &command) != TCL_OK) {
        return fail("Tcl Command \"%s\" generated error \"%s\"\n", command.c_str(),
                    tcl::resultOf(interp).c_str());
    }
    thread_ = Port_ThrThreadID::getID();
    return true;
}

namespace {

// A script may delete the interpreter that runs it.
int evaluate(Tcl_Interp* interp, int (*how)(Tcl_Interp*, const char*), const String& what) {
    if (!interp) return TCL_ERROR;
    Tcl_Preserve(interp);
    const int code = how(interp, what.c_str());
    Tcl_Release(interp);
    return code;
}

}  // namespace

Interp::Interp() : Interp(nullptr) {}
Interp::Interp(Tcl_Interp* interp) : shared_(std::make_shared<Shared>(interp)) {}

int Interp::Eval(const String& fileName) { return evaluate(shared_->use(), evalFile, fileName); }
int Interp::EvalCmd(const String& script) {
    // Tcl_Eval would make a text of the result, and so release an object that only the script has held.
    constexpr auto eval = [](Tcl_Interp* interp, const char* text) {
        return Tcl_EvalEx(interp, text, -1, 0);
    };
    return evaluate(shared_->use(), eval, tcl::fromUtf8(script).c_str());
}

Tcl_Interp* Interp::GetInterp() const {
    if (Tcl_Interp* const interp = shared_->use()) return interp;
    throw Port::Exception(PORT_ORIGIN("Scripting"), "Cannot initialize Tcl");
}

const Port_ThrThreadID* Interp::GetThreadID() const { return shared_->use() ? shared_->thread() : nullptr; }

int Interp::SetVar2Handle(const String& name, std::unique_ptr<Handle> handle) {
    Tcl_Interp* const interp = shared_->use();
    if (!interp || !handle || !handle->GetTclObj()) return TCL_ERROR;
    const TclObject object = handle->GetTclObj();
    // A pointer handle is its object's from now on, also where Tcl refuses that. Of a value only the object
    // is needed.
    if (PtrHandleBase::GetPtr(object) == handle.get()) static_cast<void>(handle.release());
    return Tcl_SetVar2Ex(interp, tcl::fromUtf8(name).c_str(), nullptr, object, TCL_GLOBAL_ONLY) ? TCL_OK
                                                                                                : TCL_ERROR;
}

std::shared_ptr<Interp> InterpSingleton::Get() {
    static std::shared_ptr<Interp> wrapper;
    Tcl_Interp* const interp = Script::GetInterp();
    if (interp && (!wrapper || wrapper->shared_->hasEnded())) wrapper = std::make_shared<Interp>(interp);
    return wrapper;
}

void InterpSingleton::Set(std::unique_ptr<Interp> interp) { SetInterp(interp->GetInterp()); }

}  // namespace Script
