#pragma once

// Register access knows one port for its debug server, so tests that run side by side need a loopback network
// each. This gives one to the calling thread and to all that it starts from then on. Where the system allows
// none, it waits until no other process is behind this call. Throws std::runtime_error when that fails too.
void enterPrivateNetwork();
