// Names of files as scripts give them.
#pragma once

#include <string>
#include <string_view>

namespace Tarnel {

// Compiled and doubled backslashes become single ones.
std::string NormaliseScriptPath(std::string_view name);

} // namespace Tarnel
