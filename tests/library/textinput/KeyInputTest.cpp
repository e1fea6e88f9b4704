#include "library/textinput/KeyInput.h"
#include "library/font/TextCalls.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Screen.h"
#include "library/image/BaseImage.h"
#include "library/image/ColorValue.h"
#include "library/start/Library.h"
#include "library/textinput/TextFlow.h"
#include "platform/desktop/WindowEvents.h"
#include "tests/support/NoFonts.h"
#include "tests/support/Pictures.h"

#include <gtest/gtest.h>

namespace ReRuv {
namespace {

using Kind = Platform::WindowEvent::Kind;

TEST(TextFlow, WrapsToTheStartAndKeepsTheCursorInSight) {
    TextFlow flow{.area = {0, 0, 100, 48}, .start = {60, 0}, .lineHeight = 16};
    flow.width = [](char32_t) { return 16; };
    const auto characters = FlowText(flow, U"abc\nd");
    EXPECT_EQ(characters[2].at, (IntPoint{60, 16}));
    EXPECT_EQ(characters[4].at, (IntPoint{60, 32}));
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcd", 4, 2), 0u) << "all of it has room";
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcdefgh", 8, 0), 2u);
    EXPECT_EQ(FirstVisibleCharacter(flow, U"abcdefgh", 1, 4), 1u);
    EXPECT_EQ(PointInArea({250, 0}, flow.area, 16), (IntPoint{50, 32}));
}

struct Typing : testing::Test {
    void SetUp() override {
        SetScreenMode(320, 120, 32, 60);
        ASSERT_EQ(InitLibrary(), 0);
        SetDrawTarget(BackScreen);
    }
    void TearDown() override { EndLibrary(); }

    static void Happens(Platform::WindowEvent event) {
        Platform::PostWindowEvent(std::move(event));
        ProcessWindowMessages();
    }
    static void Types(std::string text) { Happens({.kind = Kind::Text, .text = std::move(text)}); }
    static void Presses(int key, int character = 0) {
        Happens({.kind = Kind::KeyDown, .key = key, .character = character});
    }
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
    Platform::PostWindowEvent({.kind = Kind::KeyDown, .key = 28, .character = 13}); // of the message before
    EXPECT_EQ(ActivateKeyInput(name), 0);
    ProcessWindowMessages();
    EXPECT_EQ(GetKeyInputStatus(name), 0);
    EXPECT_EQ(GetKeyInputText(name), "");
    Types("ああ"); // a word comes whole, and keeps its double letters
    Presses(203);  // left
    Types("い");
    Presses(28, 13);
    EXPECT_EQ(GetKeyInputText(name), "あいあ");
    EXPECT_EQ(GetKeyInputStatus(name), 1);
    Types("x");
    EXPECT_EQ(GetKeyInputText(name), "あいあ");

    ActivateKeyInput(name);
    EXPECT_EQ(GetKeyInputStatus(name), 0);
    Presses(1, 27);
    EXPECT_EQ(GetKeyInputStatus(name), 2);
    EXPECT_EQ(DeleteKeyInputHandle(name), 0);
    EXPECT_EQ(GetKeyInputStatus(name), -1);
    EXPECT_EQ(CreateKeyInputHandle(0, 0, 0, 0, 0), -1);
}

// The letters are those of the built-in font, so the picture is the same on every machine.
TEST_F(Typing, ShowsTextCursorAndComposition) {
    DrawBoxPrimitive(0, 0, 320, 120, GetScreenColorValue(0, 40, 80), true);
    const int name = CreateKeyInputHandle(60, 1, 0, 0, 0, 1);
    ActivateKeyInput(name);
    Types("Name of the hero: wraps at the edge ");
    Happens({.kind = Kind::Composition, .text = "composed", .cursor = 3, .selected = 2});
    EXPECT_EQ(DrawKeyInputText(120, 10, name, 1), 0);
    EXPECT_EQ(TestSupport::CompareWithStored(Screen(), "text-entry"), "");
    EXPECT_EQ(DrawKeyInputText(0, 0, 77, 1), -1);
}

} // namespace
} // namespace ReRuv
