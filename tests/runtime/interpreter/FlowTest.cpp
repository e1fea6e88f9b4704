/*
 * Runs small event scripts through the interpreter and checks the variables, windows and flags
 * they leave behind. A script is a list of numbered commands with an indent; the helpers at the
 * top build the branching, label and jump commands, and most others are written as raw numbers. A
 * test hands its lists to a ScriptRunner, starts it, lets frames pass, and reads results through
 * the runner or the global Game() and Scripts(). The Flow tests run once with true and once with
 * false passed to Start and must give the same results both times.
 */
#include "library/core/LibraryState.h"
#include "platform/system/Clock.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "tests/runtime/interpreter/ScriptRunner.h"

namespace Tarnel {
namespace {

using namespace Authoring;
using namespace TestSupport;

// These values go into a command unchanged, so they must match the interpreter's own numbering of
// comparisons, of which ArithmeticAndConditionsGiveTheSame walks through 0 to 6.
enum { Equal = 2, Greater = 0 };

// The operation stands between the operands here but comes after them in the command, so If(2,
// V(1), Equal, 4) reads like V1 == 4. The 1 behind 111 is the number of conditions; a command with
// 2 there carries two groups of left, right and operation.
EventCommand If(uint8_t indent, int32_t left, int32_t operation, int32_t right) {
    return Command(indent, {111, 1, left, right, operation});
}
// Number 0 gives the branch taken when nothing else matched, which is a command of its own (420).
// Conditions count their branches from 1, choices from 2.
EventCommand Case(uint8_t indent, int32_t number) { return Command(indent, {number ? 401 : 420, number}); }
EventCommand EndIf(uint8_t indent) { return Command(indent, {499}); }
EventCommand Label(uint8_t indent, const char* name) { return Command(indent, {212}, {name}); }
EventCommand GoTo(uint8_t indent, const char* name) { return Command(indent, {213}, {name}); }

// Each script must do the same in the fast form and in the standard one.
class Flow : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(FastAndStandard, Flow, testing::Bool());

// The last loop has a count of 0, so its body must be skipped whole; a single pass would leave 99
// in V4.
TEST_P(Flow, BranchesAndNestedLoopsRunAsWritten) {
    ScriptRunner game({{
        Command(0, {179, 3}), // three passes; the inner loop skips its second pass and ends in its fourth
        Set(1, V(1), 0),
        Command(1, {170}),
        Add(2, V(1), 1),
        If(2, V(1), Equal, 2),
        Case(2, 1),
        Command(3, {176}),
        Case(2, 0),
        Add(3, V(2), 1),
        EndIf(2),
        If(2, V(1), Equal, 4),
        Case(2, 1),
        Command(3, {171}),
        EndIf(2),
        Add(2, V(3), 1),
        Command(1, {498}),
        Add(1, V(4), 1),
        Command(0, {498}),
        Command(0, {179, 0}),
        Set(1, V(4), 99),
        Command(0, {498}),
    }});
    game.Start(GetParam());
    game.Frames();
    // In one outer pass V1 counts 1, 2, 3, 4. V2 grows at 1, 3 and 4, and V3 only at 1 and 3,
    // because pass 4 leaves the loop before reaching it. Three outer passes give 3 * 3 = 9 and 3 *
    // 2 = 6.
    EXPECT_EQ(game[V(2)], 9);
    EXPECT_EQ(game[V(3)], 6);
    EXPECT_EQ(game[V(4)], 3);
    EXPECT_FALSE(Game().interpreter.IsRunning());
    EXPECT_FALSE(Game().interpreter.loops.NextPass()) << "no loop may be left open";
}

// The first jump skips the start of the counted loop, so its end finds no loop to repeat and V2
// grows once. After that, "again" is reached three times, twice by the jump out of both loops;
// when V3 is 3 the branch goes to "end". The jump to "nowhere" finds no label and must simply fall
// through to the next command, without an error.
TEST_P(Flow, JumpsLeaveAndEnterLoops) {
    ScriptRunner game({{
        GoTo(0, "inside"),       Command(0, {179, 5}),
        Add(1, V(1), 1),         Label(1, "inside"), // a jump into the loop makes this its last pass
        Add(1, V(2), 1),         Command(0, {498}),
        Label(0, "again"),       Add(0, V(3), 1),
        If(0, V(3), Greater, 2), Case(0, 1),
        GoTo(1, "end"),          EndIf(0),
        Command(0, {170}),       Command(1, {179, 3}),
        GoTo(2, "again"), // backward, out of two loops
        Command(1, {498}),       Command(0, {498}),
        Label(0, "end"),         GoTo(0, "nowhere"),
        Add(0, V(4), 1),
    }});
    game.Start(GetParam());
    game.Frames();
    EXPECT_EQ(game[V(1)], 0);
    EXPECT_EQ(game[V(2)], 1);
    EXPECT_EQ(game[V(3)], 3);
    EXPECT_EQ(game[V(4)], 1);
    EXPECT_TRUE(game.errors.empty());
}

TEST_P(Flow, ArithmeticAndConditionsGiveTheSame) {
    CommandList script = {Set(0, V(1), 17), Set(0, V(2), -5), Set(0, Self(10), 3)};
    int32_t target = 10;
    // The assignment sits from bit 8 and the calculation from bit 12. With V1 = 17, Self(10) = 3
    // and 7 in the target, the calculations give 20, 14 and 51, which are then set, added,
    // subtracted or multiplied: V13 is 7 + 20 = 27, V16 is 7 - 20 = -13, V19 is 7 * 20 = 140.
    for (int assignment = 0; assignment < 4; ++assignment)
        for (int calculation = 0; calculation < 3; ++calculation) {
            script.push_back(Set(0, V(target), 7));
            script.push_back(
                Command(0, {121, V(target), V(1), Self(10), assignment << 8 | calculation << 12}));
            ++target;
        }
    // The conditions compare 17 with 16 and then 17 with 17. Operation 0 already holds for the
    // first and gives 1, operation 2 holds only for the second and gives 2, and operation 4 holds
    // for neither, so the 420 branch gives 3.
    for (int operation = 0; operation <= 6; ++operation) // of several conditions the first true one counts
        for (const EventCommand& command :
             CommandList{Command(0, {111, 2, V(1), 16, operation, V(1), V(1), operation}), Case(0, 1),
                         Set(1, V(target), 1), Case(0, 2), Set(1, V(target), 2), Case(0, 0),
                         Set(1, V(target++), 3), EndIf(0)})
            script.push_back(command);
    ScriptRunner game({script});
    game.Start(GetParam());
    game.Frames();
    const std::vector<int32_t> expected = {20, 14,  51, 27, 21, 58, -13, -7, -44, 140,
                                           98, 357, 1,  1,  2,  2,  3,   1,  1};
    std::vector<int32_t> values;
    // Results lie in the order they were made, from V10 on, so this start must stay equal to the
    // first value of target.
    for (size_t i = 0; i < expected.size(); ++i) values.push_back(game[V(10 + int32_t(i))]);
    EXPECT_EQ(values, expected);
}

// So many that a walk, or a list of loops, for each of them would take hours and all memory.
TEST_P(Flow, CountlessJumpsIntoCountlessLoopsAreAsGoodAsOne) {
    // Only the first jump ever runs, since it lands behind the others; the rest weigh on whatever
    // handles the list as a whole. If each of them walked over the 100,000 loop starts, that would
    // be 10,000,000,000 steps.
    constexpr int Count = 100'000;
    CommandList commands(Count, GoTo(0, "inside"));
    commands.insert(commands.end(), Count, Command(0, {170}));
    commands.push_back(Label(0, "inside"));
    commands.push_back(Add(0, V(1), 1));
    ScriptRunner game({std::move(commands)});
    game.Start(GetParam());
    game.Frames();
    EXPECT_EQ(game[V(1)], 1);
}

// The kind of comparison sits in the bits from 28 up, above the address of the string variable.
TEST(Interpreter, ComparesTextsAndJumpsToLabelsThatItSpells) {
    enum : int32_t { Same, Other, Holds, Begins };
    const struct {
        int32_t comparison;
        const char* text;
        bool holds;
    } cases[] = {{Same, "sword", true}, {Other, "sword", false}, {Other, "Sword", true}, {Holds, "or", true},
                 {Holds, "ro", false},  {Begins, "sw", true},    {Begins, "or", false}};
    ScriptRunner game;
    Game().variables.SetStringVariable(S(1), "sword");
    for (const auto& [comparison, text, holds] : cases) {
        game.Run({Set(0, V(1), 0), Command(0, {112, 1, comparison << 28 | S(1)}, {text}), Case(0, 1),
                  Set(1, V(1), 1), EndIf(0)});
        EXPECT_EQ(game[V(1)], holds) << comparison << " " << text;
    }
    // V1 is 2, so the jump text becomes "part 2" and only the 10 is added. If the text were taken
    // literally, or if "part 1" were chosen, the script would run through both additions and end
    // at 11.
    game.Run({Set(0, V(1), 2), GoTo(0, "part \\v[1]"), Label(0, "part 1"), Add(0, V(2), 1),
              Label(0, "part 2"), Add(0, V(2), 10)});
    EXPECT_EQ(game[V(2)], 10);
}

// In the first call the low four bits count the numbers passed (30 and V1), the next four the
// texts, and bit 24 asks for an answer, stored at the last address. The called event adds 30 + 12
// = 42 in its Self(20). The answer must be in V5 before the next command adds 1000, hence 1042.
TEST(Interpreter, CallsPassArgumentsAndAnswersInOneFrame) {
    ScriptRunner game({
        {
            Command(0, {210, 500'001, 1 << 24 | 1 << 12 | 1 << 4 | 2, 30, V(1), 0, V(5)}, {"", "text"}),
            Add(0, V(5), 1000),
            Command(0, {210, 500'002, 1 << 24, S(4)}),
        },
        {Command(0, {121, Self(20), Self(0), Self(1), 0}), Command(0, {210, 600'101, 0})},
        {Command(0, {122, Self(6), 1, SelfOf(1, 5)})},
    });
    // returnSelfIndex tells which self variable of the called event is handed back. For the last
    // event it is a text, which is why its caller gives a string address for the answer.
    Game().commonEvents.events[1].returnSelfIndex = 20;
    Game().commonEvents.events[2].returnSelfIndex = 6;
    Game().variables.SetIntVariable(V(1), 12);
    game.Start();
    game.Frames();
    EXPECT_EQ(game[V(5)], 1042);
    EXPECT_EQ(game.Text(S(4)), "text");
    EXPECT_FALSE(Game().interpreter.IsRunning());
}

// In each call the called event sleeps for a frame, adds 5 to its argument and leaves through 172,
// so the line that would reset the answer to 0 must not run. The caller stays in its loop
// meanwhile: nothing after the first frame, then 5 more per frame, and the third answer also ends
// the script.
TEST(Interpreter, ACalledEventMayWaitAndAnswerLater) {
    ScriptRunner game({
        {Command(0, {179, 3}), Command(1, {210, 500'001, 1 << 24 | 1, V(1), V(1)}), Command(0, {498})},
        {Command(0, {180, 1}), Command(0, {121, Self(1), Self(0), 5, 0}), Command(0, {172}),
         Set(0, Self(1), 0)},
    });
    Game().commonEvents.events[1].returnSelfIndex = 1;
    game.Start();
    for (const int32_t expected : {0, 5, 10, 15}) {
        game.Frames();
        EXPECT_EQ(game[V(1)], expected);
    }
    EXPECT_FALSE(Game().interpreter.IsRunning());
}

// Event 0 calls itself without end, so the depth of calls must hit a limit, with one report for
// the whole chain. The addition behind the call runs only while the calls return, which is how V1
// shows that they were unwound.
TEST(Interpreter, SurvivesEndlessCallsAndLoops) {
    ScriptRunner game({
        {Command(0, {210, 500'000, 0}), Add(0, V(1), 1)},
        {Command(0, {170}), Add(1, V(2), 1), Command(0, {498})},
        {Add(0, V(3), 1)},
    });
    game.Start();
    game.Frames();
    EXPECT_EQ(game.errors.size(), 1u);
    EXPECT_GT(game[V(1)], 500) << "the calls that were still allowed must finish";

    game.errors.clear();
    Game().commonEvents.events[1].condition = Game().commonEvents.events[2].condition = 3;
    CommonEventRunner endless(1), other(2);
    // The runners are driven directly here, so the test resets the step counter for each frame
    // itself. The endless event goes first on purpose: the other one then has to run in a frame
    // whose steps were already used up.
    for (int frame = 0; frame < 5; ++frame) {
        Scripts().commandStepCounter = 0;
        endless.RunFrame();
        other.RunFrame();
    }
    EXPECT_FALSE(game.errors.empty());
    EXPECT_GE(game[V(3)], 4) << "other events must go on";
}

TEST(Interpreter, LetsThePlayerCloseTheWindowWhileAScriptRunsOn) {
    // Time moves only when somebody reads it, by one step per reading, so slow commands can be
    // imitated without any real waiting.
    struct : Platform::ClockSource {
        int64_t now = 0, step = 0;
        int64_t Nanoseconds() override { return now += step; }
        void Sleep(int64_t) override {}
        int64_t SecondsSince1970() override { return 0; }
    } clock;
    constexpr int64_t millisecond = 1'000'000, second = 1000 * millisecond;
    // Clock and library services are switched over only after Start and are put back at the end.
    // The reset matters: the clock is a local object of this test, and a pointer to it must not
    // outlive it. The file count is taken after the setup has written its own file, so that this
    // one is not charged to the script.
    const auto playWithClosedWindow = [&](ScriptRunner& game, int64_t step) {
        Platform::WriteWholeFile("large.txt", "text");
        game.Start();
        Scripts().openedFiles = Platform::OpenedFileCount();
        clock.step = step;
        Game().values.passTimeHistory[0] = clock.now / 1000;
        Platform::SetClockSource(&clock);
        ReRuv::SetLibraryServices({.lockedMessageStep = [] { return -1; }});
        game.Frames();
        ReRuv::SetLibraryServices({});
        Platform::SetClockSource(nullptr);
    };
    const struct {
        EventCommand command;
        int64_t step;
        uint32_t most; // commands that may run before the window is looked after
    } cases[] = {{Command(1, {122, S(1), 0}, {"text"}), 10 * millisecond, 10'000}, // handled in two ways
                 {Command(1, {1000, 5, 0}), 10 * millisecond, 10'000},
                 {Command(1, {122, S(1), 0x600}, {"large.txt"}), 60 * second, 2},
                 {Command(1, {122, S(1), 0x500}, {"large.txt"}), 60 * second, 2}};
    for (const auto& [command, step, most] : cases) {
        ScriptRunner game({{Command(0, {170}), command, Command(0, {498})}});
        playWithClosedWindow(game, step);
        EXPECT_EQ(Game().session.runState, RunQuit) << command.code();
        EXPECT_LE(Scripts().commandsHandled, most) << command.code();
        EXPECT_TRUE(game.errors.empty()) << "the game must end before the limit of commands is reached";
    }

    // At 3 seconds per reading the window is long overdue too, but this list has no loop and must
    // be allowed to reach its end.
    ScriptRunner game({{cases[2].command, cases[2].command, Set(0, V(1), 1), Command(0, {1001})}});
    playWithClosedWindow(game, 3 * second);
    EXPECT_EQ(game[V(1)], 1) << "a script that soon ends may be about to save";
    EXPECT_FALSE(Game().values.restartAfterQuit) << "a closed game must not come back";
}

// There are no expectations; the test passes when all runs come back. Every code is tried without
// arguments and with three extreme fillings, at an indent of 255. It stands twice in its list, so
// the second copy meets whatever state the first one left.
TEST(Interpreter, SurvivesDamagedLists) {
    std::vector<CommandList> scripts;
    for (int32_t code :
         {101, 102, 106, 111, 112, 121, 122, 123, 124, 125, 126, 130, 140, 150,  151,  160,   170, 171, 172,
          173, 176, 179, 180, 201, 202, 210, 211, 213, 220, 221, 222, 230, 231,  240,  241,   242, 250, 251,
          252, 260, 270, 280, 281, 290, 300, 401, 402, 420, 421, 498, 499, 1000, 1002, 10001, 77})
        for (int32_t argument : {0, -1, INT32_MAX, 0x77777777}) {
            EventCommand command{.args = {code}, .indent = 255};
            if (argument) command.args.resize(12, argument), command.args[0] = code;
            scripts.push_back({command, command});
        }
    for (const CommandList& script : scripts) {
        ScriptRunner game({script});
        for (bool prepared : {true, false}) {
            game.Start(prepared);
            game.Frames(3);
            // Handing the raw list straight to the interpreter leaves it without a closing
            // command, so running off the end must be survived as well.
            const auto withoutEnd = std::make_shared<const CommandList>(script);
            StartInterpreter(Game().interpreter, withoutEnd, -1, 0);
            game.Frames(3);
        }
    }
}

// The low four bits of the choice command are the number of choices and the next four the cancel
// case, where 1 means a case of its own, seen as -1 below. The branches count from 2, so "No" is
// case 3.
TEST(Interpreter, ChoicesAfterAMessageAreOneWait) {
    ScriptRunner game({{
        Command(0, {101}, {"Well?"}),
        Command(0, {102, 2 | 1 << 4}, {"Yes", "No"}),
        Case(0, 2),
        Set(1, V(1), 1),
        Case(0, 3),
        Set(1, V(1), 2),
        EndIf(0),
        Add(0, V(2), 1),
    }});
    game.Start();
    game.Frames(3);
    EXPECT_EQ(game[V(2)], 0);
    EXPECT_EQ(Game().windows.choiceCount, 2);
    EXPECT_EQ(Game().windows.choiceCancelCase, -1);
    EXPECT_TRUE(Game().windows.choicesFollowMessage);
    // The test plays the part of the windows: it gives the answer and empties both texts, and one
    // frame later the script must take the branch of case 3.
    Game().windows.SetChoiceResult(3);
    Game().windows.pendingMessageText.clear();
    Game().windows.pendingChoicesText.clear();
    game.Frames();
    EXPECT_EQ(game[V(1)], 2);
    EXPECT_EQ(game[V(2)], 1);
}

// Here the cancel case is 3, so V1 becomes 2. The second choice is only known to be empty once
// \s[1] has been replaced, so the check has to come after that.
TEST(Interpreter, ChoicesThatAreAllEmptyTakeTheirCancelCaseAtOnce) {
    ScriptRunner game;
    game.Run({Command(0, {102, 2 | 3 << 4}, {"", "\\s[1]"}), Case(0, 2), Set(1, V(1), 1), Case(0, 3),
              Set(1, V(1), 2), EndIf(0)});
    EXPECT_EQ(game[V(1)], 2);
    EXPECT_EQ(Game().windows.pendingChoicesText, "");
}

TEST(Interpreter, AWindowMayOutliveItsScript) {
    ScriptRunner game({{}, {Command(0, {101}, {"Parallel"}), Add(0, V(1), 1)}});
    CommonEvent& event = Game().commonEvents.events[1];
    // The event runs while V9 is 0. Setting V9 to 1 makes Refresh drop the interpreter that the
    // open message still waits for, and releasing the message afterwards must not reach for it.
    event.condition = 2 | Equal << 4;
    event.conditionAddress = V(9);
    CommonEventRunner runner(1);
    ASSERT_TRUE(runner.interpreter);
    runner.RunFrame();
    Game().variables.SetIntVariable(V(9), 1);
    runner.Refresh();
    EXPECT_FALSE(runner.interpreter);
    Game().windows.ReleaseMessageWaiter();
    EXPECT_EQ(game[V(1)], 0);
}

// The message belongs to the called event, so the abort has to end both levels: V1 would become 1
// if only the inner one were left.
TEST(Interpreter, AbortEndsTheMainEventWithItsWindow) {
    ScriptRunner game({{Command(0, {210, 500'001, 0}), Add(0, V(1), 1)}, {Command(0, {101}, {"Wait"})}});
    game.Start();
    game.Frames();
    ASSERT_TRUE(Game().interpreter.IsRunning());
    ASSERT_FALSE(Game().windows.pendingMessageText.empty());
    Game().transition.prepared = true;
    Scripts().abortMainEventRequest = 1;
    game.Frames();
    EXPECT_FALSE(Game().transition.prepared) << "a transition that stays prepared would freeze the picture";
    EXPECT_FALSE(Game().interpreter.IsRunning());
    EXPECT_TRUE(Game().windows.pendingMessageText.empty());
    EXPECT_EQ(game[V(1)], 0);
}

// With a factor of 2 a frame counts double, so a wait of 5 takes 5 / 2 rounded up, or three
// frames, and the script goes on in the fourth.
TEST(Interpreter, WaitsCountUpdatedFrames) {
    ScriptRunner game({{Command(0, {180, 5}), Add(0, V(1), 1)}});
    Game().values.frameFactor = 2;
    game.Start();
    game.Frames(3);
    EXPECT_EQ(game[V(1)], 0);
    game.Frames();
    EXPECT_EQ(game[V(1)], 1);
}

} // namespace
} // namespace Tarnel
