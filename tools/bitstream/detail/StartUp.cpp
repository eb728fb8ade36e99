#include "foundation/portability/Port_StartUp.h"
