#pragma once

#include <cstdint>

#include "platform/Export.h"

// Lets one program ask another, by its process id, to halt, and a program notice that, or that the user has
// interrupted it. Long work asks CheckHalt() often; that costs next to nothing.
//
// What a request does is the program's choice: its handler looks at GetAction() and calls SetHaltValue().
// Without a handler requests are taken and forgotten. All programs of one user that use this layer can be
// asked. Any thread may call any function.
class DORVEL_API Port_Halt {
public:
    enum HaltCode : std::int32_t {
        HALT_EXIT = 1,  // CheckHalt ends the program
        HALT_NONE = 4,  // no request
        // 2 and 3 mean halt, too, and leave it to the program how. With any other value it goes on.
    };

    // Asks a program to halt, in place of what it was asked before. Nothing happens when there is none.
    static void SendSignal(std::uint32_t process, HaltCode code);
    // The answer is 0 while the program hasn't noticed the request yet, else 1.
    static int IsSignalDelivered(std::uint32_t process);

    // Calls the handler when there is a request or an interrupt, then answers the halt value. When that is
    // HALT_EXIT, ends the program with exit code 0.
    static HaltCode CheckHalt();
    static bool CheckForHaltCmd() { return CodeMeansHalt(CheckHalt()); }
    static bool CheckForContinueCmd() { return CodeMeansContinue(CheckHalt()); }
    static unsigned char Halted() { return CheckHalt() != 0; }
    static constexpr bool CodeMeansHalt(HaltCode code) { return code >= 1 && code <= 3; }
    static constexpr bool CodeMeansContinue(HaltCode code) { return !CodeMeansHalt(code); }

    // What the program is asked for, while its handler runs. After an interrupt, and at all other times, it
    // is HALT_NONE.
    static HaltCode GetAction();
    static void SetHandler(void (*handler)());
    // Sets what CheckHalt answers from now on; at first that is 0.
    static void SetHaltValue(HaltCode value);
    // Lets the next CheckHalt call the handler, as if there were a request.
    static void SetNotify();

    // After Start() an interrupt (Ctrl+C) does the same as SetNotify(); after Stop() it ends the program
    // again.
    static void Start();
    static void Stop();

private:
    friend class Port_HaltInit;
    static void Initialize();
    static void Finalize();
    static void callHandler();
};

// Other programs can ask this one to halt as long as it has an object of this type. The library itself holds
// one.
class DORVEL_API Port_HaltInit {
public:
    Port_HaltInit();
    Port_HaltInit(const Port_HaltInit&) = delete;
    ~Port_HaltInit();
};
