#include "runtime/map/MapDefinitions.h"
#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

const MapDrawing Drawing = {
    .ground = {
        "........................................",
        "........................................",
        "........................................",
        "........................................",
        "........................................",
        "...,............................,.......",
        "................................,.......",
        "..........-.............................",
        "....,.....-.......................,.....",
        "..........----------------.........,....",
        "...................-.....-..............",
        ".......,...........-.....-.....,........",
        "...................-.....-..............",
        "...................-.....-------........",
        ".....,.............-...........-........",
        "...................-...........-......ss",
        ".......,...........-..........ss-...ssss",
        "ssss...........ssss-ssss....sssssssssss~",
        "ssssssss...sssssssssssssssssssssssssss~~",
        "ssssssssssssssssssssssssssssss~~~~~ss~~~",
        "~~~sssssssssssssssssssssss~~~~~~~~~~~~~~",
        "~~~~~~~~ssssss~~~~=~~~~~~~~~~wwwwwwwwww~",
        "~~wwww~~~~~~~~~~~~=~~~~~~~wwwwwwwwwwwwww",
        "wwwwwwww~~~~~~~~~~=~~~wwwwwwwwwwwwwwwwww",
        "wwwwwwwwwwwww~~~~~=~~~wwwwwwwwwwwwwwwwww",
        "wwwwwwwwwwwww~~~====~~~wwwwwwwwwwwwwwwww",
        "wwwwwwwwwwwwww~~~~~~~~wwwwwwwwwwwwwwwwww",
        "wwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwwww",
    },
    .things = {
        "                                        ",
        "                                        ",
        "P T P T                 T P T   P T P T ",
        " T P                        P P  T T P  ",
        "P T                             P     T ",
        "                                        ",
        "T       H                                ",
        "                                        ",
        "P T    l   b         S             P  T ",
        "                                      P ",
        "T                                       ",
        "             W                       T  ",
        "  f f f f                                ",
        "P                                       ",
        "     T             l          L         ",
        "   T                                    ",
        "           r                            ",
        "                                        ",
        "   b                c                   ",
        "                                        ",
        "                                        ",
        "                                        ",
        "                                        ",
        "                    B                   ",
        "                                        ",
        "                                        ",
    },
    .names = {{'T', "tree"}, {'P', "pine"}, {'A', "autumn tree"}, {'b', "bush"}, {'r', "rock"}, {'H', "house"}, {'S', "shop"},
              {'L', "lighthouse"}, {'W', "well"}, {'l', "lamp"}, {'f', "fence"}, {'c', "crate"}, {'B', "boat"}},
};

} // namespace

MapData Village(const TileArt& art) {
    MapData map = DrawMap(art, Drawing);
    map.events = {
        Event(0, "Mina", 14, 10,
              {Page({.graphic = "People/Mina.png", .wanders = true}, {
                   Say(Mina, "おはよう！\n海からいい風がふいてるよ。", "Good morning!\nThere is a lovely wind from the sea."),
                   Say(Hero, "散歩にはぴったりの日だね。", "Just the day for a walk."),
               })}),
        Event(1, "Keeper", 31, 15,
              {Page({.graphic = "People/Keeper.png"}, {
                   Ask(Keeper, "灯台の\\c[2]星\\c[0]が消えてしまった……。\nさがしてきてくれんか？",
                       "The \\c[2]star\\c[0] of my lighthouse has gone out...\nWill you look for it?",
                       {{"いいよ", "I will", {Say(Keeper, "たのもしいのう！", "Good to hear!")}},
                           {"あとで", "Later", {Say(Keeper, "夜までにはたのむぞ。", "Before night falls, please.")}}}, 1),
               })}),
    };
    return map;
}

} // namespace FirstSteps
