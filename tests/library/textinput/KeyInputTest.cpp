/*
 * Checks typed text input from the window event to the drawn picture. The first two tests feed the
 * layout functions with fixed character widths and need no library. The others use the Typing
 * fixture, which starts the library with a small screen and passes events through the real queue
 * and message step. An editor takes text only while it is active, so a test creates an input,
 * activates it, sends events and then reads its text, status or pixels.
 */
#include "library/textinput/KeyInput.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "library/image/BaseImage.h"
#include "library/start/Library.h"
#include "library/textinput/KeyInputRecord.h"
#include "library/textinput/TextFlow.h"
#include "library/textinput/TypedText.h"
#include "library/window/ActiveWait.h"
#include "platform/desktop/Clipboard.h"
#include "platform/desktop/InputDevices.h"
#include "platform/desktop/WindowEvents.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"

#include <SDL2/SDL_keyboard.h>
#include <gtest/gtest.h>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;

TEST(TextFlow, WrapsToTheStartAndKeepsTheCursorInSight) {
    // The area ends at 100 and a character is 16 wide. From 60 on, a and b end at 92, and c would
    // end at 108, so it goes to the next line, at 60 again and not at 0.
    TextFlow flow{.area = {0, 0, 100, 48}, .start = {60, 0}, .lineHeight = 16};
    flow.width = [](char32_t) { return 16; };
    const auto characters = FlowText(flow, U"abc\nd");
    EXPECT_EQ(characters[2].at, (IntPoint{60, 16}));
    EXPECT_EQ(characters[4].at, (IntPoint{60, 32}));
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcd", 4, 2), 0u) << "the whole text fits";
    // Two characters fit in a line and three lines in the area. The eight characters need four
    // lines, so the first line, with two characters, moves out of sight.
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcdefgh", 8, 0), 2u);
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcdefgh", 1, 4), 1u);
    // A point outside the area does not go to the nearest edge. It gives 50, half of the width,
    // and 48 - 16 = 32, the last line.
    EXPECT_EQ(PointInArea({250, 0}, flow.area, 16), (IntPoint{50, 32}));
}

TEST(TextFlow, PagesCandidatesAndKeepsThemInTheArea) {
    TextFlow flow{.area = {0, 0, 200, 100}};
    flow.width = [](char32_t) { return 8; };
    const std::vector<std::string> candidates{"a", "b", "c", "d", "long", "f"};
    // With four to a page, candidate 5 is on the second page, next to "long", and the last line
    // gives its number and the total. The widest line has 6 characters of 8, so with 10 more the
    // box is 58 wide, and three lines of 16 make it 58 high. It therefore begins at 200 - 58 = 142
    // and 80 - 58 = 22.
    const CandidatePage page = LayOutCandidates(flow, 16, {180, 80}, candidates, 5); // there is room for four
    ASSERT_EQ(page.lines.size(), 3u);
    EXPECT_TRUE(page.lines[0].text == U"1:long" && page.lines[1].selected && page.lines[2].text == U"6/6");
    EXPECT_EQ(page.box, (IntRect{142, 22, 200, 80}))
        << "the list must stand above the line, and be moved to the left";
    // Four candidates and the count need 5 * 16 + 10 = 90. Below the first line the box would end
    // at 106, so it is moved up to 10.
    EXPECT_EQ(LayOutCandidates(flow, 16, {0, 0}, candidates, 0).box, (IntRect{0, 10, 34, 100}));
}

struct Typing : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 120, 32, 60);
        ASSERT_EQ(InitLibrary(), 0);
        SetDrawTarget(BackScreen);
    }
    void TearDown() override { EndLibrary(); }

    // The message step runs right after the event is posted, so its effect can be checked as soon
    // as this returns.
    static void Happens(Platform::WindowEvent event) {
        Platform::PostWindowEvent(std::move(event));
        ProcessWindowMessages();
    }
    static void Types(std::string text) { Happens({.kind = Kind::Text, .text = std::move(text)}); }
    static void Presses(int key, int character = 0) {
        Happens({.kind = Kind::KeyDown, .key = key, .character = character});
    }
    // Reads the back screen into an image and copies its pixels. The copy relies on the rows
    // following one another without gaps, 320 pixels each.
    static Authoring::Picture Screen() {
        BaseImage image;
        MakeBaseImageARGB8(320, 120, image);
        ReadGraphPixels(BackScreen, {0, 0, 320, 120}, image);
        const auto* pixels = reinterpret_cast<const uint32_t*>(image.pixels);
        return {320, 120, {pixels, pixels + 320 * 120}};
    }
};

