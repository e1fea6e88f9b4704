// Loads the Live2D core library and finds its functions.
#pragma once

#include <string>
#include <string_view>

namespace ReRuv {

// Empty, as at first: "libLive2DCubismCore.so" from the system's libraries, and no word when it is missing.
void Live2D_SetCorePath(std::string path);

int Live2D_LoadCore(); // -1 also when a function is missing; the library then stays loaded
int Live2D_UnloadCore();

void* Live2D_CoreFunction(std::string_view name); // null for one that isn't bound

} // namespace ReRuv
