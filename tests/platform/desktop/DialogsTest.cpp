// The small windows that this layer draws by itself, on a real desktop.
#include "platform/desktop/Dialogs.h"
#include "platform/desktop/TextView.h"
#include "platform/desktop/Window.h"
#include "platform/desktop/WindowEvents.h"
#include "tests/support/VirtualDesktop.h"

#include <gtest/gtest.h>

#include <future>

namespace Platform {
namespace {

TEST(Dialogs, AQuestionThatNobodySeesIsAnsweredWithNo) {
    // This test must run without a virtual desktop, which is why it doesn't use the fixture below.
    ASSERT_FALSE(HasDisplay());
    testing::internal::CaptureStderr();
    // The call returns by itself instead of waiting for a player, and the question goes to the
    // error output as "[caption] text".
    EXPECT_EQ(ShowMessage(DialogKind::YesNo, "確認", "よろしいですか？"), DialogAnswer::No);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "[確認] よろしいですか？\n");
}

// The desktop is a member, so it exists before SetUp and until after TearDown: the window is
// closed while its display is still there.
struct SmallWindows : testing::Test {
    void SetUp() override { CloseWindow(); }
    void TearDown() override { CloseWindow(); }

    TestSupport::VirtualDesktop desktop;
};

TEST_F(SmallWindows, ABoxIsAnsweredByKeysAndMouse) {
    ASSERT_TRUE(OpenWindow("Game", {}));
    TakeWindowEvent();
    const std::string main = desktop.FindWindow("Game");
    // Each action is a shell line in which $box and $main are the ids of the question and the main
    // window. Return takes the button chosen at first, Yes, and Right moves to No. The resolution
    // of 192 is twice the usual 96, so the click on Yes moves from 150, 80 to 300, 160. The box
    // with 29 empty lines above its text must stay lower than 780 pixels, else the action presses
    // Escape and the answer is No.
    const struct {
        std::string action;
        DialogAnswer answer;
        size_t linesAbove = 0;
    } cases[] = {
        {"xdotool key Return", DialogAnswer::Yes},
        {"xdotool key Right space", DialogAnswer::No},
        {"xdotool key Escape", DialogAnswer::No},
        {"xdotool windowfocus --sync $main key Return", DialogAnswer::Yes}, // some desktops leave it the keys
        {"wmctrl -i -c $box", DialogAnswer::No},
        {"xdotool mousemove --window $box 150 80 click 1", DialogAnswer::Yes},
        {"xprop -root -f RESOURCE_MANAGER 8s -set RESOURCE_MANAGER 'Xft.dpi: 192'; xdotool key Return",
         DialogAnswer::Yes},
        // The next boxes are twice as large, as far as the display has room.
        {"eval $(xdotool getwindowgeometry --shell $box); "
         "xdotool key $(test $HEIGHT -lt 780 && echo Return || echo Escape)",
         DialogAnswer::Yes, 29},
        {"xdotool mousemove --window $box 300 160 click 1 key Escape", DialogAnswer::Yes}};
    int number = 0;
    for (const auto& [action, answer, linesAbove] : cases) {
        // A number in each caption keeps FindWindow from finding the box of an earlier case.
        const std::string caption = "Question " + std::to_string(++number);
        // ShowMessage returns only with an answer, so another thread has to play the player. The
        // future from std::async waits for that thread when it is destroyed at the end of each
        // round, before the strings it refers to are gone.
        const auto player = std::async(std::launch::async, [&] {
            const std::string box = desktop.FindWindow(caption);
            desktop.Activate(box);
            desktop.Run("box=" + box + "; main=" + main + "; " + action);
        });
        const std::string text = std::string(linesAbove, '\n') + "よろしいですか？";
        EXPECT_EQ(ShowMessage(DialogKind::YesNo, caption, text), answer) << action;
    }
}

TEST_F(SmallWindows, TheTextViewTellsOfItsButtonAndKeys) {
    ASSERT_TRUE(OpenTextView({.title = "Log", .button = "Save", .width = 200, .height = 100}));
    SetTextViewText("一行目\r\nand a second line that is too long for the window");
    const auto answers = [](TextViewAnswer answer) {
        // Handling a window event comes first, since the view learns of clicks and keys that way.
        // The comma drops the event and leaves the comparison as the result.
        return TestSupport::Eventually([&] { return TakeWindowEvent(), TakeTextViewAnswer() == answer; });
    };
    const std::string view = desktop.FindWindow("Log");
    // The point 160, 87 lies on the button, near the lower right corner of a view of 200 by 100.
    desktop.Run("xdotool mousemove --window " + view + " 160 87 click 1");
    EXPECT_TRUE(answers(TextViewAnswer::ButtonPressed));

    SetDialogWindow(TextViewId());
    desktop.Activate(view);
    desktop.Run("xdotool key Escape");
    // The view only reports the wish to close and stays open, which the end of this test relies
    // on.
    EXPECT_TRUE(answers(TextViewAnswer::CloseAsked));
    SetDialogWindow(0);
    CloseWindow();
    EXPECT_TRUE(OpenTextView({.title = "Log"})) << "closing the window must also close its text views";
}

} // namespace
} // namespace Platform
