// The commands for pictures, effects, the view and transfers, with the variants of their operands.
#include "authoring/PictureFiles.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "runtime/input/InputState.h"
#include "runtime/map/CharacterEffects.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "tests/runtime/interpreter/WholeGame.h"
#include "tests/support/DrawnScreen.h"

namespace Tarnel {
namespace {

using namespace TestSupport;

// A game on one 40 by 30 map with event 3 and the picture box.png. Run starts commands, and Frames
// carries on with what they left waiting.
struct SceneCommands : WholeGame {
    const DrawnScreen screen{320, 240};
    PictureList& pictures = game.pictures;

    SceneCommands() {
        GameWriter written;
        // Row 1 is a place whose x is the address of variable 1, to be read when a transfer uses
        // it, while its y is simply 7.
        written.system[Places].rows = {{}, {"Inn", {0, V(1), 7}}};
        Enter({.header = {.width = 40, .height = 30},
               .layers = FilledLayers(40, 30, 0),
               .events = {{.id = 3, .pages = {{}}}}},
              written);
        game.values.chipSize = 32, game.values.screenWidth = 320, game.values.screenHeight = 240;
        WritePicture(game.values.dataFolderPath + "box.png",
                     {40, 20, std::vector<uint32_t>(800, 0xFF000000)});
    }

