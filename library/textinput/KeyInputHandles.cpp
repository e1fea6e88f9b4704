#include "library/core/Log.h"
#include "library/input/InputCalls.h"
#include "library/textinput/KeyInput.h"
#include "library/textinput/KeyInputRecord.h"
#include "library/textinput/TypedText.h"
#include "platform/desktop/TextInput.h"
#include "platform/system/CodePages.h"

namespace ReRuv {
namespace {

constexpr int MostEditors = 256;

HandleTable<KeyInputRecord> editors;
int activeEditor = -1;
bool alwaysTyping = false;
bool typing = false; // the desktop sends text

// Keys belong to the game unless somebody types: an input method would take them away.
void RefreshTyping() {
    const bool wanted = alwaysTyping || activeEditor != -1;
    if (wanted == typing) return;
    typing = wanted;
    if (wanted)
        Platform::StartTextInput();
    else
        Platform::StopTextInput();
}

void Activate(int handle) {
    activeEditor = handle;
    RefreshTyping();
}

HeldModifiers ReadModifiers() {
    constexpr int LeftShift = 42, RightShift = 54, LeftControl = 29, RightControl = 157;
    return {.shift = CheckKeyDown(LeftShift) || CheckKeyDown(RightShift),
            .control = CheckKeyDown(LeftControl) || CheckKeyDown(RightControl)};
}

} // namespace

KeyInputRecord* FindKeyInput(int handle) { return editors.Find(handle); }
int ActiveKeyInput() { return activeEditor; }

int TextInput_Initialize() {
    LogText("文字コードバッファの初期化を行います... ");
    editors.Register({HandleType::KeyInput, MostEditors, "KeyInput"});
    typing = false;
    RefreshTyping();
    LogText("完了しました\n");
    return 0;
}

int TextInput_Terminate() {
    Activate(-1);
    return editors.IsRegistered() ? editors.Unregister() : 0;
}

int TextInput_ProcessKeys() {
    KeyInputRecord* record = FindKeyInput(activeEditor);
    if (!record || GetInputCharUnit(false).empty()) return 0;
    const HeldModifiers held = ReadModifiers();
    while (!record->editor.HasEnded()) {
        const std::u16string character = GetInputCharUnit(true);
        if (character.empty()) break;
        const std::u32string code = ToUtf32(Platform::Utf16ToUtf8(character));
        if (!code.empty()) record->editor.Take(code[0], held);
    }
    if (record->editor.HasEnded()) Activate(-1);
    return 0;
}

int SetUseIME(int flag) {
    alwaysTyping = flag != 0;
    RefreshTyping();
    return 0;
}

int CreateKeyInputHandle(int maximumLength, int cancelAllowed, int singleByteOnly, int digitsOnly,
                         int multiByteOnly, int enterInsertsLineFeed) {
    if (maximumLength <= 0) return -1;
    const int handle = editors.Create();
    KeyInputRecord* record = FindKeyInput(handle);
    if (!record) return -1;
    record->editor = LineEditor({.maximumLength = maximumLength,
                                 .cancelAllowed = cancelAllowed != 0,
                                 .singleByteOnly = singleByteOnly != 0,
                                 .multiByteOnly = multiByteOnly != 0,
                                 .digitsOnly = digitsOnly != 0,
                                 .enterInsertsLineFeed = enterInsertsLineFeed != 0});
    ClearInputCharBuf();
    return handle;
}

int DeleteKeyInputHandle(int handle) {
    if (!FindKeyInput(handle)) return -1;
    if (handle == activeEditor) Activate(-1);
    return editors.Delete(handle);
}

int ActivateKeyInput(int handle) {
    KeyInputRecord* record = FindKeyInput(handle);
    if (handle >= 0 && !record) return -1;
    if (record && handle == activeEditor && !record->editor.HasEnded()) return 0;
    if (KeyInputRecord* before = FindKeyInput(activeEditor)) before->editor.ClearSelection();
    if (record) {
        ClearInputCharBuf();
        record->editor.Restart();
    }
    Activate(record ? handle : -1);
    return 0;
}

int GetKeyInputStatus(int handle) {
    const KeyInputRecord* record = FindKeyInput(handle);
    if (!record) return -1;
    if (!record->editor.HasEnded()) return 0;
    return record->editor.WasCancelled() ? 2 : 1;
}

std::string GetKeyInputText(int handle) {
    const KeyInputRecord* record = FindKeyInput(handle);
    return record ? ToUtf8(record->editor.Text()) : std::string();
}

int SetKeyInputText(std::string_view text, int handle) {
    KeyInputRecord* record = FindKeyInput(handle);
    if (!record) return -1;
    record->editor.SetText(ToUtf32(text));
    return 0;
}

} // namespace ReRuv
