/*
 * Drives the picture list of a small test game one frame at a time and checks what it holds,
 * answers and draws. A fixture writes two images into the game's data folder. The tests give the
 * list commands to show, move, erase or change pictures, step it with Update, and then look
 * through queries, through PlacePicture or at the text of the recorded draw calls. List, input,
 * settings and reports belong to the same test game, so a test sets the mouse or the data version
 * there before it asks. Values that change over time move on with Update, so the number of updates
 * before a check is part of what is expected.
 */
#include "runtime/base/DebugText.h"
#include "runtime/presentation/pictures/PictureList.h"

#include "library/graphics/Graphs.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/SaveStream.h"
#include "runtime/input/InputState.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PicturePlace.h"
#include "runtime/presentation/state/SystemState.h"
#include "tests/support/Pictures.h"
#include "tests/support/RecordingBackend.h"
#include "tests/support/TestGame.h"

#include <cmath>
#include <gtest/gtest.h>
#include <map>
#include <numbers>

using namespace Tarnel;

namespace {

class Pictures : public testing::Test {
protected:
    // Sources are looked up in the data folder, so the images have to be there before the first
    // show. The box is 40 by 20 and the ball 10 by 10; many expected numbers below follow from
    // these sizes.
    Pictures() {
        Platform::CreateFolder(test.game.values.dataFolderPath);
        Authoring::WritePicture(test.game.values.dataFolderPath + "box.png",
                                {40, 20, std::vector<uint32_t>(800, 0xFF804020)});
        Authoring::WritePicture(test.game.values.dataFolderPath + "ball.png",
                                {10, 10, std::vector<uint32_t>(100, 0xFFFFFFFF)});
        test.game.values.screenWidth = 320, test.game.values.screenHeight = 240;
    }

    void Update(int frames = 1) {
        while (frames-- > 0) list.UpdatePictures();
    }
    // Lines recorded earlier are thrown away first, so the text holds just this one layer and two
    // results can be compared as they are.
    std::string Draw(PictureBand band = UnderWindows) {
        graphics.TakeLines();
        list.DrawPictureLayer(band);
        return graphics.TakeText();
    }
    // Asks picture 1 only; an answer other than 1 counts as a miss.
    bool IsHit(int x, int y) {
        test.game.input.mouseX = x, test.game.input.mouseY = y;
        return list.QueryPicture(1, QueryMouseOver) == 1;
    }

