// Games ask for Windows fonts by name. These are the fonts that replace them here.
#pragma once

#include "platform/font/FontCatalog.h"

#include <string_view>

namespace Platform {

struct FontSubstitute {
    std::string_view name; // in lower case
    Script script;
    const char* families; // the best first; the system chooses among them
};

const FontSubstitute* FindFontSubstitute(std::string_view lowerCaseName); // null for unknown names

} // namespace Platform
