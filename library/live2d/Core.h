// Loads the Live2D core library and finds its functions.
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

// By default, and for an empty path, the library is "libLive2DCubismCore.so" from the system's folders;
// nothing is logged when that is missing.
void Live2D_SetCorePath(std::string path);

int Live2D_LoadCore(); // also -1 when a function is missing, but then the library stays loaded
int Live2D_UnloadCore();

void* Live2D_CoreFunction(std::string_view name); // null for an unknown or missing function

} // namespace ReRuv