    TestSupport::TestGame test;
    TestSupport::RecordedGraphics graphics;
    // Refers into the test game, so it has to be declared after it.
    PictureList& list = test.game.pictures;
};

// Both take the number of the source picture as the first value after the kind.
constexpr int CopyFrom = 15, MoveFrom = 16; // effects

TEST_F(Pictures, MovedOntoTheSameImageStayVisible) {
    list.ShowShapePictures(1, 1, {.source = "box.png", .x = 10}, false);
    const std::string first = Draw();
    list.ShowShapePictures(2, 2, {.source = "box.png", .x = 50}, false);
    // Picture 1 takes the place of picture 2, and both use box.png. If dropping the old picture 2
    // let go of the image, the text drawn after two updates would differ from the first.
    list.ApplyPictureEffects(2, 2, MoveFrom, 1, 0, 0, 0);
    Update(2);
    EXPECT_EQ(list.pictures.size(), 1u);
    EXPECT_EQ(Draw(), first);
}

TEST_F(Pictures, StandStillWhenMovedDuringAnErase) {
    list.ShowShapePictures(1, 1, {.source = "box.png"}, false);
    list.ErasePictures(1, 1, {.frames = 40});
    list.MovePictures(1, 1, {.x = 400, .frames = 40});
    Update(20);
    // Half way of a running move this would be 200. During an erase the target is taken at once
    // instead.
    EXPECT_EQ(list.QueryPicture(1, QueryX), 400);
}

TEST_F(Pictures, ThatAreWatchedLeaveATraceWhenTheirDelayIsOver) {
    DebugText& debug = test.game.debugText;
    debug.open = true;
    test.game.debugText.pictureWatchList[2] = 1;
    list.ShowShapePictures(1, 2, {.source = "box.png", .delay = 1}, false);
    // A delay of 1 is used up in the first update, and the show runs in the second. Picture 1 is
    // shown in the same way but is not watched, so it leaves no line.
    Update();
    EXPECT_EQ(debug.Text(), "");
    Update();
    EXPECT_TRUE(debug.Text().starts_with("# PictureWatch=> 2 <")) << debug.Text();
    EXPECT_EQ(debug.Text().find("=> 1"), std::string::npos);
}

TEST_F(Pictures, ComeInTensOfThousands) {
    list.ShowShapePictures(100000, 109000, {.source = "box.png", .columns = 40, .rows = 20, .x = 7}, false);
    // The copies overlap the shown pictures in 100000 and 100001, so both ranges together are the
    // 18000 numbers from 91001 to 109000.
    list.ApplyPictureEffects(91001, 100001, CopyFrom, 109000, 0, 0, 0);
    // All of these moves fall due in the same update and have to run in the order given, so the
    // last one decides: x is 100000.
    for (int x = 1; x <= 100000; ++x) list.MovePictures(91001, 91001, {.x = x, .delay = 1});
    Update(2);
    EXPECT_EQ(list.pictures.size(), 18000u);
    EXPECT_TRUE(std::ranges::is_sorted(list.pictures, {}, &Picture::number));
    EXPECT_EQ(list.QueryPicture(100001, QueryX), 7);
    EXPECT_EQ(list.QueryPicture(91001, QueryX), 100000);
    // The same address means that the pictures share one table of cells. With 800 cells each,
    // 18000 pictures would otherwise hold 14.4 million handles.
    EXPECT_EQ(list.Find(91002)->cellGraphs.All().data(), list.Find(109000)->cellGraphs.All().data());
}

// How many bytes more a save of each version holds than one of the version before.
TEST_F(Pictures, OfOldSavesAndTheirStateEndWhereTheirVersionDid) {
    // Loads a fresh record from zeros as if they came from a save of the given version, and gives
    // the number of bytes it took.
    const auto bytesRead = [](auto record, int version) {
        const std::vector<uint8_t> zeros(2000);
        SaveReader reader(zeros);
        reader.version = version;
        record.Load(reader);
        return int(reader.Position());
    };
    // Version 105, for example, reads 72 bytes more than 104, and 106 has no entry, so it must
    // read as many as 105. A field that is saved from a new version on needs an entry here.
    const std::map<int, int> picture = {{105, 72}, {107, 1},  {114, 34}, {115, 40}, {116, 20},
                                        {117, 24}, {118, 12}, {129, 84}, {135, 20}, {137, 32}};
    const std::map<int, int> state = {
        {97, -4}, {98, 8},  {100, 37}, {101, 24}, {102, 2}, {103, 4},   {104, 4}, {106, 12}, {108, 28},
        {109, 5}, {110, 1}, {119, 6},  {121, 4},  {122, 4}, {124, 4},   {126, 4}, {128, 4},  {129, 8},
        {130, 4}, {131, 4}, {132, 16}, {134, 1},  {136, 1}, {137, 112}, {138, 24}};
    for (int version = 96; version <= SaveVersion; ++version) {
        const auto added = [&](const std::map<int, int>& table) {
            return table.contains(version) ? table.at(version) : 0;
        };
        EXPECT_EQ(bytesRead(Picture(), version) - bytesRead(Picture(), version - 1), added(picture))
            << version;
        EXPECT_EQ(bytesRead(SystemState(), version) - bytesRead(SystemState(), version - 1), added(state))
            << version;
    }
}

TEST_F(Pictures, ShowMoveAndEraseGoOnFromWhatIsShown) {
    list.ShowShapePictures(1, 1, {.source = "box.png", .x = 10, .y = 20, .frames = 10}, false);
    Update(5);
    // Half of 255, rounded up.
    EXPECT_EQ(list.QueryPicture(1, 5), 128); // it fades in
    Update(5);

    list.MovePictures(1, 1, {.x = 110, .y = 20, .frames = 10});
    Update(5);
    EXPECT_EQ(list.QueryPicture(1, 0), 60);
    // A relative move by 0 ends where it begins, so the result shows the place from which the
    // second move started.
    list.MovePictures(1, 1, {.x = 0, .y = 20, .frames = 10, .relative = true});
    Update(10);
    EXPECT_EQ(list.QueryPicture(1, 0), 70); // one more step was taken when the second move began

    list.MovePictures(1, 1, {.x = 10, .y = 20, .frames = 10});
    // The move to 10 has ten frames, but the erase ends it: x is at its target after three.
    list.ErasePictures(1, 1, {.frames = 4});
    Update(3);
    EXPECT_EQ(list.QueryPicture(1, 9), 1);
    EXPECT_EQ(list.QueryPicture(1, 0), 10); // it stands still while it fades
    Update();
    EXPECT_EQ(list.Find(1), nullptr);
    EXPECT_TRUE(test.game.pictureImages.Images().empty()); // nobody shows it any more
    // gtest evaluates the message only when the check fails, so the first report is not read from
    // an empty list.
    EXPECT_TRUE(test.reports.empty()) << test.reports[0];
}

TEST_F(Pictures, FadeOutFromTheOpacityShown) {
    // Collects the opacity after each update. The picture has to exist throughout, so the runs
    // below stop before an erase is over.
    const auto fade = [this](int frames) {
        std::vector<int> opacities;
        while (frames-- > 0) Update(), opacities.push_back(PlacePicture(*list.Find(1), {}).opacity);
        return opacities;
    };
    list.ShowShapePictures(1, 1, {.source = "box.png", .opacity = 200, .frames = 4}, false);
    EXPECT_EQ(fade(2), (std::vector{50, 100}));
    list.ErasePictures(1, 1, {.frames = 4});
    EXPECT_EQ(fade(2), (std::vector{75, 50}));
    // A move does not call off an erase. One more step takes the opacity from 50 to 25, and this
    // rest then fades over the five frames of the move, 5 in each; the 200 asked for is not
    // reached.
    list.MovePictures(1, 1, {.opacity = 200, .frames = 5});
    EXPECT_EQ(fade(4), (std::vector{20, 15, 10, 5}));

    list.ShowShapePictures(1, 1, {.source = "box.png", .opacity = 200}, false);
    list.MovePictures(1, 1, {.opacity = 0, .frames = 4});
    EXPECT_EQ(fade(2), (std::vector{150, 100}));
    // The fade starts from the 100 on the screen and loses 25 a frame. Starting from the 200 of
    // the show, it would give 150 first.
    list.ErasePictures(1, 1, {.frames = 4});
    EXPECT_EQ(fade(3), (std::vector{75, 50, 25}));
}

TEST_F(Pictures, FreeCornersAreTakenAndLeftWithoutAJump) {
    const auto corners = [this] {
        std::vector<int> places;
        // The kinds 13 to 20 give x and y of the upper left, upper right, lower left and lower
        // right corner. They answer -1 as long as the picture has no free corners.
        for (int kind = 13; kind <= 20; ++kind) places.push_back(list.QueryPicture(1, kind));
        return places;
    };
    list.ShowShapePictures(1, 1, {.source = "box.png", .x = 10, .y = 20}, false);
    EXPECT_EQ(corners(), std::vector<int>(8, -1));
    list.MovePicturesExtended(1, 1,
                              {.corners = {{0, 40, 0, 40}, {0, 0, 20, 20}}, .frames = 10, .relative = true});
    // The move has begun but no frame has passed, so the corners are those of the plain 40 by 20
    // box at (10, 20).
    EXPECT_EQ(corners(), (std::vector{10, 20, 50, 20, 10, 40, 50, 40}));
    Update(5);
    // After five of ten frames half of the offsets is added: 20 to the right side and 10 to the
    // lower one.
    EXPECT_EQ(corners(), (std::vector{10, 20, 70, 20, 10, 50, 70, 50}));

    // The same image keeps its corners, another one begins in their middle.
    list.ShowShapePictures(1, 1, {.source = "box.png", .x = 100, .y = 100}, false);
    // One more step has made the picture 64 by 32, and x and y now place its middle: 100 - 32 = 68
    // and 100 - 16 = 84.
    EXPECT_EQ(corners(), (std::vector{68, 84, 132, 84, 68, 116, 132, 116}));
    list.ShowShapePictures(1, 1, {.source = "ball.png", .frames = 10}, false);
    EXPECT_EQ(corners()[0], -1);
    // The show asks for x 0 over ten frames, so 100 is where it starts.
    EXPECT_EQ(list.QueryPicture(1, 0), 100);
}

TEST_F(Pictures, KnowWhetherTheMouseIsOverThem) {
    struct Case {
        const char* what;
        int dataVersion;
        PictureShow show;
        bool middle, corner; // hit at (60, 60) and at (78, 51)
    };
    // The box covers 40 to 80 across and 50 to 70 down, so both points are inside until it is
    // turned by 45 degrees (450 tenths). The turned box leaves the corner out; shapes and games of
    // data version 229 are tested as if they were not turned.
    const Case cases[] = {
        {"plain", 300, {.source = "box.png", .x = 40, .y = 50}, true, true},
        {"elsewhere", 300, {.source = "box.png", .x = 90, .y = 50}, false, false},
        {"turned", 300, {.source = "box.png", .x = 40, .y = 50, .angle = 450}, true, false},
        {"turned, in an old game", 229, {.source = "box.png", .x = 40, .y = 50, .angle = 450}, true, true},
        {"shape",
         300,
         {.source = "<CIRCLE>", .columns = 40, .rows = 20, .x = 40, .y = 50, .angle = 450},
         true,
         true},
    };
    for (const Case& c : cases) {
        test.game.basicData.settingWords[15] = int16_t(c.dataVersion);
        // The last argument says that the source is a shape and not an image file.
        list.ShowShapePictures(1, 1, c.show, c.show.source.starts_with("<"));
        EXPECT_EQ(IsHit(60, 60), c.middle) << c.what;
        EXPECT_EQ(IsHit(78, 51), c.corner) << c.what;
    }
}

TEST_F(Pictures, WithFreeCornersAreHitInsideOfThem) {
    // The corners form a diamond about (50, 50) that reaches 40 to each side. The point (30, 45)
    // is 20 + 5 away and inside; (15, 15) is 35 + 35 away, outside the diamond but within the box
    // around it.
    list.ShowImagePictures(1, 1, {.source = "box.png", .corners = {{50, 90, 10, 50}, {10, 50, 50, 90}}});
    for (const int dataVersion : {300, 229}) {
        test.game.basicData.settingWords[15] = int16_t(dataVersion);
        EXPECT_TRUE(IsHit(50, 50) && IsHit(30, 45) && IsHit(52, 80));
        EXPECT_EQ(IsHit(15, 15), dataVersion < 230) << "old games must test the box around the picture";
        EXPECT_FALSE(IsHit(95, 50));
    }
}

TEST_F(Pictures, RangesKeepTheOrderOfNumbers) {
    list.ShowShapePictures(11, 11, {.source = "box.png"}, false);
    // 11 is there already, so the range has to put 10 before it and 12 behind it and replace it in
    // between.
    list.ShowShapePictures(10, 12, {.source = "<SQUARE>", .columns = 4, .rows = 4}, true);
    list.ApplyPictureEffects(3, 4, 15, 11, 0, 0, 0);
    std::vector<int> numbers;
    for (const auto& picture : list.pictures) numbers.push_back(picture.number);
    EXPECT_EQ(numbers, (std::vector{3, 4, 10, 11, 12}));

    // The range is refused as a whole: no part of it is added, and the five pictures stay.
    list.ShowShapePictures(1, 200000000, {.source = "box.png"}, false); // refused, with a report
    EXPECT_EQ(test.reports.size(), 1u);
    EXPECT_EQ(list.pictures.size(), 5u);
}

TEST_F(Pictures, DelayedCommandsRunWhenTheirTimeHasCome) {
    // Each update now counts as two frames, so a delay of 3 is used up in the second one and the
    // move runs in the third.
    test.game.values.frameFactor = 2;
    list.ShowShapePictures(1, 1, {.source = "box.png"}, false);
    list.MovePictures(1, 1, {.x = 50, .y = 0, .delay = 3});
    Update(2);
    EXPECT_EQ(list.QueryPicture(1, 0), 0);
    Update();
    EXPECT_EQ(list.QueryPicture(1, 0), 50);
}

TEST_F(Pictures, DrawWithTheirColours) {
    // 100 leaves a channel as it is. The blue of 150 is drawn as ff and then as 7f, the half that
    // goes beyond.
    list.ShowShapePictures(1, 1, {.source = "box.png", .x = 5, .y = 6, .colour = PackColour(0, 100, 150)},
                           false);
    Update();
    const std::string drawn = Draw();
    EXPECT_NE(drawn.find(" 5,6 "), std::string::npos) << drawn;
    EXPECT_NE(drawn.find("bright=01ffff"), std::string::npos) << drawn; // first the dark part of the tone
    EXPECT_NE(drawn.find("bright=00007f"), std::string::npos) << drawn; // then the bright part, added
}

TEST_F(Pictures, RunThroughTheirCells) {
    enum { Once = 8, Loop, ThereAndBack };
    struct Case {
        int kind, first, last;
        std::string cells;
    };
    // Each cell stands for two frames. A range whose end is below its start runs downwards, as 4,
    // 3, 2 and again 4. The image has four cells, so in the range from 3 to 6 the last one stays
    // for 5 and 6 too: 3, then 4 for six frames, then 3.
    const Case cases[] = {{Once, 1, 4, "1122334444"},         {Once, 3, 3, "3333333333"},
                          {Loop, 4, 2, "4433224433"},         {Loop, 2, 2, "2222222222"},
                          {ThereAndBack, 3, 1, "3322112233"}, {Loop, 3, 6, "3344444433"}};
    for (const Case& c : cases) {
        list.ShowShapePictures(1, 1, {.source = "box.png", .columns = 4, .pattern = c.first}, false);
        list.ApplyPictureEffects(1, 1, c.kind, c.first, c.last, 0, 2);
        std::string cells;
        for (size_t i = 0; i < c.cells.size(); ++i) {
            // Drawn before the update, so the first character is the cell as it was shown.
            const std::string drawn = Draw();
            // Four columns make cells of 10 pixels: a left edge of 20 is the third cell and gives
            // '3'.
            cells += char('1' + std::stoi(drawn.substr(drawn.find('[') + 1)) / 10); // by its left edge
            Update();
        }
        EXPECT_EQ(cells, c.cells) << c.kind << " from " << c.first << " to " << c.last;
    }
}

TEST_F(Pictures, SwingGrowTurnAndFadeByEffects) {
    enum { Swing = 3, ZoomAboutPoint, TurnedOffset = 11, Zoom, Angle, Opacity };
    // In most cases the last value comes after the effect's frames are over and shows that the
    // result stays. The swing goes 8 to the left and back, then 8 to the right and back, two
    // frames each way. The zoom about x 60 to 200 percent takes the left edge from 100 to 60 + 40
    // * 2 = 140, by way of 120 at 150 percent.
    const struct {
        int kind, a, b, c, frames;
        int (*value)(const PicturePlace&);
        std::vector<int> values; // frame by frame
    } cases[] = {
        {Swing,
         8,
         0,
         2,
         2,
         [](auto& p) { return p.rectangle.left; },
         {96, 92, 96, 100, 104, 108, 104, 100, 100}},
        {ZoomAboutPoint, 60, 0, 200, 2, [](auto& p) { return p.rectangle.left; }, {120, 140, 140}},
        {TurnedOffset, 10, 0, 0, 2, [](auto& p) { return p.rectangle.left; }, {105, 110, 110}},
        {Zoom, 200, 100, 0, 2, [](auto& p) { return p.rectangle.right; }, {160, 180, 180}},
        {Angle,
         900,
         0,
         0,
         2,
         [](auto& p) { return int(std::lround(p.angle * 180 / std::numbers::pi)); },
         {45, 90, 90}},
        {Opacity, -100, 0, 0, 2, [](auto& p) { return p.opacity; }, {205, 155, 155}},
    };
    for (const auto& c : cases) {
        // Effects stay on a picture, so each case starts from a new one.
        list.RemoveAll(true);
        list.ShowShapePictures(1, 1, {.source = "box.png", .x = 100}, false);
        list.ApplyPictureEffects(1, 1, c.kind, c.a, c.b, c.c, c.frames);
        std::vector<int> values;
        while (values.size() < c.values.size())
            Update(), values.push_back(c.value(PlacePicture(*list.Find(1), {})));
        EXPECT_EQ(values, c.values) << c.kind;
    }
}

TEST_F(Pictures, GetTheirOwnImageBackWhenTheFiltersEnd) {
    enum { Invert = 24, EndFilters = 27 };
    // The second cell is shown, so a return to the first one would be noticed.
    list.ShowShapePictures(1, 1, {.source = "box.png", .columns = 2, .pattern = 2}, false);
    const std::string plain = Draw();
    const int graphs = ReRuv::GetGraphHandleCount();
    list.ApplyPictureEffects(1, 1, Invert, 0, 0, 0, 0);
    // The filtered picture gets graphs of its own. The count at the end has to be the old one
    // again, or they would pile up with each filter.
    EXPECT_GT(ReRuv::GetGraphHandleCount(), graphs);
    list.ApplyPictureEffects(1, 1, EndFilters, 0, 0, 0, 0);
    EXPECT_EQ(Draw(), plain);
    EXPECT_EQ(ReRuv::GetGraphHandleCount(), graphs);
}

TEST_F(Pictures, TellWhenTheirTextIsTyped) {
    test.game.state.pictureTypingSpeed = 30; // a letter a frame
    list.ShowTextPictures(1, 1, {.source = "abcdefgh"});
    // Eight letters need eight updates, so after four the answer is still no.
    Update(4);
    EXPECT_EQ(list.QueryPicture(1, QueryTextShown), 0);
    Update(4);
    EXPECT_EQ(list.QueryPicture(1, QueryTextShown), 1);
}

TEST_F(Pictures, FlashAndSwellInTheirColours) {
    enum { Flash = 0, Colour = 1, Wave = 17 };
    list.ShowShapePictures(1, 1, {.source = "box.png"}, false);
    const auto look = [this](int kind, int red, int frames) {
        list.ApplyPictureEffects(1, 1, 25, 0, 0, 0, 0);
        list.ApplyPictureEffects(1, 1, kind, red, 0, 0, frames);
        std::string brightest;
        for (int i = 0; i < 4; ++i) {
            Update();
            const std::string drawn = Draw();
            // A tone can take several draws, and the last one counts. The first two digits are its
            // red; a draw without any "bright=" gives "--".
            const size_t bright = drawn.rfind("bright=");
            brightest += bright == std::string::npos ? "-- " : drawn.substr(bright + 7, 2) + " ";
        }
        return brightest;
    };
    // The flash starts at half brightness, 80, and gets a quarter of the way back in each frame,
    // until the fourth draws the plain picture.
    EXPECT_EQ(look(Flash, -50, 4), "a0 c0 e0 -- ");
    // The wave is at its darkest half way and back to normal at its end. A wave of a single frame
    // therefore shows nothing.
    EXPECT_EQ(look(Wave, -100, 4), "c0 80 c0 -- ");
    EXPECT_EQ(look(Wave, -100, 1), "-- -- -- -- ");
    // 99 is 60 percent of ff, and it is reached in the fourth frame.
    EXPECT_EQ(look(Colour, 60, 4), "28 4c 75 99 ");
}

TEST_F(Pictures, TakeTheScreensToneBehindTheCharactersOfNewerGames) {
    struct Case {
        int number, dataVersion;
        bool darkened;
    };
    // Taking 100 from the red of ff leaves 9b. The cases stand on both sides of data version 306,
    // from which on pictures with negative numbers take this tone; positive ones do not.
    test.game.state.toneCurrent = {-100, 0, 50};
    for (const Case& c : {Case{-5, 306, true}, {-5, 305, false}, {5, 306, false}}) {
        test.game.basicData.settingWords[15] = int16_t(c.dataVersion);
        list.ShowShapePictures(c.number, c.number, {.source = "box.png"}, false);
        const std::string drawn = Draw(c.number < 0 ? UnderCharacters : UnderWindows);
        EXPECT_EQ(drawn.find("bright=9bffff") != std::string::npos, c.darkened) << c.number << c.dataVersion;
    }
}

TEST_F(Pictures, FaultyShowsAreReportedAndLeaveNothing) {
    struct Case {
        const char* source;
        int columns, rows, pattern;
        size_t reports;
        bool remains;
    };
    // The box has 40 by 20 pixels. 100 rows cannot be cut from it and leave nothing, but 41
    // columns, or a fifth cell of four, are reported and leave the picture in the list. A shape's
    // name without the shape flag leaves nothing and is not reported, and a cut that runs past the
    // image's edge is accepted.
    const Case cases[] = {{"missing.png", 1, 1, 1, 1, false}, {"box.png", 100, 100, 1, 1, false},
                          {"box.png", 41, 1, 1, 1, true},     {"box.png", 2, 2, 5, 1, true},
                          {"<SQUARE>", 1, 1, 1, 0, false},    {"<CUT/X30-90/Y0-9>box.png", 1, 1, 1, 0, true}};
    for (const Case& c : cases) {
        test.reports.clear();
        list.ShowShapePictures(
            1, 1, {.source = c.source, .columns = c.columns, .rows = c.rows, .pattern = c.pattern}, false);
        // Counted before the draw, so the number belongs to the show alone.
        EXPECT_EQ(test.reports.size(), c.reports) << c.source;
        Draw();
        Update();
        // Asked after a draw and an update, which a faulty picture has to survive and which may be
        // what removes it.
        EXPECT_EQ(list.Find(1) != nullptr, c.remains) << c.source;
        list.RemoveAll(true);
    }
}

TEST_F(Pictures, SavesBringThemBack) {
    list.ShowShapePictures(
        1, 1, {.source = "box.png", .columns = 2, .x = 10, .pattern = 2, .colour = PackColour(50, 100, 200)},
        false);
    list.ShowShapePictures(2, 2, {.source = "<TRI-UP>FRAME", .columns = 30, .rows = 20, .x = 7}, true);
    list.ApplyPictureEffects(1, 1, 1, 100, 0, -100, 60);
    list.ApplyPictureEffects(1, 1, 24, 0, 0, 0, 0);
    // One of the colour effect's 60 frames has passed, so the save has to carry an effect that is
    // under way.
    Update();
    const std::string before = Draw();

    SaveWriter writer;
    list.Save(writer);
    const std::vector<uint8_t> bytes = writer.Data();
    list.RemoveAll(true);
    SaveReader reader(bytes);
    list.Load(reader);
    EXPECT_TRUE(reader.ok());
    // Load brings back the values; the images are fetched in this second step, which has to come
    // before the draw.
    list.RestoreImages();
    EXPECT_EQ(Draw(), before);

    SaveWriter again;
    list.Save(again);
    // Saving what was loaded gives the same bytes, so a field that is written but not read back
    // would show even if it changes nothing on the screen.
    EXPECT_EQ(bytes, again.Data());

    for (size_t size = 0; size < bytes.size(); size += 7) { // cut anywhere: harmless, and seen
        SaveReader cut(std::span<const uint8_t>(bytes).first(size));
        PictureList damaged;
        damaged.Load(cut);
        EXPECT_FALSE(cut.ok());
    }
}

} // namespace
