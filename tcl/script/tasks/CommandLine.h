#pragma once

#include <exception>

#include "foundation/portability/messages/Port_Exception.h"
#include "tcl/script/tasks/TaskFiles.h"
#include "tcl/script/tasks/TclCmdArgs.h"

namespace Script {

// One call of a task, and the way in which it is carried out. The name and the argument set, in which all
// errors are collected, must outlive it. `fromCpp` is true when the caller is native code, not a Tcl command.
class DORVEL_API CommandLine {
public:
    CommandLine(const char* taskName, TaskFlavor flavor, bool fromCpp, TclCmdArgs* args)
        : taskName_(taskName), flavor_(flavor), fromCpp_(fromCpp), args_(args) {}
    virtual ~CommandLine() = default;

    // Runs the task, unless there is an error already. The answer is 0, or 1 when there is an error
    // afterwards.
    virtual int CallImplementation() = 0;
    virtual void SetTclArgs(int objc, Tcl_Obj* const objv[]) { args_->SetTclArgs(objc, objv); }

    const char* GetTaskName() const { return taskName_; }
    TaskFlavor GetTaskFlavor() const { return flavor_; }
    bool GetFromCpp() const { return fromCpp_; }
    TclCmdArgs* GetTclCmdArgs() { return args_; }
    // The selection is a mark for the task's code.
    void Select(bool on) { isSelected_ = on; }
    bool IsSelected() const { return isSelected_; }

    bool HasError() const { return args_->GetError(); }
    const String& GetError() const { return args_->GetErrorString(); }
    void AppendError(const char* text) { args_->AppendError(text); }
    // These add what the task's code has caught to the errors.
    void CatchPortException(Port::Exception& e);
    void CatchStdException(std::exception& e) { AppendError(e.what()); }
    void CatchUnknownException();

    // These hand the steps around a native implementation on to the argument set; see TclCmdArgs.
    void SetCppArgPtrs(void* result, void* const args[]);
    void CopyBackArgs() { args_->CopyBackCppArgs(fromCpp_); }

protected:
    CommandLine() = default;

private:
    const char* taskName_ = "";
    TaskFlavor flavor_ = TaskFlavorGen;
    bool fromCpp_ = false;
    bool isSelected_ = false;
    TclCmdArgs* args_ = nullptr;
};

class CppCommandLine;
// Casts `entry` to the type of the task's function, and calls that with the arguments.
using TaskCallFunction = void (*)(CppCommandLine* commandLine, void (*entry)());

// Carries a task out by the function `entryName` of its implementation library, which stays loaded.
class DORVEL_API CppCommandLine : public CommandLine {
public:
    CppCommandLine(const char* taskName, TaskFlavor flavor, bool fromCpp, TclCmdArgs* args,
                   const char* entryName, TaskCallFunction call)
        : CommandLine(taskName, flavor, fromCpp, args), entryName_(entryName), call_(call) {}

    // Throws Port::Exception when the library or the function is missing, and lets out what `call` throws.
    int CallImplementation() override;

private:
    const char* entryName_;
    TaskCallFunction call_;
    void (*entry_)() = nullptr;
};

// Carries a task out by its script, in a new interpreter for each call. The arguments are global variables
// there. Prints the paths of the two start scripts. Once the script is found, a Tcl caller gets errors as his
// result, and in his `errorInfo` also where in the script they arose.
class DORVEL_API TclCommandLine : public CommandLine {
public:
    using CommandLine::CommandLine;

    int CallImplementation() override;

private:
    void prepare(Tcl_Interp* interp);
    // Answers the stack trace of an error in the script.
    TclObject run(Tcl_Interp* interp, const String& script);
};

// Passes a call from Tcl on to the first of a task's command lines.
class DORVEL_API TaskStub {
public:
    explicit TaskStub(CommandLine* const commandLines[]) : commandLines_(commandLines) {}
    virtual ~TaskStub() = default;

    void SetTclArgs(int objc, Tcl_Obj* const objv[]);
    // The answer is 1 when SetTclArgs hasn't been called before.
    int CallImplementation() { return selected_ ? selected_->CallImplementation() : 1; }

private:
    CommandLine* const* commandLines_;
    CommandLine* selected_ = nullptr;
};

}  // namespace Script
