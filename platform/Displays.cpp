/*
 * Reports an empty list of displays, and 0 for the one under the cursor.
 */
#include "platform/Displays.h"

namespace Platform {

std::vector<Display> ListDisplays() { return {}; }
int DisplayUnderCursor() { return 0; }

} // namespace Platform
