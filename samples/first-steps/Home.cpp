/*
 * Builds the hero's home, a single room, from a drawing in letters and a list of events. DrawMap
 * makes the map from the drawing, and Home then adds the events that react to the player or start
 * by themselves. Events have coordinates of their own, so moving a thing in the drawing means
 * moving its event as well.
 */
#include "runtime/map/MapDefinitions.h"
#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

// Both layers use the same grid, counted from 0: the d in row 5, column 2, is the bed of the event
// at 2, 5, and the m lies at 9, 12, where the ground has a gap in the wall for the door.
const MapDrawing Drawing = {
    .ground = R"(
####################
####################
##AAAAAAAAAAAAAAAA##
##BBBBBBBBBBBBBBBB##
##FFFFFFFFFFFFFFFF##
##FFFFFFFFFFFFFFFF##
##FFFFFFFFFFFFFFFF##
##FFFFRRRRRRRRFFFF##
##FFFFRRRRRRRRFFFF##
##FFFFRRRRRRRRFFFF##
##FFFFRRRRRRRRFFFF##
##FFFFFFFFFFFFFFFF##
#########F##########
####################
####################
)",
    .things = R"(



    w    p w
       h       s ob
  d              c


        t
        q q
  P              P

         m
)",
    .names = {{'w', "window"},
              {'p', "painting"},
              {'d', "bed"},
              {'h', "shelf"},
              {'s', "stove"},
              {'P', "plant"},
              {'t', "table"},
              {'q', "stool"},
              {'m', "mat"},
              {'o', "barrel"},
              {'c', "crate"}},
};

// These are also positions in map.events, which Home uses as indices, so the list and the
// additions after it must keep this order.
enum EventId { GrandmaId, DoorId, BedId, ShelfId, WakeUpId, BedRightId, ShelfRightId, BedUpperRightId };

// The hour changes while the screen is dark. The tone then returns to 100, which ColourTheScreen
// uses indoors at every hour; the new light is seen in the village.
Script Sleep(HourName hour) {
    return {Tone(0, 0, 0, 40),       Wait(60), Set(Hour, hour),
            Tone(100, 100, 100, 40), Wait(40), Say(Nobody, "よく眠った。", "You slept well.")};
}

} // namespace

MapData Home(const TileArt& art) {
    MapData map = DrawMap(art, Drawing);
    const std::string grandma = "People/Grandma.png";
    // The wake-up event sets its own variable before anything else, so that its second page, which
    // has no commands, takes over and the scene plays once. The condition on Playing holds it back
    // during the title. A honey cake costs 8 in the shop and brings 15 here, so sharing one earns
    // 7.
    map.events = {
        Event(GrandmaId, "Grandma", 13, 9,
              {Page({.graphic = grandma, .wanders = true, .frequency = 2},
                    {Say(Grandma, "おなかがすいたら、\nいつでも帰っておいで。",
                         "Come home whenever\nyou are hungry."),
                     If(Owned(HoneyCake) > 0,
                        {Say(Grandma, "おや、はちみつケーキ？\nいっしょに食べよう！",
                             "Oh, is that honey cake?\nLet us share it!"),
                         Add(Owned(HoneyCake), -1), Sound(TreasureEffect), Add(Coins, 15),
                         Say(Nobody, "おこづかいに\\c[2]１５コイン\\c[0]もらった。",
                             "She gives you \\c[2]15 coins\\c[0]\nof pocket money.")})})}),
        Event(DoorId, "Door", 9, 12,
              {Page({.trigger = TriggerPlayerTouch, .passable = true},
                    {Sound(DoorEffect), Go(VillageMap, 9, 10, Iris)})}),
        Event(BedId, "Bed", 2, 5,
              {Page({}, {Ask(Nobody, "ひと眠りする？", "Take a nap?",
                             {{"朝まで", "Until morning", {Sleep(Morning)}},
                              {"夕方まで", "Until evening", {Sleep(Sunset)}},
                              {"やめる", "No", {}}},
                             2)})}),
        Event(ShelfId, "Shelf", 7, 4,
              {Page({}, {Say(Nobody,
                             "「\\c[4]はじめての冒険\\c[0]"
                             "」という本だ。\n『キャンセルキーでメニュー。\nセーブはこまめに！』",
                             "A book called \\c[4]Your first adventure\\c[0]:\n“The cancel key opens the "
                             "menu.\nSave often!”")})}),
        Event(WakeUpId, "Wake up", 0, 0,
              {Page({.trigger = TriggerAutoRun, .when = {Playing == 1}, .passable = true},
                    {Set(Own(0), 1), Call(Arrive, {HomeMap}), Wait(20),
                     Say(Grandma, "おはよう、\\s[0]！\n朝ごはんができてるよ。",
                         "Good morning, \\s[0]!\nBreakfast is ready."),
                     Say(Grandma,
                         "そうそう、灯台守のおじいさんが\nおまえをさがしていたよ。\n村の東の、海のそばだよ。",
                         "Oh, the lighthouse keeper asked for you.\nHe lives by the sea, to the east.")}),
               Page({.when = {Own(0) == 1}, .passable = true})}),
    };
    map.events.push_back(RightHalf(BedRightId, map.events[BedId]));
    map.events.push_back(RightHalf(ShelfRightId, map.events[ShelfId]));
    // Needs the bed's right half in the list already, at index 5.
    map.events.push_back(UpperHalf(BedUpperRightId, map.events[BedRightId])); // the left one is at the wall
    return map;
}

} // namespace FirstSteps
