/*
 * Answers questions about keys and pad buttons with fixed results, 0 or an empty name, whatever
 * the arguments are.
 */
#include "runtime/shell/KeyCodes.h"

namespace Tarnel {

int GetKeyboardInputCode(bool, bool, int&, int) { return 0; }
int GetPadInputCode(bool, bool, int&, int) { return 0; }
void SetKeyConfig(int, int, bool, SystemState&) {}
int GetKeyConfig(int, bool, const SystemState&) { return 0; }
std::string KeyName(int) { return {}; }
std::string PadButtonName(int, bool) { return {}; }

} // namespace Tarnel
