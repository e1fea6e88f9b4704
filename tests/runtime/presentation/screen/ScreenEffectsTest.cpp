/*
 * Checks tone, flash, filters, mask and transitions by drawing on a small screen and reading back
 * single pixels. Tone, flash and filter tests change the system state, advance it by updates and
 * draw a frame in passes whose order matters. The mask and transition tests call their objects
 * directly, because they need control over what is on the screen at each step. A last test writes
 * the state to a save stream and reads it into a fresh object. The fixture holds one game and one
 * drawn screen for each test.
 */
#include "library/graphics/Draws.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "runtime/data/SaveStream.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/DrawnScreen.h"
#include "tests/support/Pictures.h"
#include "tests/support/TestGame.h"

#include <gtest/gtest.h>

using namespace Tarnel;

namespace {

// Draws for real, on a small screen.
class ScreenEffects : public testing::Test {
protected:
    ScreenEffects() { test.game.values.screenWidth = Width, test.game.values.screenHeight = Height; }

    // Draws a frame as the scene does, with a map of one colour.
    uint32_t DrawFrame(uint32_t colour) {
        ScreenImages& images = test.game.screenImages;
        // Chosen first, because the clearing and all later drawing go to the target that this pass
        // selects, and the WholePicture pass at the end works on what they left there.
        images.ApplyScreenFilter(FilterPass::ChooseTarget);
        ReRuv::ClearDrawTarget();
        // The tone needs passes on both sides of the map: Darken comes before it is drawn, Lighten
        // and Neutral after it.
        state.ApplyScreenTone(ScreenTonePass::Darken);
        ReRuv::DrawBoxPrimitive(0, 0, Width, Height, colour, true);
        state.ApplyScreenTone(ScreenTonePass::Lighten);
        state.ApplyScreenTone(ScreenTonePass::Neutral);
        // The tone passes may leave a blend mode behind, which would otherwise affect the filter
        // pass. The same holds for the flash further down.
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        images.ApplyScreenFilter(FilterPass::MapLayer);
        state.DrawFlash();
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        images.ApplyScreenFilter(FilterPass::WholePicture);
        // One pixel is enough, since the map has one colour all over.
        return uint32_t(ReRuv::GetDrawScreenPixel(5, 5));
    }

