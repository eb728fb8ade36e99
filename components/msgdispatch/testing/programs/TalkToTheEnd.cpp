#include <thread>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"

// Logs into the file that is named, and ends while its threads still issue messages.
int main(int, char** arguments) {
    Port_MsgDispatcher::turnOnXmlMsg(arguments[1]);
    for (int thread = 0; thread < 8; ++thread) {
        std::thread([thread] {
            for (int i = 0;; ++i) PORT_MESSAGE("Pel").issueWarning("%d.%d", thread, i);
        }).detach();
    }
    while (Port_MsgDispatcher::getWarnCount(true) < 500) std::this_thread::yield();
}