TEST_F(Typing, ReachesTheActiveEditorOnly) {
    const int name = CreateKeyInputHandle(12, 1, 0, 0, 0);
    Types("lost");
    // A key that belongs to the message before, and is still held.
    Platform::PostWindowEvent({.kind = Kind::KeyDown, .key = 28, .character = 13});
    EXPECT_EQ(ActivateKeyInput(name), 0);
    // The repeated Enter comes from a key pressed before the activation, so it must not finish the
    // new input.
    Happens({.kind = Kind::KeyDown, .key = 28, .character = 13, .repeated = true});
    EXPECT_EQ(GetKeyInputStatus(name), 0);
    EXPECT_EQ(GetKeyInputText(name), "");
    Types("ああ"); // a composed word comes at once, double letters included
    Presses(203);  // left
    Types("い");
    Presses(28, 13);
    // The cursor stood behind both characters, and one step left put い between them. Enter then
    // finished the input, which is status 1, and the x that follows must be ignored.
    EXPECT_EQ(GetKeyInputText(name), "あいあ");
    EXPECT_EQ(GetKeyInputStatus(name), 1);
    Types("x");
    EXPECT_EQ(GetKeyInputText(name), "あいあ");

    // Activating a finished input opens it again with status 0. Escape then gives status 2, and a
    // deleted handle gives -1.
    ActivateKeyInput(name);
    EXPECT_EQ(GetKeyInputStatus(name), 0);
    Presses(1, 27);
    EXPECT_EQ(GetKeyInputStatus(name), 2);
    EXPECT_EQ(DeleteKeyInputHandle(name), 0);
    EXPECT_EQ(GetKeyInputStatus(name), -1);
    EXPECT_EQ(CreateKeyInputHandle(0, 0, 0, 0, 0), -1);
}

