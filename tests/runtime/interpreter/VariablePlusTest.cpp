// What scripts can ask about characters, places, the system and pictures.
#include "runtime/data/TileSets.h"
#include "runtime/input/InputState.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapDefinitions.h"
#include "tests/runtime/interpreter/WholeGame.h"
#include "tests/support/RecordingBackend.h"

#include "authoring/PictureFiles.h"

namespace Tarnel {
namespace {

using namespace TestSupport;

// A floor of base tile 10, whose tile index is 42, with a guard on it.
struct VariablePlus : WholeGame {
    // It is built after the WholeGame base but before the constructor body below, so it is already
    // in place when Enter starts the second game.
    RecordedGraphics graphics;

    // WholeGame has already started a game of its own. Enter replaces it, so the picture, tile
    // tag, sizes and version must be set after that call.
    VariablePlus() {
        EventPage guard{.graphicFile = "Guard.png", .direction = 6, .extraBytes = {1, 7, 8}};
        guard.conditions.triggerKind = TriggerTouch;
        // The guard is on the second of two pages with no other condition, so that page is the
        // active one and kind 12 answers 2.
        Enter({.header = {.width = 6, .height = 5},
               .layers = FilledLayers(6, 5, 10),
               .events = {{.id = 2, .x = 4, .y = 3, .pages = {{}, guard}}}});
        // A picture of 90 by 160 pixels holds 3 patterns across and 4 down, so one pattern is 30
        // by 40, as kinds 21 and 22 answer.
        WritePicture(game.values.dataFolderPath + "Guard.png", {90, 160, std::vector<uint32_t>(90 * 160)});
        game.map.tileTags[42] = 9;
        game.values.chipSize = 32, game.values.screenWidth = 320, game.values.screenHeight = 240;
        // With this version 32 auto-tiles come before the base tiles, which turns base tile 10
        // into index 10 + 32 = 42.
        game.basicData.settingWords[15] = 312; // data version
    }
};

// The third word chooses the subject in the bits from 12 up: 1 for characters, 2 for places, 3 for
// the system, 4 for pictures. Here the kind is an operand of its own.
std::vector<int32_t> OfEvent(int32_t kind, int32_t id = 2) { return {124, V(1), 1 << 12, id, kind}; }
// For places the kind shares the third word, in the bits from 16 up, since both operands after it
// are taken by the coordinates.
std::vector<int32_t> OfTile(int32_t kind, int32_t x, int32_t y) {
    return {124, V(1), 2 << 12 | kind << 16, x, y};
}
// Bit 5 makes the coordinates count half tiles: the guard on tile (4, 3) is found at (8, 6), and
// (4, 3) finds nobody.
std::vector<int32_t> OfCell(int32_t kind, int32_t x, int32_t y) {
    return {124, V(1), 2 << 12 | kind << 16 | 1 << 5, x, y};
}
std::vector<int32_t> OfSystem(int32_t kind) { return {124, V(1), 3 << 12, kind}; }
std::vector<int32_t> OfPicture(int32_t kind, int32_t number) { return {124, V(1), 4 << 12, number, kind}; }

TEST_F(VariablePlus, TellsOfCharacters) {
    game.map.FindEvent(2)->height = 5;
    // The view counts quarter pixels, so this scrolls by 20. The guard's middle, 4 * 32 + 16 =
    // 144, then shows at 124, and its feet, 4 * 32 = 128 less the height of 5, at 123.
    game.map.viewX = 4 * 20;
    // Kinds 0 and 1 give the position in tiles, 2 and 3 in half tiles: (4, 3) and (8, 6). An event
    // that does not exist answers -1.
    ExpectAnswers({{OfEvent(0), 4},      {OfEvent(1), 3},
                   {OfEvent(2), 8},      {OfEvent(3), 6},
                   {OfEvent(4), 5},      {OfEvent(5), 6},
                   {OfEvent(6), 124},    {OfEvent(7), 123},
                   {OfEvent(8), 1},      {OfEvent(9), 9},
                   {OfEvent(10), 2},     {OfEvent(11), 1},
                   {OfEvent(12), 2},     {OfEvent(13), TriggerTouch},
                   {OfEvent(14), 7},     {OfEvent(15), 8},
                   {OfEvent(16), 1},     {OfEvent(17), 0},
                   {OfEvent(18), 3},     {OfEvent(19), 4},
                   {OfEvent(20), 12},    {OfEvent(21), 30},
                   {OfEvent(22), 40},    {OfEvent(0, 5), -1},
                   {OfEvent(13, -2), 0}, {OfEvent(21, -2), 0}});
    // The guard at 124 now lies beyond the right edge of the screen, so kind 11 turns from 1 to 0.
    game.values.screenWidth = 64;
    ExpectAnswers({{OfEvent(11), 0}});
}

TEST_F(VariablePlus, TellsOfPlaces) {
    // An auto-tile is stored as its index plus one, times the unit, plus its shape. Kind 16 gets
    // the 5 back and kind 15 the 1234.
    game.map.Cell(1, 2, 1) = (5 + 1) * AutoTileUnit + 1234;
    game.map.tileTags[5] = 3;
    game.map.tileFlags[5] = TileClosed | TileAboveBit | TileSeeBelowBit;
    // Base tile 11 becomes index 11 + 32 = 43, so the flag for it must be set at 43.
    game.map.Cell(2, 3, 1) = 11;
    game.map.tileFlags[43] = TileClosed;
    // Kind 2 looks at the tiles alone and answers 0 under the guard, where kind 3 answers 1. A
    // base tile has no auto-tile index, so kind 16 answers -1 for it.
    ExpectAnswers(
        {{OfTile(0, 1, 1), 9},     {OfTile(0, 2, 1), 3},  {OfTile(1, 4, 3), 2},   {OfCell(1, 4, 3), -1},
         {OfCell(1, 8, 6), 2},     {OfTile(2, 4, 3), 0},  {OfTile(2, 3, 1), 1},   {OfTile(3, 4, 3), 1},
         {OfTile(4, 1, 1), 42},    {OfTile(4, 2, 1), 5},  {OfTile(5, 2, 1), 42},  {OfTile(7, 3, 1), 43},
         {OfTile(8, 2, 1), 9},     {OfTile(9, 2, 1), 3},  {OfTile(11, 2, 1), 1},  {OfCell(14, 5, 3), 4},
         {OfTile(15, 2, 1), 1234}, {OfTile(16, 2, 1), 5}, {OfTile(16, 1, 1), -1}, {OfTile(17, 1, 1), 0},
         {OfTile(18, 2, 1), 5},    {OfTile(17, 9, 9), -1}});

    game.basicData.settingWords[15] = 202; // this version has 16 auto-tiles
    // Base tile 10 moves to 10 + 16 = 26, while the auto-tile keeps index 5 and so its tag 3.
    // Half-tile cell (4, 2) is tile (2, 1).
    ExpectAnswers({{OfTile(4, 1, 1), 26}, {OfCell(0, 4, 2), 3}});
    // Tile (9, 9) was outside the map of 6 by 5 and answered -1 without a report.
    EXPECT_TRUE(reports.empty());

    game.basicData.settingWords[15] = 312;
    game.values.testPlayFlag = true;
    ExpectAnswers({{OfTile(5, 6, 0), -1}, {OfTile(5, 0, -1), -1}});
    EXPECT_EQ(reports.size(), 1u) << "the author must be warned only once of a place outside the map";
}

TEST_F(VariablePlus, TellsOfTheSystem) {
    InputState& input = game.input;
    input.mouseHeld = {true, true, false}, input.mousePressed = {true, false, false};
    input.mouseX = 130, input.mouseY = 120, input.mouseDX = -3;
    // Kinds 7 to 9 are the three mouse buttons: 2 when just pressed, 1 while held, 0 when up. For
    // kind 13 the guard covers 129 to 159 across and 88 to 128 down, so the mouse at (130, 120) is
    // on it.
    ExpectAnswers({{OfSystem(0), 0},
                   {OfSystem(1), -1},
                   {OfSystem(3), 0},
                   {OfSystem(7), 2},
                   {OfSystem(8), 1},
                   {OfSystem(9), 0},
                   {OfSystem(11), -3},
                   {OfSystem(13), 2},
                   {OfSystem(14), -1},
                   {OfSystem(15), 6},
                   {OfSystem(16), 5},
                   {OfSystem(17), 0},
                   {OfSystem(18), 500'000},
                   {OfSystem(19), 1},
                   {OfSystem(20), 130},
                   {OfSystem(21), 120},
                   {OfSystem(24), 1},
                   {OfSystem(26), 1}});
    input.mouseY = 100;
    ExpectAnswers({{OfSystem(13), -1}}); // only the lower half of the guard counts
    // The amount differs between machines, so only its range can be checked. The upper bound is
    // there to catch an answer in bytes.
    for (const int32_t memory : {22, 23}) {
        Run({Command(0, OfSystem(memory))});
        EXPECT_TRUE((*this)[V(1)] > 0 && (*this)[V(1)] < 10'000'000) << "memory must be given in MiB";
    }
}

TEST_F(VariablePlus, TellsOfPictures) {
    // Picture 1 is split 3 by 4, and its size stays that of one pattern, 30 by 40, in spite of its
    // zoom of 150. Picture 2 is a drawn square of 30 by 20 at zoom 50, which answers 15 by 10.
    // Picture 3 is never shown, so its position is -1 and kind 9 gives 0.
    Run({Command(0, {150, 1 << 20, 1, 0, 3, 4, 2, 200, 10, 20, 150, 450}, {"Guard.png"}),
         Command(0, {150, 3 << 4, 2, 0, 30, 20, 1, 255, 0, 0, 50, 0}, {"<SQUARE>"})});
    ExpectAnswers({{OfPicture(0, 1), 10},
                   {OfPicture(1, 1), 20},
                   {OfPicture(2, 1), 30},
                   {OfPicture(3, 1), 40},
                   {OfPicture(4, 1), 2},
                   {OfPicture(5, 1), 200},
                   {OfPicture(6, 1), 450},
                   {OfPicture(7, 1), 150},
                   {OfPicture(9, 1), 1},
                   {OfPicture(10, 1), -1},
                   {OfPicture(11, 1), 100},
                   {OfPicture(12, 1), 150},
                   {OfPicture(2, 2), 15},
                   {OfPicture(3, 2), 10},
                   {OfPicture(0, 3), -1},
                   {OfPicture(9, 3), 0}});
}

} // namespace
} // namespace Tarnel
