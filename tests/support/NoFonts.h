// Lets the whole test program run as on a machine without fonts, so that text looks the same everywhere.
#pragma once

#include "tests/support/TestData.h"

#include <cstdlib>

namespace TestSupport {

inline const int withoutFonts =
    setenv("FONTCONFIG_FILE", (TestDataFolder() + "/support/NoFonts.conf").c_str(), 1);

} // namespace TestSupport
