// Messages and choices in a running game, on a machine without fonts: every letter has the same width.
#include "authoring/GameRun.h"
#include "authoring/GameWriter.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/input/InputState.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/NoFonts.h"

#include <gtest/gtest.h>

using namespace Tarnel;
using namespace Authoring;
using namespace TestSupport;

namespace {

// Each branch writes its number + 1000 into Picked, and Choose takes the 1000 away again. If none
// runs, the variable is still 0 and the result is -1000, which keeps NoBranch apart from
// CancelBranch.
constexpr int NoBranch = -1000, CancelBranch = 0, LeftKeyBranch = 100, RightKeyBranch = 101,
              ForcedBranch = 102;
constexpr int Picked = 2'000'001; // the variable that tells which branch ran

GameWriter GameWith(CommandList script) {
    GameWriter game;
    game.StartAt(game.AddMap("Dark", {.header = {.width = 20, .height = 15}}), 4, 5);
    game.commonEvents[0].condition = 3; // runs always
    game.commonEvents[0].commands = Script(std::move(script));
    return game;
}

// Runs a command as another script would.
void RunBeside(EventCommand command) {
    StartInterpreter(Game().interpreter, Script({std::move(command)}), -1, -1);
}

// How many frames pass from the opening of a message until all of it is shown.
int FramesToType(const std::string& text) {
    GameRun run(GameWith({{.args = {101}, .texts = {text}}, {.args = {180, 1000}}}));
    int opened = 0, shown = 0;
    // Both values keep the first frame in which the state was seen; 0 means not yet, as frames
    // count from 1 here. The loop variable is captured by value, since the functions run later,
    // during Play.
    for (int frame = 1; frame < 100; ++frame)
        run.At(frame, [&, frame] {
            const WindowHandover& windows = Game().windows;
            if (!opened && windows.messageOpen) opened = frame;
            if (!shown && windows.messageFullyShown) shown = frame;
        });
    run.Hold(KeyEnter, 60); // lets a text that waits go on
    run.Play(100);
    return shown - opened;
}

// Shows three choices after a message, the second one empty, from frame 30 on. Returns the branch that ran.
int Choose(std::function<void(GameRun&)> play, int cancelCase = 2, int options = 0) {
    // The second argument of the choice command holds the number of choices in its low four bits,
    // cancelCase + 2 in the next four and the options above them. With the defaults that is 3 + 4
    // * 16 = 67. Adding 2 keeps the cases -1 and -2 from going below zero.
    CommandList script = {
        {.args = {101}, .texts = {"Go on?"}},
        {.args = {102, 3 | (cancelCase + 2) << 4 | options << 8}, .texts = {"Yes", "", "No"}}};
    // Choice n, counted from 0, has branch n + 2, so cancel case 2 leads to branch 4. The indented
    // command after each branch line belongs to that branch.
    for (const int branch : {CancelBranch, 2, 3, 4, LeftKeyBranch, RightKeyBranch, ForcedBranch}) {
        script.push_back({.args = {branch == CancelBranch ? 421 : branch > 4 ? 402 : 401, branch}});
        script.push_back({.args = {121, Picked, branch + 1000, 0, 0}, .indent = 1});
    }
    script.push_back({.args = {499}});
    script.push_back({.args = {180, 1000}});
    GameRun run(GameWith(script));
    run.At(1, [] { Game().state.mouseOperation = 1; });
    play(run);
    return run.Play(60).variables.variableBlocks[0][1] - 1000;
}

} // namespace

// At 4 letters a frame, 40 letters take 10 frames; \sp[30] slows this to one a frame. Wide letters
// take about twice as long, so 20 of them need 11. With aaaa\. the 20 letters account for 5 of the
// 21 frames and the pause for the other 16. After \> even 400 letters need only 2 frames, until \<
// brings the typing back.
TEST(Message, TypesAtItsSpeed) {
    const std::pair<std::string, int> cases[] = {
        {std::string(40, 'a'), 10}, // 120 letters in 30 frames
        {"剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣剣", 11},
        {"\\c[1]\\E" + std::string(40, 'a'), 10},
        {"\\sp[30]" + std::string(20, 'a'), 20},
        {"aaaa\\." + std::string(16, (char)97), 21},
        {"\\>" + std::string(400, 'a'), 2},
        {"\\>\\r[" + std::string(400, 'a') + ",b]", 2},
        {"\\sp[60000]a\\.b\\.c\\.", 34},        // two pauses count, as nothing follows the last one
        {"aaaa\\!" + std::string(16, 'a'), 61}, // waits for a key
        {"\\sp[60000]a\\!b", 59},
        {"\\>" + std::string(400, 'a') + "\\<" + std::string(40, 'a'), 11},
    };
    for (const auto& [text, frames] : cases) EXPECT_EQ(FramesToType(text), frames) << text;
}

