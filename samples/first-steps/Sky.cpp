/*
 * Builds a map from a drawn plan and puts one event on it, a star that flees twice and then comes
 * along. The star's self variable 0 counts its hops and picks the page that runs. Two hops raise
 * it from 0 to 2, and the third talk sets it to 3, moves the story on and sends the player to the
 * village.
 */
#include "runtime/map/MapDefinitions.h"
#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

// Walk on in any direction, and you come back from the other side.
const MapDrawing Drawing = {
    .ground = R"(
#############CCC##############
#############CCC##############
####CCCC#####CCC#####CCCCC####
###CCCCCC####CCC####CCCCCCC###
###CCCCCCCCCCCCCCCCCCCCCCCC###
###CCCCCC####CCC####CCCCCCC###
####CCCC#####CCC#####CCCCC####
#####CC######CCC#######CC#####
#####CC######CCC#######CC#####
#####CC####CCCCCCC#####CC#####
#####CC###CCCCCCCCC####CC#####
CCCCCCCC##CCCCCCCCC##CCCCCCCCC
CCCCCCCCCCCCCCCCCCCCCCCCCCCCCC
CCCCCCCC##CCCCCCCCC##CCCCCCCCC
#####CC###CCCCCCCCC####CC#####
#####CC####CCCCCCC#####CC#####
#####CC######CCC#######CC#####
####CCCC#####CCC#####CCCCC####
###CCCCCC####CCC####CCCCCCC###
###CCCCCCCCCCCCCCCCCCCCCCCC###
###CCCCCC####CCC####CCCCCCC###
####CCCC#####CCC#####CCCCC####
#############CCC##############
#############CCC##############
)",
};

enum EventId { StarId, WayBackId };

const PageSettings Shining = {.graphic = "Sprites/StarTX.png", .trigger = TriggerTouch, .shadow = false};

// Hop 0 gets no condition, so its page can run from the start; hop 1 asks for Own(0) == 1 and hop
// 2 for 2.
EventPage ShyStar(int hop, const Script& script) {
    PageSettings settings = Shining;
    if (hop > 0) settings.when = {Own(0) == hop};
    return Page(settings, script);
}
// `Walk` waits for the jump to end before the event changes its place. The count goes up last,
// since it turns on the next page.
Script HopTo(int x, int y, const char* japanese, const char* english) {
    return {Say(Nobody, japanese, english), Sound(MagicEffect), Walk(ThisOne, {Jump()}), Appear(x, y),
            Add(Own(0), 1)};
}

} // namespace

MapData Sky(const TileArt& art) {
    MapData map = DrawMap(art, Drawing);
    // With Own(0) at 3 the last page applies: it has no graphic and is passable.
    map.events = {
        Event(StarId, "Star", 24, 12,
              {ShyStar(0, HopTo(6, 4, "「きゃっ！　つかまらないよ！」", "“Eek! You won't catch me!”")),
               ShyStar(1, HopTo(14, 20, "「えへへ、こっちこっち！」", "“Hee hee, over here!”")),
               ShyStar(2, {Say(Nobody, "「……ひとりで光るの、さびしかったの。\nいっしょに帰ってもいい？」",
                               "“... It was lonely, shining alone.\nMay I come home with you?”"),
                           Sound(TreasureEffect), Flash(200, 195, 150, 40), Set(Own(0), 3), Wait(40),
                           Say(Hero, "もちろん！", "Of course!"), Set(Story, StarIsFound),
                           Go(VillageMap, 36, 27)}),
               Page({.when = {Own(0) == 3}, .passable = true})}),
    };
    return map;
}

} // namespace FirstSteps