TEST_F(Typing, CutsCopiesAndPastes) {
    const auto pasted = [](int maximum, int lineFeeds) {
        const int entry = CreateKeyInputHandle(maximum, 0, 0, 0, 0, lineFeeds);
        ActivateKeyInput(entry);
        Presses(Platform::Key::V, EditPaste);
        return GetKeyInputText(entry);
    };
    Platform::SetClipboardText("a\r\nb\x1b\x16");
    EXPECT_EQ(pasted(9, 0), "ab") << "control characters of foreign text must not act as keys";
    EXPECT_EQ(pasted(9, 1), "a\nb");
    // Of the 6 bytes allowed, a and と take 4. The 3 of 盾 would make 7, so it replaces と.
    Platform::SetClipboardText("aと盾");
    EXPECT_EQ(pasted(6, 0), "a盾") << "when the text is full, each character must replace the last one";
    // However long the clipboard's text is, one paste brings in no more than MostTypedUnits.
    Platform::SetClipboardText(std::string(500'000, 'x'));
    EXPECT_EQ(pasted(5000, 0).size(), MostTypedUnits);

    const int entry = CreateKeyInputHandle(12, 0, 0, 0, 0);
    ActivateKeyInput(entry);
    SetKeyInputText("剣と盾", entry);
    // Presses cannot say that shift is held, so the editor is called directly. Two steps left from
    // the end select the last two characters.
    for (int i = 0; i < 2; ++i) FindKeyInput(entry)->editor.Take(EditLeft, {.shift = true});
    Presses(Platform::Key::X, EditCut);
    EXPECT_EQ(GetKeyInputText(entry), "剣");
    EXPECT_EQ(Platform::GetClipboardText(), "と盾");
}

TEST_F(Typing, AKeyAndTheLossOfTheFocusInOneStepHoldNothingUp) {
    const int name = CreateKeyInputHandle(12, 1, 0, 0, 0);
    ActivateKeyInput(name);
    // Posted without a message step, so that the letter and the loss of the focus are handled in
    // the same one. The letter must arrive, and the step must return although the window is now
    // inactive.
    Platform::PostWindowEvent({.kind = Kind::Text, .text = "a"});
    Happens({.kind = Kind::Deactivated});
    EXPECT_EQ(GetKeyInputText(name), "a");
    EXPECT_TRUE(IsActiveWaitNeeded());
    Happens({.kind = Kind::Activated});
    EXPECT_FALSE(IsActiveWaitNeeded());
}

TEST_F(Typing, TheInputMethodHasTheKeysOnlyWhileAnEditorWantsIt) {
    // Sends a composition and tells whether it was accepted, so the checks below also act on the
    // editor.
    const auto composes = [] {
        Happens({.kind = Kind::Composition, .text = "か"});
        return !GetComposition().text.empty();
    };
    ActivateKeyInput(CreateKeyInputHandle(12, 0, 1, 0, 0));
    EXPECT_FALSE(composes()) << "an input for single bytes must not compose Japanese text";
    SetUseIME(1);
    EXPECT_TRUE(composes() && SDL_IsTextInputActive());
    // Enter finishes the input. With no active editor left, the input method must be off even
    // though SetUseIME(1) still holds.
    Presses(Platform::Key::Enter, EditEnter);
    EXPECT_FALSE(composes() || SDL_IsTextInputActive());
    SetUseIME(0);
}

// The text is in the built-in font, so the picture is the same on every machine.
TEST_F(Typing, ShowsTextCursorCompositionAndCandidates) {
    DrawBoxPrimitive(0, 0, 320, 120, GetScreenColorValue(0, 40, 80), true);
    const int name = CreateKeyInputHandle(60, 1, 0, 0, 0, 1);
    ActivateKeyInput(name);
    Types("Name of the hero: wraps at the edge ");
    Happens({.kind = Kind::Composition, .text = "composed", .cursor = 3, .selected = 2});
    // The selected number is far beyond the two candidates and must do no harm to the list.
    Happens({.kind = Kind::Candidates, .selected = 99, .candidates = {"first", "second"}});
    KeyInputColors colors;
    colors[size_t(KeyInputColor::CandidateFrame)] = GetScreenColorValue(0, 255, 0);
    colors[size_t(KeyInputColor::CandidateBackground)] = GetScreenColorValue(60, 60, 60);
    SetKeyInputColors(colors);
    EXPECT_EQ(DrawKeyInputText(120, 10, name, 1), 0);
    EXPECT_EQ(TestSupport::CompareWithStored(Screen(), "text-entry"), "");
    // No input has the handle 77, so drawing must fail with -1.
    EXPECT_EQ(DrawKeyInputText(0, 0, 77, 1), -1);
}

TEST_F(Typing, ItsColorsOutliveAChangeOfDepth) {
    const int name = CreateKeyInputHandle(60, 1, 0, 0, 0);
    ActivateKeyInput(name);
    // The color is set as a value of the present depth, and only then does the depth change: from
    // 32 to 16 bits in the first round and back in the second.
    for (const int bits : {16, 32}) {
        KeyInputColors colors;
        colors[size_t(KeyInputColor::Cursor)] = GetScreenColorValue(255, 0, 0);
        SetKeyInputColors(colors);
        SetScreenMode(320, 120, bits, 60);
        ClearDrawTarget();
        DrawKeyInputText(10, 10, name, 0);
        // The text is empty, so this pixel belongs to the cursor. At 16 bits red keeps only its
        // upper 5 bits, so the mask leaves out the lower 3, while green and blue must be exactly
        // 0.
        EXPECT_EQ(GetDrawScreenPixel(10, 10) & 0xF8FFFF, 0xF80000) << bits;
    }
}

TEST_F(Typing, TheCursorBehindAFullLineShowsInTheNextOne) {
    const int name = CreateKeyInputHandle(60, 1, 0, 0, 0);
    ActivateKeyInput(name);
    Types("full");
    // Four characters of 8 pixels reach exactly to the right edge at 320. The cursor has no room
    // behind them, so it must appear a line lower, at the x where the text began.
    DrawKeyInputText(320 - 4 * 8, 10, name, 0);
    EXPECT_EQ(GetDrawScreenPixel(320 - 4 * 8, 40), GetScreenColorValue(255, 255, 255));
}

} // namespace
} // namespace ReRuv
