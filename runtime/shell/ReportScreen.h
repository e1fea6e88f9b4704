// Shows the report of a mistake as a green band over the game.
#pragma once

#include "runtime/base/ShellHost.h"

namespace Tarnel {

// Waits for the confirm button or a click. F11 and F12 answer too, and do what they always do.
void ShowReportScreen(const ReportLines& lines);

} // namespace Tarnel
