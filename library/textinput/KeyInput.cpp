/*
 * Answers the typed-text calls without any editors: setup reports success, creating a handle gives
 * -1, and calls on a handle fail or give an empty text. KeyInputHandles.cpp defines the same
 * functions, so only one of the two can be linked.
 */
#include "library/textinput/KeyInput.h"

namespace ReRuv {

int TextInput_Initialize() { return 0; }
int TextInput_Terminate() { return 0; }
int TextInput_ProcessKeys() { return 0; }
int SetUseIME(int) { return 0; }
int CreateKeyInputHandle(int, int, int, int, int, int) { return -1; }
int DeleteKeyInputHandle(int) { return -1; }
int ActivateKeyInput(int) { return -1; }
int GetKeyInputStatus(int) { return -1; }
std::string GetKeyInputText(int) { return {}; }
int SetKeyInputText(std::string_view, int) { return -1; }
int DrawKeyInputText(int, int, int, int) { return -1; }
int SetKeyInputColors(const KeyInputColors&) { return 0; }

} // namespace ReRuv
