#pragma once

// The release of the whole system: what messages carry, clients announce and logs begin with.
#define DORVEL_RELEASE "12.1"
