// Typed text: up to 256 small line editors, one of them active at a time. Texts are in the library's
// encoding, and lengths count its bytes.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace ReRuv {

int TextInput_Initialize();
int TextInput_Terminate();
int TextInput_ProcessKeys(); // every message step: what was typed goes into the active editor

// An input method works only while an editor is active. In an editor for single-byte characters it also needs
// this flag.
int SetUseIME(int flag);
void RefreshImeState(int force); // `force` tells the desktop even if nothing changed

// The handle, or -1. Enter ends the editing unless it is to insert a line feed.
int CreateKeyInputHandle(int maximumLength, int cancelAllowed, int singleByteOnly, int digitsOnly,
                         int multiByteOnly, int enterInsertsLineFeed = 0);
int DeleteKeyInputHandle(int handle);
int ActivateKeyInput(int handle);        // a negative handle: no editor is active then
int GetKeyInputStatus(int handle);       // 0 editing, 1 ended by Enter, 2 cancelled, -1 no such handle
std::string GetKeyInputText(int handle); // empty when there is no such handle
int SetKeyInputText(std::string_view text, int handle);

int DrawKeyInputText(int x, int y, int handle, int drawCandidates);

// Colours as `GetScreenColorValue` gives them. An empty entry leaves its colour as it is or, from
// `CandidateBackground` to `SelectionBackground`, restores the default.
enum class KeyInputColor {
    Text,
    Cursor,
    CompositionBackground,
    CompositionCursor,
    ClauseUnderline,
    TargetBackground,
    Spare1,
    TextEdge,
    SelectedCandidateEdge,
    Spare2,
    CandidateFrame,
    CandidateBackground,
    SelectedText,
    SelectedEdge,
    SelectionBackground,
    CompositionText,
    CompositionEdge,
    Count
};
using KeyInputColors = std::array<std::optional<uint32_t>, size_t(KeyInputColor::Count)>;
int SetKeyInputColors(const KeyInputColors& colors);

} // namespace ReRuv
