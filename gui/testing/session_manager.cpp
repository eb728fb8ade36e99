// The session manager of one program, which finds it at the address in the first line that is written here.
// Each line that is read is something that a desktop does: "log out", "call off" or "end". The answer to the
// first is "agreed", or "refused" when the program has called the logout off.
#include <X11/SM/SMlib.h>
#include <poll.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

SmsConn program = nullptr;

void answer(const char* text) {
    std::puts(text);
    std::fflush(stdout);
}

// The state that is asked for at the start is no logout.
Status add(SmsConn connection, SmPointer, char*) {
    program = connection;
    char* const id = SmsGenerateClientID(program);
    SmsRegisterClientReply(program, id);
    std::free(id);
    SmsSaveYourself(program, SmSaveLocal, False, SmInteractStyleNone, False);
    return True;
}

void interacted(SmsConn, SmPointer, Bool cancels) {
    if (cancels) SmsShutdownCancelled(program);
}

void saved(SmsConn, SmPointer, Bool success) {
    static bool hasStarted = false;
    if (hasStarted) return answer(success ? "agreed" : "refused");
    hasStarted = true;
    SmsSaveComplete(program);
}

Status welcome(SmsConn, SmPointer, unsigned long* mask, SmsCallbacks* callbacks, char**) {
    *mask = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
            SmsSaveYourselfDoneProcMask | SmsSetPropertiesProcMask | SmsDeletePropertiesProcMask |
            SmsCloseConnectionProcMask;
    callbacks->register_client.callback = add;
    callbacks->interact_request.callback = [](SmsConn, SmPointer, int) { SmsInteract(program); };
    callbacks->interact_done.callback = interacted;
    callbacks->save_yourself_done.callback = saved;
    callbacks->set_properties.callback = [](SmsConn, SmPointer, int, SmProp**) {};
    callbacks->delete_properties.callback = [](SmsConn, SmPointer, int, char**) {};
    callbacks->close_connection.callback = [](SmsConn, SmPointer, int, char**) { std::exit(0); };
    return True;
}

void obey(std::string_view command) {
    if (command == "log out\n") SmsSaveYourself(program, SmSaveBoth, True, SmInteractStyleAny, False);
    if (command == "call off\n") SmsShutdownCancelled(program);
    if (command == "end\n") SmsDie(program);
}

// The others are for programs on other machines.
bool isLocal(IceListenObj door) {
    return std::string_view(IceGetListenConnectionString(door)).starts_with("local/");
}

}  // namespace

int main() {
    // The library complains there when its folder isn't the administrator's.
    if (!std::freopen("/dev/null", "w", stderr)) return 1;
    char vendor[] = "Test", release[] = "1", error[256] = {};
    const auto admit = [](char*) -> Bool { return True; };
    int count = 0;
    IceListenObj* doors = nullptr;
    if (!SmsInitialize(vendor, release, welcome, nullptr, admit, sizeof error, error) ||
        !IceListenForConnections(&count, &doors, sizeof error, error)) {
        answer(error);
        return 1;
    }
    IceListenObj* const door = std::find_if(doors, doors + count, isLocal);
    IceSetHostBasedAuthProc(*door, admit);
    answer(IceGetListenConnectionString(*door));

    IceAcceptStatus status = IceAcceptSuccess;
    IceConn connection = IceAcceptConnection(*door, &status);
    if (!connection) return 1;
    IceFreeListenObjs(count, doors);
    std::setvbuf(stdin, nullptr, _IONBF, 0);  // or poll() would miss what is read ahead
    pollfd inputs[] = {{IceConnectionNumber(connection), POLLIN, 0}, {0, POLLIN, 0}};
    while (poll(inputs, 2, -1) > 0) {
        if (inputs[0].revents &&
            IceProcessMessages(connection, nullptr, nullptr) != IceProcessMessagesSuccess)
            return 0;
        if (char line[16]; inputs[1].revents) {
            if (!std::fgets(line, sizeof line, stdin)) return 0;
            obey(line);
        }
    }
}
