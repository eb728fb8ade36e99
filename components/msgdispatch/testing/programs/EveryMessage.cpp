#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/messages/Port_MsgManData.h"

// Issues a message of each type; the last one ends it.
int main() {
    PORT_MESSAGE("Pel").issueStatus("status %d\n", 1);
    PORT_MESSAGE("Pel").issueDebug("debug %d", 2);
    PORT_MESSAGE("Pel").issueInfo("info %d", 3);
    PORT_MESSAGE("Pel").issueWarning("warning %d", 4);
    PORT_MESSAGE("Pel").issueError("error %d", 5);
    PORT_MESSAGE("Pel").issueInternal("internal %d", 6);
    PORT_MESSAGE("Pel").issueFatal(7, "fatal %d", 7);
}
