// Keeps a game from running twice. The system frees the name when the process ends, also after a crash.
#pragma once

#include <string_view>

namespace Platform {

bool ClaimInstance(std::string_view name); // false when another process holds this name
void ReleaseInstance();

} // namespace Platform
