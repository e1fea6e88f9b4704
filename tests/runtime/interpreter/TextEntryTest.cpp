/*
 * Tests the command that lets the player type a text into a string variable. Each test runs a
 * short script that stops at an entry, sends the typed text as window events and ends the entry by
 * Enter, a forced enter or Escape. The next frame lets the interpreter store the outcome and go
 * on. The fixture opens the library first and closes an entry that is still open before ending it.
 */
#include "library/graphics/Screen.h"
#include "library/start/Library.h"
#include "platform/desktop/WindowEvents.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "tests/runtime/interpreter/ScriptRunner.h"

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

struct TextEntry : testing::Test {
    enum : int32_t { Typed = 3, Append = 0x100, Cancellable = 0x1000, WithOldText = 0x2000 };
    ScriptRunner game;

    void SetUp() override {
        ReRuv::SetScreenMode(320, 120, 32, 60);
        ASSERT_EQ(ReRuv::InitLibrary(), 0);
        Game().variables.SetStringVariable(S(1), "old");
    }
    void TearDown() override {
        Game().interpreter.Setup(true); // closes what is open
        ReRuv::EndLibrary();
    }

    static void Happens(Platform::WindowEvent event) {
        // A posted event takes effect when the messages are processed, so both steps belong
        // together.
        Platform::PostWindowEvent(std::move(event));
        ReRuv::ProcessWindowMessages();
    }
    static void Types(std::string text) {
        Happens({.kind = Platform::WindowEvent::Kind::Text, .text = std::move(text)});
    }
};

TEST_F(TextEntry, GivesWhatThePlayerTyped) {
    game.Run(
        {Command(0, {122, S(1), Typed | Append, 20}), Command(0, {122, S(2), Typed, 20}), Set(0, V(1), 1)});
    Types("a\\b");
    game.Frames();
    EXPECT_EQ(game.Text(S(1)), "") << "the text must not arrive before the entry ends";
    EXPECT_EQ(Scripts().textEntryState, 1);
    Happens({.kind = Platform::WindowEvent::Kind::KeyDown, .key = KeyEnter, .character = 13});
    game.Frames();
    // The typed backslash is stored as the control sequence \x01\x02\x01. The literal is split
    // before the b because \x01b would be read as one hex escape.
    EXPECT_EQ(game.Text(S(1)), "olda\x01\x02\x01"
                               "b");
    EXPECT_EQ(game[V(1)], 0) << "the script must wait for the second entry";

    Types("x");
    Game().input.escPressed = true; // must do nothing, as this entry can't be cancelled
    game.Frames();
    EXPECT_EQ(game[V(1)], 0);
    Game().input.escPressed = false;
    Game().input.enterForced = true;
    game.Frames();
    EXPECT_EQ(game.Text(S(2)), "x");
    EXPECT_EQ(game[V(1)], 1);
}

TEST_F(TextEntry, MayBeginWithTheOldText) {
    game.Run({Command(0, {122, S(1), Typed | WithOldText, 20})});
    Types("er");
    Game().input.enterForced = true;
    game.Frames();
    EXPECT_EQ(game.Text(S(1)), "older");
}

TEST_F(TextEntry, KeepsTheOldTextWhenCancelled) {
    game.Run({Command(0, {122, S(1), Typed | Append | Cancellable, 20}), Set(0, V(1), 1)});
    Types("lost");
    Game().input.escPressed = true;
    game.Frames();
    // Cancelling brings back the old text, though the entry was set to append.
    EXPECT_EQ(game.Text(S(1)), "old");
    EXPECT_EQ(Scripts().textEntryState, -1);
    EXPECT_EQ(game[V(1)], 1);
}

} // namespace
} // namespace Tarnel
