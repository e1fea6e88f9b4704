// What stands behind the handle of a line editor.
#pragma once

#include "library/core/HandleTable.h"
#include "library/textinput/LineEditor.h"

namespace ReRuv {

struct KeyInputRecord : HandleRecord {
    LineEditor editor;
};

KeyInputRecord* FindKeyInput(int handle); // null for a handle that is gone
int ActiveKeyInput();                     // -1: nothing is being typed

void ResetKeyInputColors();

} // namespace ReRuv
