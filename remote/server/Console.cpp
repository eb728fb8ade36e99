#include "remote/server/Console.h"

#include <tcl.h>

#include <algorithm>
#include <cstdlib>

#include "remote/server/StandardFiles.h"

namespace {

void write(int standardChannel, const std::string& text) {
    const Tcl_Channel channel = Tcl_GetStdChannel(standardChannel);
    if (!channel) return;
    Tcl_WriteChars(channel, text.data(), static_cast<int>(text.size()));
    Tcl_Flush(channel);
}

int exitCommand(void* actions, Tcl_Interp*, int, Tcl_Obj* const*) {
    static_cast<Console::Actions*>(actions)->exit();
    return TCL_OK;
}

int delayCommand(void* actions, Tcl_Interp* interpreter, int count, Tcl_Obj* const* words) {
    constexpr std::int64_t kLongest = 60'000;
    if (count > 2) {
        Tcl_SetObjResult(interpreter, Tcl_NewStringObj("Usage: pel_delay ?ms?  (default no delay)", -1));
        return TCL_ERROR;
    }
    const std::int64_t wanted = count == 2 ? std::strtoll(Tcl_GetString(words[1]), nullptr, 10) : 0;
    static_cast<Console::Actions*>(actions)->delayRequests(
        std::chrono::milliseconds(std::clamp<std::int64_t>(wanted, 0, kLongest)));
    return TCL_OK;
}

}  // namespace

Console::Console(Actions actions) : interpreter_(Tcl_CreateInterp()), actions_(std::move(actions)) {
    Tcl_SetVar(interpreter_, "tcl_interactive", "1", TCL_GLOBAL_ONLY);
}

Console::~Console() {
    stopListening();
    Tcl_DeleteInterp(interpreter_);
}

bool Console::initialize() {
    if (Tcl_Init(interpreter_) != TCL_OK) {
        write(TCL_STDERR, std::string("application-specific initialization failed: ") +
                              Tcl_GetStringResult(interpreter_) + "\n");
        return false;
    }
    Tcl_CreateObjCommand(interpreter_, "exit", exitCommand, &actions_, nullptr);
    Tcl_CreateObjCommand(interpreter_, "pel_delay", delayCommand, &actions_, nullptr);
    return true;
}

void Console::listen() {
    input_ = Tcl_GetStdChannel(TCL_STDIN);
    isOver_ = isOver_ || !input_;
    if (input_) Tcl_CreateChannelHandler(input_, TCL_READABLE, onInput, this);
}

void Console::stopListening() {
    // A command may have closed the channel.
    if (input_ && input_ == Tcl_GetStdChannel(TCL_STDIN)) Tcl_DeleteChannelHandler(input_, onInput, this);
    input_ = nullptr;
}

void Console::onInput(void* console, int) {
    events::guarded([console] { static_cast<Console*>(console)->readLine(); });
}

void Console::readLine() {
    if (!standard_files::mayReadInput()) {
        stopListening();
        pause_.emplace(std::chrono::milliseconds(200), [this] { listen(); });
        return;
    }
    Tcl_DString line;
    Tcl_DStringInit(&line);
    // Only for this moment: a terminal is shared with the output and with other programs.
    Tcl_SetChannelOption(nullptr, input_, "-blocking", "0");
    const bool hasLine = Tcl_Gets(input_, &line) >= 0;
    const bool isUnfinished = !hasLine && Tcl_InputBlocked(input_);
    Tcl_SetChannelOption(nullptr, input_, "-blocking", "1");
    const std::string text = Tcl_DStringValue(&line);
    Tcl_DStringFree(&line);
    if (isUnfinished) return;  // the rest of the line is still to come
    isOver_ = !hasLine;
    if (isOver_ && command_.empty()) return;

    command_ += text + '\n';
    if (Tcl_CommandComplete(command_.c_str())) evaluate();
    prompt();
}

void Console::evaluate() {
    Tcl_Obj* const command = Tcl_NewStringObj(command_.data(), static_cast<int>(command_.size()));
    command_.clear();
    Tcl_IncrRefCount(command);
    stopListening();  // the command may read the rest of the input
    Tcl_RecordAndEvalObj(interpreter_, command, TCL_EVAL_GLOBAL);
    listen();
    Tcl_DecrRefCount(command);
    if (const std::string result = Tcl_GetStringResult(interpreter_); !result.empty()) {
        write(TCL_STDOUT, result + "\n");
    }
    Tcl_ResetResult(interpreter_);
}

void Console::prompt() const {
    if (!standard_files::takeOutput()) return;
    if (!Tcl_GetVar(interpreter_, "tcl_prompt1", TCL_GLOBAL_ONLY)) write(TCL_STDOUT, "PEL % ");
}

void Console::show(const std::string& text) const { write(TCL_STDOUT, text); }

void Console::note(const std::string& text) const {
    if (standard_files::takeOutput()) show(text);
    prompt();
}