TEST(Message, IsClosedByAnotherScript) {
    // No key is pressed, so the script stands at the \! until the other one closes the message.
    // Only then can it reach its second command and set Picked to 1.
    GameRun run(GameWith({{.args = {101}, .texts = {"Wait\\!for me"}},
                          {.args = {121, Picked, 1, 0, 0}},
                          {.args = {180, 1000}}}));
    run.At(20, [] {
        EXPECT_TRUE(Game().windows.messageOpen);
        RunBeside({.args = {105}});
    });
    run.At(24, [] { EXPECT_FALSE(Game().windows.messageOpen); });
    EXPECT_EQ(run.Play(25).variables.variableBlocks[0][1], 1);
}

TEST(Message, LetsThePlayerChoose) {
    // Keys come 5 frames apart from frame 30 on. They are copied into a vector, as the array
    // behind an initializer_list is gone by the time the returned function runs.
    const auto press = [](std::initializer_list<int> keys) {
        return [keys = std::vector(keys)](GameRun& run) {
            for (int i = 0; const int key : keys) run.Hold(key, 30 + 5 * i++);
        };
    };
    const auto click = [](int x, int y, MouseIndex button) {
        return [=](GameRun& run) {
            run.At(40, [=] {
                InputState& input = Game().input;
                input.forcedMouseX = x, input.forcedMouseY = y;
                input.forcedMouse[button] = true;
            });
        };
    };
    constexpr int NoCancel = -1, OwnCase = -2, AllOptions = 7;
    EXPECT_EQ(Choose(press({KeyEnter})), 2);
    EXPECT_EQ(Choose(press({KeyDown, KeyEnter})), 4) << "the cursor must skip the empty choice";
    EXPECT_EQ(Choose(press({KeyUp, KeyUp, KeyEnter})), 2);
    EXPECT_EQ(Choose(press({KeyEscape})), 4);
    EXPECT_EQ(Choose(press({KeyEscape}), OwnCase), CancelBranch);
    EXPECT_EQ(Choose(press({KeyEscape}), NoCancel), NoBranch);
    EXPECT_EQ(Choose(press({KeyLeft})), NoBranch);
    EXPECT_EQ(Choose(press({KeyLeft}), NoCancel, AllOptions), LeftKeyBranch);
    EXPECT_EQ(Choose(press({KeyRight}), NoCancel, AllOptions), RightKeyBranch);
    const auto force = [](GameRun& run) { run.At(40, [] { RunBeside({.args = {104}}); }); };
    EXPECT_EQ(Choose(force, NoCancel, AllOptions), ForcedBranch);
    // The height of the click decides: 220 lies on the third choice, 190 on the first.
    EXPECT_EQ(Choose(click(320, 220, LeftButton)), 4);
    EXPECT_EQ(Choose(click(320, 190, LeftButton)), 2);
    const auto point = [&](int x, int y, int frame, std::initializer_list<int> keys) {
        return [=, pressKeys = press(keys)](GameRun& run) {
            run.MoveMouse(x, y, 0, frame, 60);
            pressKeys(run);
        };
    };
    EXPECT_EQ(Choose(point(320, 190, 1, {KeyDown, KeyEnter})), 4)
        << "a resting mouse must not hold the cursor";
    // Left does nothing without options, but it puts Enter at frame 35, after the mouse has moved
    // in frame 32.
    EXPECT_EQ(Choose(point(320, 220, 32, {KeyLeft, KeyEnter})), 4) << "the mouse chooses when it moves";
    // The right button cancels even when it is pressed away from the choices, so the default
    // cancel case gives branch 4.
    EXPECT_EQ(Choose(click(10, 10, RightButton)), 4);
}
