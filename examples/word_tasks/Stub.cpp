// libGenWordsStub.so: declares the example's Tcl commands, one for each way to bind native code.
#include <tcl.h>

#include <memory>
#include <string>
#include <vector>

#include "Words.h"
#include "tcl/script/handles/PtrHandleBase.h"
#include "tcl/script/handles/ValueHandles.h"
#include "tcl/script/tasks/CommandLine.h"

using namespace Script;

namespace {

const TclTypeBuiltin kText("string"), kNumber("int32");
const TclTypeRange kFew("1 to 9", 1, 9);
const TclType* const kTypes[] = {&kText, &kNumber, &kFew, nullptr};

int resultOf(TclCmdArgs& arguments) {
    if (!arguments.GetError()) return TCL_OK;
    arguments.SetTclErrorResult(arguments.GetErrorString().c_str());
    return TCL_ERROR;
}

// A typed command:  repeat text ?-times n?
int repeat(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    TclCmdArgFmtIn textFormat("text", &kText, nullptr, nullptr, nullptr),
        timesFormat("times", &kFew, "2", nullptr, nullptr);
    TclCmdArgFmt* const required[] = {&textFormat, nullptr};
    TclCmdArgFmt* const optional[] = {&timesFormat, nullptr};
    const char* const parameters[] = {"text", nullptr, "times", nullptr, nullptr};
    TclCmdArgs arguments(interp, kTypes, parameters, "string", required, optional);

    String text, result;
    int times = 0;
    void* const variables[] = {&text, &times, nullptr};
    arguments.SetTclArgs(objc, objv);
    arguments.SetCppArgPtrs(&result, variables);
    arguments.SetCppArgs(false);
    for (int i = 0; i < times; ++i) result += text;
    arguments.CopyBackCppArgs(false);
    return resultOf(arguments);
}

// A native object, which all its handles share.
struct WordList : std::enable_shared_from_this<WordList> {
    std::vector<std::string> words;
};

// Its handle:  $list add word…   $list elements
class WordListHandle final : public PtrHandleBase {
public:
    WordListHandle(std::shared_ptr<WordList> list, Tcl_Interp* interp)
        : PtrHandleBase(list.get(), interp), list_(std::move(list)) {}

    int Execute(int objc, Handle* const objv[], Tcl_Interp* interp) override {
        const std::string operation = objc > 1 ? objv[1]->GetString() : "";
        if (operation == "add") {
            for (int i = 2; i < objc; ++i) list_->words.emplace_back(objv[i]->GetString());
            return TCL_OK;
        }
        if (operation == "elements") {  // which lets foreach walk it
            TclListHandle elements;
            for (const std::string& word : list_->words) {
                const TclStringHandle element(word.c_str(), interp);
                elements.AppendElement(&element);
            }
            elements.SetResult(interp);
            return TCL_OK;
        }
        TclStringHandle("a word list knows add and elements", interp).SetResult(interp);
        return TCL_ERROR;
    }

private:
    Handle* CreateHandle(Tcl_Interp* interp) const override { return new WordListHandle(nullptr, interp); }
    void OnDuplicate() override {
        void* list = nullptr;
        GetValue(&list);
        list_ = static_cast<WordList*>(list)->shared_from_this();
    }

    std::shared_ptr<WordList> list_;
};

int wordList(void*, Tcl_Interp* interp, int, Tcl_Obj* const[]) {
    (new WordListHandle(std::make_shared<WordList>(), interp))->SetResult(interp);  // Tcl deletes it
    return TCL_OK;
}

// Both tasks take  text ?-longest variable?
struct TaskArguments {
    TaskArguments(Tcl_Interp* interp, const char* resultType)
        : set(interp, kTypes, kParameters, resultType, required, optional) {}

    static constexpr const char* kParameters[] = {"text", nullptr, "longest", nullptr, nullptr};
    TclCmdArgFmtIn text{"text", &kText, nullptr, nullptr, nullptr};
    TclCmdArgFmtOut longest{"longest", &kText, nullptr};
    TclCmdArgFmt* const required[2] = {&text, nullptr};
    TclCmdArgFmt* const optional[2] = {&longest, nullptr};
    TclCmdArgs set;
};

int runTask(CommandLine& line, int objc, Tcl_Obj* const objv[]) {
    CommandLine* const lines[] = {&line, nullptr};
    TaskStub stub(lines);
    try {
        stub.SetTclArgs(objc, objv);
        stub.CallImplementation();
    } catch (Port::Exception& exception) {
        line.CatchPortException(exception);
    } catch (std::exception& exception) {
        line.CatchStdException(exception);
    }
    return resultOf(*line.GetTclCmdArgs());
}

void callCountWords(CppCommandLine* line, void (*entry)()) {
    String text, longest;
    int count = 0;
    void* const variables[] = {&text, &longest, nullptr};
    line->SetCppArgPtrs(&count, variables);
    line->GetTclCmdArgs()->SetCppArgs(line->GetFromCpp());
    if (!line->HasError()) count = reinterpret_cast<decltype(&countWords)>(entry)(text, longest);
    line->CopyBackArgs();
}

// A task that libGenWords.so carries out.
int words(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    TaskArguments arguments(interp, "int32");
    CppCommandLine line("Words", TaskFlavorGen, false, &arguments.set, "countWords", callCountWords);
    return runTask(line, objc, objv);
}

// A task that Shout.tcl carries out.
int shout(void*, Tcl_Interp* interp, int objc, Tcl_Obj* const objv[]) {
    TaskArguments arguments(interp, "string");
    TclCommandLine line("Shout", TaskFlavorGen, false, &arguments.set);
    return runTask(line, objc, objv);
}

}  // namespace

extern "C" DORVEL_API int Words_Init(Tcl_Interp* interp) {
    Tcl_CreateObjCommand(interp, "repeat", repeat, nullptr, nullptr);
    Tcl_CreateObjCommand(interp, "word_list", wordList, nullptr, nullptr);
    Tcl_CreateObjCommand(interp, "words", words, nullptr, nullptr);
    Tcl_CreateObjCommand(interp, "shout", shout, nullptr, nullptr);
    return TCL_OK;
}
