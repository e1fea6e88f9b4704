/*
 * Ignores every call; no state of a text input is kept.
 */
#include "platform/TextInput.h"

namespace Platform {

void StartTextInput() {}
void StopTextInput() {}
void CancelComposition() {}
void SetTextInputPlace(int, int, int, int) {}

} // namespace Platform
