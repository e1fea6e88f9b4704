/*
 * Keeps the table of line editors, decides which one gets the typed characters and answers the
 * calls on handles. `TextInput_Initialize` must run first, as it registers the table.
 * `ActivateKeyInput` then chooses an editor, and each `TextInput_ProcessKeys` moves the waiting
 * characters into it until it ends. Changes of the active editor go through `Activate`, so that
 * the desktop's text input and the composition stay in step with it. An editor that has ended
 * keeps its text and status until it is restarted or deleted.
 */
#include "library/core/Log.h"
#include "library/core/WindowListeners.h"
#include "library/text/Characters.h"
#include "library/textinput/KeyInput.h"
#include "library/textinput/KeyInputRecord.h"
#include "library/textinput/TypedText.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/TextInput.h"
#include "platform/system/CodePages.h"

namespace ReRuv {
namespace {

constexpr int MostEditors = 256;

constexpr WindowListener Listener{.event = TextInput_HandleEvent};

HandleTable<KeyInputRecord> editors;
int activeEditor = -1;
bool useIme = false;
bool typing = false; // the desktop sends text

void Activate(int handle) {
    activeEditor = handle;
    RefreshImeState(0);
}

// Only keys that are held right now count: a Shift tapped earlier must not select text.
HeldModifiers ReadModifiers() {
    namespace Key = Platform::Key;
    const Platform::HeldKeys held = Platform::Devices().Keys();
    return {.shift = held[Key::LeftShift] || held[Key::RightShift],
            .control = held[Key::LeftControl] || held[Key::RightControl]};
}

std::u32string PastedText() {
    // A UTF-8 character has at most 4 bytes, so this many bytes are enough for `MostTypedUnits`
    // characters, and a huge clipboard is not converted whole.
    constexpr size_t LongestCharacter = 4; // bytes
    return ToUtf32(Platform::GetClipboardText().value_or("").substr(0, MostTypedUnits * LongestCharacter));
}

void Edit(LineEditor& editor, char32_t code, HeldModifiers held) {
    if (code == EditPaste) return editor.Paste(PastedText());
    // Shift with Delete cuts. The copy is made before the editor takes the code, since that may
    // remove the selection; without a selection the clipboard keeps its content.
    const bool copies = code == EditCopy || code == EditCut || (code == EditDelete && held.shift);
    if (copies && !editor.SelectedText().empty()) Platform::SetClipboardText(ToUtf8(editor.SelectedText()));
    editor.Take(code, held);
}

} // namespace

KeyInputRecord* FindKeyInput(int handle) { return editors.Find(handle); }
int ActiveKeyInput() { return activeEditor; }

int TextInput_Initialize() {
    LogText("文字コードバッファの初期化を行います... ");
    editors.Register({HandleType::KeyInput, MostEditors, "KeyInput"});
    AddWindowListener(Listener);
    ResetKeyInputColors();
    // Forced because `typing` is already false at the start: otherwise the desktop would not be
    // told to stop.
    RefreshImeState(1);
    LogText("完了しました\n");
    return 0;
}

int TextInput_Terminate() {
    RemoveWindowListener(Listener);
    // Comes before the table goes, so that text input is off and no handle is left active.
    Activate(-1);
    return editors.IsRegistered() ? editors.Unregister() : 0;
}

int TextInput_ProcessKeys() {
    KeyInputRecord* record = FindKeyInput(activeEditor);
    if (!record || GetInputCharUnit(false).empty()) return 0;
    // Read once, and only if characters are waiting: all of them are taken with the same
    // modifiers.
    const HeldModifiers held = ReadModifiers();
    // Stops at the character that ends the editing; those behind it are not taken here.
    while (!record->editor.HasEnded()) {
        const std::u16string character = GetInputCharUnit(true);
        if (character.empty()) break;
        const std::u32string code = ToUtf32(Platform::Utf16ToUtf8(character));
        if (!code.empty()) Edit(record->editor, code[0], held);
    }
    if (record->editor.HasEnded()) Activate(-1);
    return 0;
}

int SetUseIME(int flag) {
    useIme = flag != 0;
    RefreshImeState(0);
    return 0;
}

// Turns text input on only while an editor is active: an input method would take keys away from the game.
void RefreshImeState(int force) {
    const KeyInputRecord* record = FindKeyInput(activeEditor);
    // Set on each call, while the desktop's text input below is switched only on a change or when
    // forced.
    EnableComposition(record && (useIme || !record->editor.Rules().singleByteOnly));
    if (typing == (record != nullptr) && !force) return;
    typing = record != nullptr;
    if (typing)
        Platform::StartTextInput();
    else
        Platform::StopTextInput();
}

int CreateKeyInputHandle(int maximumLength, int cancelAllowed, int singleByteOnly, int digitsOnly,
                         int multiByteOnly, int enterInsertsLineFeed) {
    if (maximumLength <= 0) return -1;
    const int handle = editors.Create();
    KeyInputRecord* record = FindKeyInput(handle);
    if (!record) return -1;
    record->editor = LineEditor({.maximumLength = maximumLength,
                                 .charCode = GetCharCodeFormat(),
                                 .cancelAllowed = cancelAllowed != 0,
                                 .singleByteOnly = singleByteOnly != 0,
                                 .multiByteOnly = multiByteOnly != 0,
                                 .digitsOnly = digitsOnly != 0,
                                 .enterInsertsLineFeed = enterInsertsLineFeed != 0});
    // Characters typed before the editor existed must not end up in it.
    ClearInputCharBuf();
    return handle;
}

int DeleteKeyInputHandle(int handle) {
    if (!FindKeyInput(handle)) return -1;
    // Must come before the deletion, or `activeEditor` would name an editor that is gone.
    if (handle == activeEditor) Activate(-1);
    return editors.Delete(handle);
}

int ActivateKeyInput(int handle) {
    KeyInputRecord* record = FindKeyInput(handle);
    // An unknown handle changes nothing, but a negative one goes on and leaves no editor active.
    if (handle >= 0 && !record) return -1;
    // A game may call this on every step: a repeated call must not restart the editor or drop
    // waiting characters.
    if (record && handle == activeEditor && !record->editor.HasEnded()) return 0;
    if (KeyInputRecord* before = FindKeyInput(activeEditor)) before->editor.ClearSelection();
    if (record) {
        // Drops what was typed for another editor or for none.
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
    // Editors hold UTF-32, so the text passes through UTF-8 on its way to the library's encoding.
    return record ? ToLibraryCode(ToUtf8(record->editor.Text())) : std::string();
}

int SetKeyInputText(std::string_view text, int handle) {
    KeyInputRecord* record = FindKeyInput(handle);
    if (!record) return -1;
    record->editor.SetText(ToUtf32(FromLibraryCode(text)));
    return 0;
}

} // namespace ReRuv
