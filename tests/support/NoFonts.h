// Lets the whole test program run as on a machine without fonts, so that text looks the same everywhere.
#pragma once

#include <cstdlib>

namespace TestSupport {

inline const int withoutFonts = setenv("FONTCONFIG_FILE", TEST_DATA_FOLDER "/support/NoFonts.conf", 1);

} // namespace TestSupport
