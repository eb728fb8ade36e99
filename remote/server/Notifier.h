#pragma once

// Makes Tcl wait for events in the thread that serves them. Its own notifier waits in a second one, and each
// request would pay for two changes of thread. Called before anything else of Tcl.
void waitForEventsInThisThread();
