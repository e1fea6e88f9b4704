/*
 * Lets the player type a line through the library's key input handle. OpenTextEntry creates the
 * handle, UpdateTextEntry polls it until the line is ended or cancelled, and the result goes to
 * the target variable. The interpreter owns the handle, with 0 for none, while ScriptState holds
 * the flags that all scripts share. Variables keep a backslash as three compiled bytes; the line
 * shows a plain one.
 */
#include "runtime/interpreter/TextEntry.h"

#include "library/font/FontSettings.h"
#include "library/font/TextCalls.h"
#include "library/graphics/ScreenColor.h"
#include "library/textinput/KeyInput.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Database.h"
#include "runtime/input/InputState.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <utility>

namespace Tarnel {
namespace {

constexpr std::string_view CompiledBackslash = "\x01\x02\x01";
constexpr int32_t ShortestEntry = 4, LongestEntry = 5000; // bytes

constexpr int32_t TextColourType = 12; // in the system database
enum TextColourRow { EntryText = 10, EntryBackground, EntryUnderline };

// These are compared with what GetKeyInputStatus returns. UpdateTextEntry treats any value other
// than Editing and Cancelled as an ended line.
enum EntryStatus { Editing = 0, Ended = 1, Cancelled = 2 };

// `state` becomes the shared textEntryState: 0 after a finished line, -1 after a cancelled one,
// where OpenTextEntry had set 1. The target and the text in front stay in the interpreter, as the
// callers use them after closing.
void CloseEntry(Game_Interpreter& interpreter, int32_t state) {
    ReRuv::DeleteKeyInputHandle(interpreter.textEntryHandle);
    // Zero marks the entry as closed and keeps CancelTextEntry from deleting the handle again.
    interpreter.textEntryHandle = 0;
    interpreter.textEntryNoCancel = 0;
    Scripts().textEntryOpen = 0;
    Scripts().textEntryState = state;
}

uint32_t TextColour(int32_t data) {
    const auto channel = [&](int32_t item) {
        // Negative values count as 0; there is no upper limit here.
        return std::max(0, Game().systemDatabase.ReadDatabaseValue(TextColourType, data, item));
    };
    const int32_t red = channel(0), green = channel(1), blue = channel(2);
    return ReRuv::GetScreenColorValue(red, green, blue);
}

} // namespace

void OpenTextEntry(Game_Interpreter& interpreter, const TextEntryRequest& request) {
    Scripts().textEntryOpen = 1;
    Scripts().textEntryState = 1;

    // These settings belong to the library's default font, not to the handle. The size is in
    // screen pixels: 20 at scale 2 becomes 40.
    ReRuv::SetDefaultFontSize(Game().state.defaultFontSize * Game().values.screenScale);
    ReRuv::SetDefaultFontName(Game().messageFonts.defaultFamily);
    ReRuv::SetDefaultFontThickness(Game().state.textThickness);
    ReRuv::SetDefaultFontType(Game().messageFonts.antiAliasDefault == 0 ? ReRuv::PlainFont
                                                                        : ReRuv::SmoothFont);
    ReRuv::SetUseIME(1);

    // Older games count lengths in characters of one and a half bytes.
    int64_t length = request.maximumLength;
    // A limit of 10 becomes 15 bytes, and 7 becomes 10, since the half is dropped. The 64-bit type
    // keeps the multiplication from overflowing.
    if (Game().basicData.DataVersion() < 230 || Game().basicData.isUtf8 != 1) length = length * 3 / 2;
    interpreter.textEntryHandle = ReRuv::CreateKeyInputHandle(
        int(std::clamp<int64_t>(length, ShortestEntry, LongestEntry)), request.cancelAllowed, 0, 0, 0);
    interpreter.textEntryNoCancel = !request.cancelAllowed;
    interpreter.textEntryTarget = request.target;
    ReRuv::ActivateKeyInput(interpreter.textEntryHandle);
    if (request.existing)
        ReRuv::SetKeyInputText(ReplaceAll(*request.existing, CompiledBackslash, "\\"),
                               interpreter.textEntryHandle);
}

bool UpdateTextEntry(Game_Interpreter& interpreter) {
    const InputState& input = Game().input;
    // Up to data version 202, Escape leaves the line even where cancelling isn't allowed.
    const bool escaped =
        input.escPressed && (interpreter.textEntryNoCancel == 0 || Game().basicData.DataVersion() <= 202);
    const int status =
        escaped || input.enterForced ? int(Ended) : ReRuv::GetKeyInputStatus(interpreter.textEntryHandle);
    if (status == Editing) return true;
    // Escape sets the status to Ended only to get past the test above; it is handled as a
    // cancellation.
    if (escaped || status == Cancelled) {
        CancelTextEntry(interpreter);
        return false;
    }
    // The text must be fetched before CloseEntry deletes the handle.
    std::string typed = ReRuv::GetKeyInputText(interpreter.textEntryHandle);
    CloseEntry(interpreter, 0);
    // Typed \x01 bytes are removed before backslashes are compiled. Afterwards this would tear
    // apart the \x01\x02\x01 sequences.
    std::erase(typed, '\x01');
    WriteStringVariableTraced(interpreter, interpreter.textEntryTarget,
                              interpreter.textEntryText + ReplaceAll(typed, "\\", CompiledBackslash));
    return false;
}

void CancelTextEntry(Game_Interpreter& interpreter) {
    if (interpreter.textEntryHandle == 0) return;
    CloseEntry(interpreter, -1);
    if (Game().session.runState == RunQuit) return; // the variables may already be gone
    WriteStringVariableTraced(interpreter, interpreter.textEntryTarget, interpreter.textEntryText);
}

void ApplyKeyInputColors(const Game_Interpreter& interpreter) {
    // A called script runs as the child of its caller, so the chain is followed to its end and
    // only the last interpreter's handle is drawn.
    const Game_Interpreter* innermost = &interpreter;
    while (innermost->Child()) innermost = innermost->Child();
    if (innermost->textEntryHandle == 0) return;

    using enum ReRuv::KeyInputColor;
    ReRuv::KeyInputColors colours;
    for (const auto& [part, row] : {std::pair{Text, EntryText},
                                    {Cursor, EntryText},
                                    {CompositionBackground, EntryBackground},
                                    {CompositionCursor, EntryText},
                                    {ClauseUnderline, EntryUnderline},
                                    {TargetBackground, EntryText},
                                    {Spare1, EntryUnderline}})
        colours[size_t(part)] = TextColour(row);
    for (const auto part : {TextEdge, SelectedCandidateEdge, Spare2})
        colours[size_t(part)] = ReRuv::GetScreenColorValue(0, 0, 0);
    ReRuv::SetKeyInputColors(colours);

    const SystemState& state = Game().state;
    constexpr std::array<int, 4> FontTypes = {ReRuv::PlainFont, ReRuv::SmoothFont8x8, ReRuv::FontEdge,
                                              ReRuv::SmoothFont8x8 | ReRuv::FontEdge};
    // A font type outside 0 to 3 leaves the default font type as it was.
    if (state.textEntryFontType >= 0 && state.textEntryFontType < int(FontTypes.size()))
        ReRuv::SetDefaultFontType(FontTypes[state.textEntryFontType]);
    const int scale = Game().values.screenScale;
    // The place is kept in unscaled pixels: x 100 at scale 2 is drawn at 200.
    ReRuv::DrawKeyInputText(state.textEntryX * scale, state.textEntryY * scale, innermost->textEntryHandle,
                            1);
}

} // namespace Tarnel