    static constexpr int Width = 32, Height = 16;
    TestSupport::TestGame test;
    const TestSupport::DrawnScreen screen{Width, Height};
    SystemState& state = test.game.state;
};

TEST_F(ScreenEffects, TonesMoveAndTint) {
    state.SetScreenToneTarget(100, -50, 0, 4);
    state.UpdateToneAndFlash(); // the first update shows the old tone
    EXPECT_EQ(DrawFrame(0xFF808080), 0xFF808080u);
    // One update more than the four frames of the change, so the target is reached and the tone
    // rests there.
    for (int i = 0; i < 5; ++i) state.UpdateToneAndFlash();
    EXPECT_EQ(state.toneCurrent, (std::array<int16_t, 3>{100, -50, 0}));
    // From 128, red becomes 128 + 100 = 228, green becomes 128 * (255 - 50) / 255, about 103, and
    // blue stays.
    const uint32_t pixel = DrawFrame(0xFF808080);
    EXPECT_NEAR(int(pixel >> 16 & 255), 228, 1); // a positive tone is added
    EXPECT_NEAR(int(pixel >> 8 & 255), 103, 1);  // a negative tone is multiplied
    EXPECT_NEAR(int(pixel & 255), 128, 1);

    ReRuv::SetScreenMode(Width, Height, 16, 60);
    // The mask drops the three low bits of red, which 16 bits cannot hold: 100 is 0x64 and becomes
    // 0x60. The black map leaves green and blue at 0, since multiplying cannot raise them.
    EXPECT_EQ(DrawFrame(0) & 0xF8FFFF, 0x600000u) << "at 16 bits, 100 of red must become 96";
}

TEST_F(ScreenEffects, AFlashFadesOut) {
    state.StartScreenFlash(0, -255, 0, 3);
    std::vector<int> reds;
    // The map is black, so the red that is read comes from the flash alone. The flash lasts three
    // frames, and the fourth must show exactly none of it.
    for (int i = 0; i < 4; ++i) {
        state.UpdateToneAndFlash();
        reds.push_back(int(DrawFrame(0xFF000000) >> 16 & 255));
    }
    EXPECT_GT(reds[0], reds[1]);
    EXPECT_GT(reds[1], reds[2]);
    EXPECT_EQ(reds[3], 0);
}

TEST_F(ScreenEffects, FiltersChangeTheWholePicture) {
    state.SetScreenFilter(2, 120, 0, 0, 0); // every hue becomes green
    const uint32_t pixel = DrawFrame(0xFFC02020);
    EXPECT_GT(pixel >> 8 & 255, 0x90u);
    EXPECT_LT(pixel >> 16 & 255, 0x40u);
    // The kind -1 switches the filter off, and the colour must come back unchanged.
    state.SetScreenFilter(-1, 0, 0, 0, 0);
    EXPECT_EQ(DrawFrame(0xFFC02020), 0xFFC02020u);

    state.SetScreenFilter(8, 6, 0, 0, 0); // a blur
    // DrawFrame fills the screen with one colour, on which a blur would not show. Here the left
    // half is white, and the pixel read is the first black column, which is bright only if the
    // blur carried white across the border.
    test.game.screenImages.ApplyScreenFilter(FilterPass::ChooseTarget);
    ReRuv::ClearDrawTarget();
    ReRuv::DrawBoxPrimitive(0, 0, Width / 2, Height, 0xFFFFFFFF, true);
    test.game.screenImages.ApplyScreenFilter(FilterPass::WholePicture);
    EXPECT_NEAR(ReRuv::GetDrawScreenPixel(Width / 2, 5) & 255, 110, 40);
}

TEST_F(ScreenEffects, TheMaskHidesAndIsBuiltAgain) {
    ScreenMask& mask = test.game.screenMask;
    Platform::CreateFolder(test.game.values.dataFolderPath);
    Authoring::WritePicture(test.game.values.dataFolderPath + "hole.png",
                            {4, 4, std::vector<uint32_t>(16, 0xFF000000)});

    mask.Fill(1);
    mask.DrawImage(4, 4, 0, false, "hole.png");
    // The first round tests the mask as it was drawn, the second the mask after Rebuild, which has
    // to repeat both the fill and the image. The pixel at 3, 4 lies just outside the 4 by 4
    // opening and 4, 4 is its first corner.
    for (int round = 0; round < 2; ++round) {
        ReRuv::ClearDrawTarget();
        mask.SetScreenMaskActive(true);
        ReRuv::DrawBoxPrimitive(0, 0, Width, Height, 0xFFFFFFFF, true);
        mask.SetScreenMaskActive(false);
        EXPECT_EQ(ReRuv::GetDrawScreenPixel(3, 4), 0xFF000000);
        EXPECT_EQ(ReRuv::GetDrawScreenPixel(4, 4), 0xFFFFFFFF);
        mask.Rebuild();
    }
    // The same missing file is asked for twice but may be reported only once.
    mask.DrawImage(0, 0, 0, false, "missing.png");
    mask.DrawImage(0, 0, 0, false, "missing.png");
    EXPECT_EQ(test.reports.size(), 1u);
}

TEST_F(ScreenEffects, ATransitionFadesFromTheOldScreen) {
    ScreenTransition& transition = test.game.transition;
    transition.CreateCaptureGraphs();
    // This white is the old screen. Each frame below is cleared to black first, so the brightness
    // read is the share of the old screen that is left.
    ReRuv::DrawBoxPrimitive(0, 0, Width, Height, 0xFFFFFFFF, true);
    transition.LoadTransitionImage(-1, 10, true);
    transition.PrepareTransition();
    transition.StartTransition();
    // One above the highest level, so that a first frame of full white also counts as falling.
    int last = 256;
    for (int frame = 0; transition.active; ++frame) {
        // Ends the test if the transition never finishes, which would otherwise loop forever.
        ASSERT_LT(frame, 20);
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        ReRuv::ClearDrawTarget();
        transition.DrawTransition();
        const int level = int(ReRuv::GetDrawScreenPixel(5, 5) & 255);
        EXPECT_LT(level, last);
        last = level;
        transition.UpdateTimers();
        // No level can be below 0, so the strict comparison would fail on another black frame.
        if (last == 0) break;
    }
}

TEST_F(ScreenEffects, APendingTransitionStartsAgainFromTheScreenOfThatMoment) {
    ScreenTransition& transition = test.game.transition;
    transition.CreateCaptureGraphs();
    transition.StartTransition();
    // While the start is pending, the 30 updates below must not use up the transition. The first
    // draw takes the white screen as the old one. After the clearing, the second draw must still
    // show it at full strength, 255.
    transition.startPending = true;
    for (int frame = 0; frame < 30; ++frame) transition.UpdateTimers();
    ReRuv::DrawBoxPrimitive(0, 0, Width, Height, 0xFFFFFFFF, true);
    transition.DrawTransition();
    ReRuv::ClearDrawTarget();
    transition.DrawTransition();
    EXPECT_EQ(ReRuv::GetDrawScreenPixel(5, 5) & 255, 255);
    EXPECT_TRUE(transition.active && !transition.startPending);
}

TEST_F(ScreenEffects, ATransitionImageWipesFromDarkToBright) {
    Authoring::GameWriter writer;
    // The row has to be written before the game starts, and the image then goes into the folder of
    // that game.
    writer.system[Authoring::Transitions].rows = {{"Wipe", {"wipe.png"}}};
    ASSERT_TRUE(test.Write(writer));
    Authoring::Picture wipe{Width, Height, {}};
    // Red rises by 8 from column to column, from 0 at the left to 31 * 8 = 248 at the right.
    // Halfway through, column 1 with 8 has already changed to black, while column 30 with 240
    // still shows the old white.
    for (int i = 0; i < Width * Height; ++i)
        wipe.pixels.push_back(0xFF000000 | uint32_t(i % Width * 8) << 16);
    Authoring::WritePicture(test.game.values.dataFolderPath + "wipe.png", wipe);
    test.Start();

    ScreenTransition& transition = test.game.transition;
    transition.CreateCaptureGraphs();
    ReRuv::DrawBoxPrimitive(0, 0, Width, Height, 0xFFFFFFFF, true);
    transition.LoadTransitionImage(0, 10, true);
    transition.PrepareTransition();
    transition.StartTransition();
    for (int i = 0; i < 4; ++i) transition.UpdateTimers(); // half of the transition
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::ClearDrawTarget();
    transition.DrawTransition();
    EXPECT_LT(ReRuv::GetDrawScreenPixel(1, 5) & 255, 10);
    EXPECT_GT(ReRuv::GetDrawScreenPixel(Width - 2, 5) & 255, 245);
}

TEST_F(ScreenEffects, TheStateSurvivesASave) {
    // Tone and filter are saved before any update, while their changes are still to come. The
    // checks therefore compare targets and not current values.
    state.SetScreenToneTarget(10, 20, 30, 60);
    state.SetScreenFilter(8, 5, 0, 0, 30);
    state.windowTitleText = "海";
    state.storedPartyImages = {"a.png", "b.png"};
    state.currentBgm = 3;
    test.game.sound.spareSounds[0].first = 3; // a sound named by file
    SaveWriter writer;
    state.Save(writer);

    SystemState loaded;
    SaveReader reader(writer.Data());
    loaded.Load(reader);
    EXPECT_TRUE(reader.ok());
    EXPECT_EQ(loaded.toneTarget, state.toneTarget);
    // The blur started as kind 8 is kept in the second filter entry, with its strength of 5 as the
    // first target value.
    EXPECT_EQ(loaded.filters[1].blur.target[0], 5);
    EXPECT_EQ(loaded.windowTitleText, "海");
    EXPECT_EQ(loaded.storedPartyImages, state.storedPartyImages);
    // A sound named by file comes back with its number negated.
    EXPECT_EQ(loaded.currentBgm, -3);
}

} // namespace