    // The order is fixed: the map and the player move first, then the script runs, then pictures
    // and the transition advance. So a script's picture command comes before the picture update of
    // the same frame.
    void Frames(int count) {
        while (count-- > 0) {
            UpdateMap();
            UpdatePlayer(false, true);
            RunInterpreter(game.interpreter);
            pictures.UpdatePictures();
            game.transition.UpdateTimers();
            game.transition.DrawTransition();
        }
    }
};

// Pictures.

enum : int32_t { Show, Move, Erase, ResetDelays, Range = 1 << 24, ByCorners = 1 << 26 };

// A command for picture 1 with all operands. `changed` replaces some of them, by their index.
EventCommand PictureCommand(int32_t options, std::map<size_t, int32_t> changed = {},
                            std::string text = "box.png") {
    // By index, 2 is the picture's number, 8 and 9 its position, 10 the zoom, 11 the angle, 12 a
    // variable with its text, 13 the tone, 14 the delay and 15 the end of a range. `changed` may
    // only name places below 26.
    std::vector<int32_t> args = {150, options, 1, 0, 1, 1, 1, 255, 0, 0, 100, 0, 0, 0x646464};
    args.resize(26);
    for (const auto& [place, value] : changed) args[place] = value;
    return Command(0, std::move(args), {std::move(text)});
}

TEST_F(SceneCommands, ZoomAndColourPicturesAsTheirOptionsSay) {
    const std::pair<double, double> zooms[] = {{50, 50}, {100, 50}, {50, 100},
                                               {50, 70}, {50, 70},  {100, 100}};
    Run({PictureCommand(Show)});
    // All modes work on the same picture, so each starts from the zoom the last one left. Mode 1
    // turns 50, 50 into 100, 50: an axis that the mode leaves out goes back to 100 instead of
    // keeping its zoom.
    for (int32_t mode = 0; mode < 6; ++mode) {
        Run({PictureCommand(Move | mode << 20, {{10, 50}, {19, 70}})});
        EXPECT_EQ(std::pair(pictures.Find(1)->zoomX, pictures.Find(1)->zoomY), zooms[mode]) << mode;
    }
    // Bit 25 of operand 13 takes the tone from operands 16 to 18, where 100 is neutral. 250 would
    // come to 382 and -5 to -267, so they are held at 254 and -254.
    Run({Set(0, V(1), 250), PictureCommand(Move, {{13, 1 << 25}, {16, V(1)}, {17, -5}, {18, 100}})});
    const Picture& picture = *pictures.Find(1);
    EXPECT_EQ(std::tuple(picture.toneR, picture.toneG, picture.toneB), std::tuple(254, -254, 0));
}

TEST_F(SceneCommands, TurnPicturesWithOneZoomInOldGames) {
    constexpr uint32_t White = 0xFFFFFFFF;
    for (const int dataVersion : {229, 230}) {
        game.basicData.settingWords[15] = int16_t(dataVersion);
        // Without blending, the white box replaces whatever the pass before has drawn.
        ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
        ReRuv::DrawBoxPrimitive(0, 0, 320, 240, White, true);
        // Drawn about its centre, at twice its width and turned by 90 degrees.
        Run({PictureCommand(Show | 1 << 12 | 2 << 20, {{8, 100}, {9, 100}, {10, 200}, {11, 900}})});
        pictures.DrawPictureLayer(UnderWindows);
        EXPECT_NE(ReRuv::GetDrawScreenPixel(100, 135), White);
        // The picture is 40 by 20. With only its width doubled it is 80 by 20, and once turned it
        // covers x 90 to 110, so 115 stays white. Below version 230 both sides take the zoom of
        // 200, and the turned picture reaches from 80 to 120.
        EXPECT_EQ(ReRuv::GetDrawScreenPixel(115, 100) != White, dataVersion < 230);
    }
}

TEST_F(SceneCommands, TakePicturesFromVariablesAndByTheirCorners) {
    game.variables.SetStringVariable(S(1), "box.png");
    game.variables.SetStringVariable(S(2), "<CIRCLE>");
    Run({PictureCommand(
             1 << 4 | ByCorners,
             {{12, S(1)}, {8, 1}, {9, 2}, {20, 30}, {21, 4}, {22, 5}, {23, 60}, {24, 70}, {25, 80}}, ""),
         PictureCommand(4 << 4, {{2, 2}, {12, S(2)}}, "")});
    // The corners are the operand pairs 8 and 9, 20 and 21, 22 and 23, 24 and 25, so the x values
    // are 1, 30, 5 and 70.
    EXPECT_EQ(pictures.Find(1)->cornerX, (std::array<double, 4>{1, 30, 5, 70}));
    EXPECT_EQ(pictures.Find(1)->cornerY, (std::array<double, 4>{2, 4, 60, 80}));
    EXPECT_EQ(pictures.Find(2)->shapeKind, ShapeCircle);

    // A range may run backwards, here from 2 to 1. Corner operands that aren't given are zeros and
    // count as real coordinates.
    Run({PictureCommand(Move | ByCorners | Range, {{2, 2}, {15, 1}, {8, 9}, {24, 99}})});
    EXPECT_EQ(pictures.Find(1)->cornerX, (std::array<double, 4>{9, 0, 0, 99}));
    EXPECT_EQ(pictures.Find(2)->x, 9) << "a shape must move as a whole, since its corners can't be moved";
    EXPECT_TRUE(reports.empty());
}

TEST_F(SceneCommands, DelayEveryKindOfPictureCommandUnlessItIsCalledOff) {
    constexpr size_t X = 8, Delay = 14;
    // Erase has its delay at index 4 instead of 14, and the query gives -1 once the picture is
    // gone.
    const std::pair<EventCommand, int> cases[] = {
        {PictureCommand(Show | 3 << 4, {{X, 12}, {Delay, 2}}, "<SQUARE>"), 12},
        {PictureCommand(Show | 2 << 4, {{X, 12}, {Delay, 2}}, "A text"), 12},
        {PictureCommand(Show | ByCorners, {{X, 12}, {Delay, 2}}), 3}, // the mean of the corners
        {PictureCommand(Move | ByCorners, {{X, 12}, {Delay, 2}}), 3},
        {Command(0, {150, Erase, 1, 0, 2}), -1},
    };
    for (const auto& [command, x] : cases)
        for (const bool calledOff : {true, false}) {
            pictures.RemoveAll(true);
            Run({PictureCommand(Show, {{X, 50}}), command});
            // A delay of 2 leaves the first picture in place for two updates, and the third
            // carries the command out.
            Frames(2);
            EXPECT_EQ(pictures.QueryPicture(1, QueryX), 50);
            if (calledOff) Run({Command(0, {150, ResetDelays | Range, 5, 0})});
            Frames(1);
            EXPECT_EQ(pictures.QueryPicture(1, QueryX), calledOff ? 50 : x) << command.arg(1);
        }
}

// Effects.

enum : int32_t { OfCharacter = 1, OfScreen, OfMask };

struct EffectOperands {
    int32_t frames = 0, from = 0, to = 0;
    std::array<int32_t, 3> values{};
    std::string text;
};
EventCommand Effect(int32_t target, int32_t kind, const EffectOperands& given = {}) {
    const auto [a, b, c] = given.values;
    return Command(0, {290, target | kind << 4, given.frames, given.from, given.to, a, b, c}, {given.text});
}

TEST_F(SceneCommands, GiveCharactersTheirEffects) {
    const Game_Character& event = *game.map.FindEvent(3);
    const auto start = [&](int32_t kind, std::array<int32_t, 3> values, int32_t frames = 0,
                           std::string text = {}) {
        // -1 stands for the event that runs the script, so Run has to be given its number.
        Run({Effect(OfCharacter, kind, {.frames = frames, .from = -1, .values = values, .text = text})},
            event.id);
    };
    const auto reds = [&] {
        std::vector<int> tones;
        for (int i = 0; i < 4; ++i) Frames(1), tones.push_back(EffectTone(event)[0]);
        return tones;
    };
    // 150 percent of 255 is 382. The flash begins at that strength and loses a third of it in each
    // later frame.
    start(0, {150, 0, 0}, 4);
    EXPECT_EQ(reds(), (std::vector{382, 254, 127, 0})) << "the tone of a flash must fade";
    // -40 comes to -102, and the tone moves by this much a frame between 0 and -204.
    start(2, {-40, 0, 0}, 2);
    EXPECT_EQ(reds(), (std::vector{-102, 0, -102, -204})) << "the tone must go back and forth";
    start(3, {-40, 0, 0}, 2);
    EXPECT_EQ(reds(), (std::vector{-102, -204, -102, -204})) << "the tone must rise and jump back";

    start(1, {6, 2, 2}, 4);
    for (const int x : {-6, 0, 6, 0, 0}) {
        Frames(1);
        EXPECT_EQ(SwingOffset(event), (std::array{x, x / 3}));
    }
    // One frame of four covers a quarter of the way from 255 to 55.
    start(4, {55}, 4);
    Frames(1);
    EXPECT_EQ(ShownOpacity(event), 205);

    // The shift by 3 and 20 shows as 12 and 80 because positions are counted in quarters.
    start(5, {4}), start(6, {12}), start(7, {3, 20}), start(8, {7});
    EXPECT_EQ(std::tuple(event.fixedCell, event.height, event.stepping), std::tuple(4, 12, 1));
    EXPECT_EQ(std::pair(event.QuarterX(), event.QuarterY()), (std::pair<int64_t, int64_t>(12, 80)));
    // The script's text holds an escaped backslash, which ends up as a single one in the file
    // name. Overlay 2 is the second in the list, so an empty first one comes before it.
    start(50, {}, 0, "People\\\\King.png"), start(51, {2}, 0, "Hat.png");
    EXPECT_EQ(event.graphicFile, "People\\King.png");
    EXPECT_EQ(event.overlayFiles, (std::vector<std::string>{"", "Hat.png"}));
}

TEST_F(SceneCommands, ZoomAndFilterTheScreen) {
    Run({Effect(OfScreen, 0, {.frames = 9, .values = {10, 20, 0}}),
         Effect(OfScreen, 12, {.values = {120, 5, 6}}), Effect(OfScreen, 18, {.values = {4}})});
    const MapZoom& zoom = game.map.zoom;
    EXPECT_EQ(std::tuple(zoom.x, zoom.y, zoom.percent, zoom.left), std::tuple(10, 20, 1, 9));
    const auto& [ofMap, ofAll] = game.state.filters;
    EXPECT_EQ(std::tuple(ofMap.hueKind, ofMap.colour.Now(0), ofMap.blur.Now(0), ofAll.blur.Now(0)),
              std::tuple(1, 120, 0, 4));
    Run({Effect(OfScreen, 10)});
    EXPECT_FALSE(game.state.filterActive);
}

TEST_F(SceneCommands, PaintTheMaskAndSayWhatItHides) {
    // Draws white over an emptied target while the mask is on, so a pixel is white only where the
    // mask lets drawing through.
    const auto shows = [&](int x, int y) {
        ReRuv::ClearDrawTarget();
        game.screenMask.SetScreenMaskActive(true);
        ReRuv::DrawBoxPrimitive(0, 0, 320, 240, 0xFFFFFFFF, true);
        game.screenMask.SetScreenMaskActive(false);
        return ReRuv::GetDrawScreenPixel(x, y) == 0xFFFFFFFF;
    };
    Run({Effect(OfMask, 4), Effect(OfMask, 5, {.values = {100, 100, 1}, .text = "box.png"})});
    EXPECT_TRUE(shows(80, 90) && !shows(79, 90)) << "the image must be placed by its middle";
    Run({Effect(OfMask, 3)});
    EXPECT_TRUE(shows(79, 90));

    const Game_Player& player = game.player;
    // Characters count down from the running event at -1 to the player at -2 and the followers
    // from -3. Kind 7 masks -1 to -4, then kind 8 frees -3, the first follower. The third
    // follower, at -5, is outside the range.
    Run({PictureCommand(Show | Range, {{15, 3}}), Effect(OfMask, 1, {.from = 3, .to = 1}),
         Effect(OfMask, 2, {.from = 2, .to = 2}), Effect(OfMask, 7, {.from = -1, .to = -4}),
         Effect(OfMask, 8, {.from = -3, .to = -3}), Effect(OfMask, 9)},
        3);
    EXPECT_TRUE(pictures.Find(1)->useScreenMask && !pictures.Find(2)->useScreenMask);
    EXPECT_TRUE(game.map.FindEvent(3)->masked && player.masked && game.state.tilesMasked);
    EXPECT_TRUE(!player.followers[0].masked && player.followers[1].masked && !player.followers[2].masked);

    Run({Effect(OfMask, 4), Effect(OfMask, 0), Effect(OfMask, 10)});
    EXPECT_TRUE(shows(0, 0));
    EXPECT_FALSE(pictures.Find(1)->useScreenMask || game.state.tilesMasked);
}

// The view and transfers.

TEST_F(SceneCommands, ScrollLockAndShakeTheView) {
    enum : int32_t {
        By,
        ToPlayer,
        Lock,
        Unlock,
        Speed6 = 6 << 4,
        AtOnce = 8 << 4,
        Waits = 1 << 8,
        Pixels = 1 << 9
    };
    const Game_Map& map = game.map;
    // Places count half tiles, so this is tile 20, 15, the middle of the map, with room to scroll
    // on all sides.
    game.player.TransferTo(40, 30);
    const int homeX = map.viewX, homeY = map.viewY;
    // The view is kept in quarter pixels, and this gives whole pixels from where it began.
    const auto shift = [&] { return std::pair((map.viewX - homeX) / 4, (map.viewY - homeY) / 4); };

    Run({Command(0, {281, By | Speed6 | Waits, 2, -1}), Set(0, V(1), 1)});
    // At speed 6 the view glides 16 pixels a frame. Three frames give 48 of the 64 pixels to the
    // right, while the 32 upwards are done after two.
    Frames(3);
    EXPECT_EQ(shift(), std::pair(48, -32));
    EXPECT_EQ((*this)[V(1)], 0);
    Frames(2);
    EXPECT_EQ(shift(), std::pair(64, -32));
    EXPECT_EQ((*this)[V(1)], 1);

    // 64 and 3 more pixels give 67. The player's step below must not show while the view is
    // locked.
    Run({Command(0, {281, Lock}), Command(0, {281, By | AtOnce | Pixels, 3, 0})});
    game.player.x += 2;
    Frames(1);
    EXPECT_EQ(shift(), std::pair(67, -32));
    Run({Command(0, {281, ToPlayer | Speed6})});
    Frames(3);
    EXPECT_EQ(shift(), std::pair(32, 0));
    game.player.x -= 4;
    Run({Command(0, {281, Unlock})});
    Frames(1);
    EXPECT_EQ(shift(), std::pair(-32, 0));

    // Scripts end a scene with both commands, in either order.
    const EventCommand unlock = Command(0, {281, Unlock}), back = Command(0, {281, ToPlayer | Speed6});
    for (const CommandList& ending :
         {CommandList{unlock, back}, {back, unlock}, {back, Command(0, {180, 1}), unlock}}) {
        // Puts the view 64 pixels to the right of the player, so at 16 a frame the way back takes
        // four frames.
        Run({Command(0, {281, Lock}), Command(0, {281, By | AtOnce, 2, 0})});
        Frames(1);
        Run(ending);
        for (const int left : {48, 32, 16, 0, 0}) {
            Frames(1);
            EXPECT_EQ(shift(), std::pair(-32 + left, 0)) << "the view must glide back";
        }
    }

    Run({Command(0, {281, By | AtOnce, 2, 0}), back});
    game.input.dir4 = game.input.dir8 = 2;
    UpdatePlayer(true, false);
    Frames(4);
    EXPECT_EQ(shift().first, -32) << "the view must glide back even if the player walks off meanwhile";

    // The bits from 8 up choose the shake: 0 is the first, 1 the second, and 2 ends both.
    Run({Command(0, {280, 5, 60}), Command(0, {280, 1 << 8 | 5, 30})});
    EXPECT_EQ(std::pair(map.shakes[0].left, map.shakes[1].left), std::pair(60, 30));
    Run({Command(0, {280, 2 << 8})});
    EXPECT_EQ(map.shakes[0].left + map.shakes[1].left, 0);
}

TEST_F(SceneCommands, TransferToAListedPlaceUnderATransitionThatHoldsTheScript) {
    MapTransfer& transfer = game.session.plans.transfer;
    game.transition.CreateCaptureGraphs();
    Run({Set(0, V(1), 5), Command(0, {130, -10001, 1, 0, 0, 2 << 4}), Set(0, V(2), 1)});
    // Both values of the place are doubled into half tiles: 5 from variable 1 and the plain 7
    // become 10 and 14.
    EXPECT_EQ(std::tuple(transfer.pending, transfer.mapId, transfer.x, transfer.y),
              std::tuple(true, 0, 10, 14));
    // Nothing in Frames carries the transfer out, so the test clears it by hand. From then on the
    // transition alone holds the script.
    transfer.pending = false;
    int frames = 0;
    // The limit of 100 makes a wait that never ends fail the test instead of hanging it.
    for (; !(*this)[V(2)] && frames < 100; ++frames) Frames(1);
    EXPECT_NEAR(frames, game.state.transitionTime, 2);
}

} // namespace
} // namespace Tarnel
