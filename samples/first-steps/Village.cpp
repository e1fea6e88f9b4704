// The village: its drawing, its people, and the stones that want to hear a song.
#include "runtime/map/MapDefinitions.h"
#include "samples/first-steps/Game.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

// Columns and rows count from 0, and the events below use the same places. The 'i' at column 10 of
// row 10 is the sign, whose event stands at (10, 10); the 'W' at (12, 16) is the well, and each
// 'l' has a Lamp. The house starts at (7, 9), with its door two tiles further right. Whoever moves
// one of these letters must move its event too.
const MapDrawing Drawing = {
    .ground = R"(
.........................................ss~
.........................................ss~
..........................................s~
............................,...,.........ss
.............................,............ss
...............................,..........ss
...........................,.....,.......ss~
..............................-..........ss~
..............................-.........ss~~
..............................-.........ss~~
.........-....................-.........ss~~
.........-.............-......-.........ss~~
.........-----------------------........ss~~
.................-.............-........ss~~
.................-.............-.........ss~
.................-.............-.........ss~
.....,,,,,.......-.............-.........ss~
.....,,,,,.......-.............-..........ss
.....,,,,,.......-.............-..........ss
.................-.............-..........ss
............sssssssss..ssssss..-.........ss~
..........ssssssssssssssssssss.-.........ss~
s.......sssssssssssssssssssssss-.........ss~
ssss..ssssss~~~~~==~~ss~~~~~~sss........ss~~
ssssssssss~~~~~~~==~~~~~~~~~~~sss.......ss~~
~sssssss~~~~~~~~~==~~~~~~~~~~~~ss......ss~~~
~~~~ss~~~~~~~~~~~==~~~~~~~~~~~~~ss....sss~~~
~~~~~~~~~~~~~~========~~~~~~~~~~~ss.ssss~~~~
~~~~~~~~~~~~ww========~wwwwww~~~~ssssss~~~~~
~~~~~~~~~~wwwwwwwwwwwwwwwwwwww~~~~ssss~~~~~w
w~~~~~~~wwwwwwwwwwwwwwwwwwwwwww~~~~s~~~~~www
wwww~~wwwwwwwwwwwwwwwwwwwwwwwwww~~~~~~~~~www
)",
    .things = R"(


P T T P T T P T T P T T P         T P T

 T T T       T   T T               T T T
                          r       r

 T
              A
P      H            o     A         T
      b   i bb      oS    cc
 T             l            l   l
   A                                  P
T                   b

 P   fffff                          T
            W               T
T                   T
                l         T   l
 T   fffff             A

   P
                                     r
                     r
                                 L
                     B

         B

              pppppppp


)",
    .names = {{'T', "tree"},
              {'A', "autumn tree"},
              {'P', "pine"},
              {'b', "bush"},
              {'r', "rock"},
              {'H', "house"},
              {'S', "shop"},
              {'L', "lighthouse"},
              {'W', "well"},
              {'l', "lamp"},
              {'f', "fence"},
              {'c', "crate"},
              {'o', "barrel"},
              {'i', "sign"},
              {'B', "boat"},
              {'p', "pier foot"}},
};

// These numbers are also places in the list of events: Village reads map.events[WellId], so the
// list must keep this order without gaps. GullId leaves room for five lamps, and a sixth would
// need this offset raised.
enum EventId {
    MinaId,
    KeeperId,
    BoyId,
    MerchantId,
    FisherId,
    CatId,
    ChestId,
    HomeDoorId,
    LighthouseDoorId,
    MoonId,
    WaveId,
    SunId,
    SongId,
    StairId,
    SignId,
    WellId,
    FirstLampId,
    GullId = FirstLampId + 5,
    WellRightId,
    WellUpperId,
    WellUpperRightId,
    LighthouseDoorRightId
};

std::string Sprite(const std::string& name) { return "Sprites/" + name + ".png"; }

// People.

MapEvent MinaInTheVillage() {
    const std::string file = "People/Mina.png";
    // Own(0) counts the talks, and is raised after the check so that the first talk still sees 0
    // and adds the hint about the keeper. Once the star is lost, the second page offers her
    // company. Saying yes sets Own(1), which brings up the last page: it has no picture and can be
    // walked through, so she is gone from her place while she follows the player. Saying no
    // changes nothing, and she asks again next time.
    return Event(
        MinaId, "Mina", 15, 14,
        {Page({.graphic = file, .wanders = true},
              {Say(Mina, "おはよう、\\s[0]！\n海からいい風がふいてるよ。",
                   "Hello, \\s[0]!\nThere is a lovely wind from the sea."),
               If(Own(0) == 0, {Say(Mina, "灯台守のおじいさんが\nさがしていたみたい。",
                                    "The lighthouse keeper was\nlooking for you, I think.")}),
               Add(Own(0), 1)}),
         Page({.graphic = file, .when = {Story >= StarIsLost}},
              {Ask(Mina, "星をさがしに行くの？\nわたしもつれていって！",
                   "You are off to find the star?\nTake me with you!",
                   {{"いっしょに行こう",
                     "Come along",
                     {Sound(FriendEffect), Say(Mina, "やったあ！", "Hurray!"), Join(file), Set(Own(1), 1)}},
                    {"ひとりで行く",
                     "I'll go alone",
                     {Say(Mina, "そっか……。\n気が変わったら呼んでね。",
                          "Oh...\nCall me if you change your mind.")}}},
                   1)}),
         Page({.when = {Own(1) == 1}, .passable = true})});
}

MapEvent KeeperAtTheLighthouse() {
    // The first talk ends by setting Story to StarIsLost, which moves him to his second page and
    // makes Mina offer to come along. The stones don't open the stair before this either. The
    // conditions use >=, so at StarIsFound both later pages fit, and the stricter one has to stay
    // last to win. It hands over to Ending.
    return Event(
        KeeperId, "Keeper", 36, 25,
        {Page({.graphic = "People/Keeper.png"},
              {Say(Keeper,
                   "おお、\\s[0]。こまったことになった。\n\\r[灯台,とうだい]の\\c[2]星\\c[0]"
                   "が、空へ帰ってしまったんじゃ。",
                   "Ah, \\s[0]. We are in trouble.\nThe \\c[2]star\\c[0] of my lamp has gone home."),
               Say(Keeper, "\\r[丘,おか]の上に、三つの石があるじゃろう。\nあの石が歌えば、空への道がひらく。",
                   "You know the three stones on the hill?\nWhen they sing, a way opens, they say."),
               Say(Keeper,
                   "歌は\\c[3]ルカ\\c[0]が知っておる。\nそれと、空は暗い。\\c[2]ランタン\\c[0]を持っていけ。",
                   "\\c[3]Luka\\c[0] knows the song.\nAnd take a \\c[2]lantern\\c[0]: the sky is dark."),
               Set(Story, StarIsLost)}),
         Page({.graphic = "People/Keeper.png", .when = {Story >= StarIsLost}},
              {Say(Keeper, "丘の石に歌わせて、\nランタンを持って空へ行くんじゃ。",
                   "Let the stones on the hill sing,\nand take a lantern up to the sky.")}),
         Page({.graphic = "People/Keeper.png", .when = {Story >= StarIsFound}},
              {Say(Keeper, "見つけたか！　さあ、\nいっしょに灯をともそう。",
                   "You found it! Come,\nlet us light the lamp together."),
               Call(Ending)})});
}

MapEvent LukaAtTheStones() {
    // His song is the solution to the stones: moon, waves, sun are the digits 1, 2, 3 that
    // SongListener compares with 123. If the order changes in one place, it must change in the
    // other, and in both languages. The remark about his grandmother is heard only until the
    // keeper has told his story.
    return Event(BoyId, "Luka", 28, 8,
                 {Page({.graphic = "People/Boy.png", .wanders = true, .frequency = 2},
                       {Say(Boy,
                            "ふんふんふーん♪\n\\c[4]月\\c[0]がのぼって、\\c[4]波\\c[0]がよせて、\n\\c[4]"
                            "太陽\\c[0]がわらうよ♪",
                            "Hum hum hum...\nThe \\c[4]moon\\c[0] goes up, the \\c[4]waves\\c[0] roll "
                            "in,\nand then the \\c[4]sun\\c[0] is laughing!"),
                        If(Story == Beginning, {Say(Boy, "おばあちゃんに教わった歌なんだ。",
                                                    "My grandmother taught me that song.")})})});
}

MapEvent MerchantAtHerShop() {
    return Event(MerchantId, "Merchant", 24, 11, {Page({.graphic = "People/Merchant.png"}, {Call(Shop)})});
}

MapEvent FisherOnThePier() {
    // The count is raised before it is checked, so the first talk sees 1. Talks two and three name
    // the number, and the fourth gives a sardine and puts the count back to 1. The next talk
    // therefore makes it 2: "Shh" is never heard again, and each further sardine takes three more
    // talks.
    return Event(FisherId, "Fisher", 20, 28,
                 {Page({.graphic = "People/Fisher.png"},
                       {Add(Own(0), 1),
                        If(Own(0) == 1, {Say(Fisher, "しーっ。魚がにげる。", "Shh. You'll scare the fish.")},
                           {If(Own(0) < 4,
                               {Say(Fisher, "今日はもう\\self[0]回も話しかけられたぞ……。",
                                    "That makes \\self[0] times today that\nyou've talked to me...")},
                               {Say(Fisher, "よし、おまえには負けた。\nこれでも食え！",
                                    "All right, you win.\nHave one of these!"),
                                Sound(CoinEffect), Add(Owned(Sardine), 1), Set(Own(0), 1)})})})});
}

MapEvent Whiskers() {
    // The fisher's sardine is what wins the cat over. Giving it takes one away and sets Own(1),
    // and the empty second page then clears the cat from the map, just as with Mina. Without a
    // sardine there is no question, only the hint that it is hungry.
    return Event(CatId, "Cat", 11, 19,
                 {Page({.graphic = "People/Cat.png", .wanders = true, .frequency = 4, .speed = 3},
                       {Sound(MeowEffect),
                        If(Owned(Sardine) > 0,
                           {Ask(Nobody, "ネコがイワシを見ている。", "The cat looks at your sardine.",
                                {{"あげる",
                                  "Give it",
                                  {Add(Owned(Sardine), -1),
                                   Say(Nobody, "ネコはのどを鳴らした。\nついてくるみたいだ。",
                                       "The cat purrs.\nIt seems to like your company."),
                                   Sound(FriendEffect), Join("People/Cat.png", 3), Set(Own(1), 1)}},
                                 {"あげない", "Keep it", {}}},
                                1)},
                           {Say(Nobody, "ニャー。\n（おなかがすいているみたいだ）",
                                "Meow.\n(It seems to be hungry.)")})}),
                  Page({.when = {Own(1) == 1}, .passable = true})});
}

// Things.

// A player who has spent every coin finds the price of a lantern here.
MapEvent ChestOnTheBeach() {
    // A cell of the goods table rather than a fixed number, so the help below follows the price
    // that is set there.
    constexpr Value LanternPrice = Cell(GoodsTable, Lantern, GoodsPrice);
    // Own(0) makes the 60 coins a single find. After that the chest only helps a player who has no
    // lantern and too few coins for one, since the stair of light can't be climbed without it. The
    // coins are set to the price, not added to: someone with 5 ends up with exactly the price, and
    // opening the chest again gives nothing until some are spent.
    return Event(
        ChestId, "Chest", 2, 24,
        {Page({.graphic = Sprite("Chest$")},
              {Set(Own(0), 1), Sound(TreasureEffect), Add(Coins, 60),
               Say(Nobody, "\\c[2]６０コイン\\c[0]を見つけた！", "You found \\c[2]60 coins\\c[0]!")}),
         Page({.graphic = Sprite("ChestOpen$"), .when = {Own(0) == 1}},
              {Say(Nobody, "からっぽだ。", "It is empty."),
               If(Owned(Lantern) == 0,
                  {If(Coins < LanternPrice,
                      {Set(Coins, LanternPrice), Sound(TreasureEffect),
                       Say(Nobody, "でも、波が\\c[2]コイン\\c[0]をはこんできた！",
                           "But the waves have washed up\nsome \\c[2]coins\\c[0] beside it!")})})})});
}

// A stone sings when it is touched. What was sung so far is kept as a number: moon 1, wave 2, sun 3.
MapEvent Stone(int id, const std::string& name, int x, int y, int digit, int chime) {
    // Each touch moves the earlier digits one place to the left: moon, wave, sun make 1, then 12,
    // then 123, while starting with the sun gives 3, 31, 312. Own(0) then shows the lit page,
    // which has no script, so a stone can't be sung twice in one try. Three lit stones therefore
    // always make a number of three digits.
    return Event(id, name, x, y,
                 {Page({.graphic = Sprite(name + "$"), .shadow = false},
                       {Sound(chime), Multiply(Melody, 10), Add(Melody, digit), Set(Own(0), 1)}),
                  Page({.graphic = Sprite(name + "Lit$"), .when = {Own(0) == 1}, .shadow = false})});
}

// Nobody sees this event: it listens to the stones.
MapEvent SongListener() {
    constexpr int RightSong = 123;
    // Own(0) in here would mean the listener's own value, so the stones' values are reached by
    // number, ten apart by event id: MoonId is 9, which gives 1000090. Each round puts the script
    // so far in front of the new step, so all three stones are reset.
    const auto darken = [] {
        Script script;
        for (const int stone : {MoonId, WaveId, SunId}) script = {script, Set(1000000 + 10 * stone, 0)};
        return script;
    };
    // Wakes at 100 or more, which means that the third stone has been sung. A wrong song clears
    // the number and the stones for another try. The right one does the same, but without the
    // sound of failure, while Story is still at Beginning, so it can't open the sky before the
    // keeper has spoken. When it counts, Melody stays at 123 and the stones stay lit; only the
    // second condition, Story < StairIsThere, keeps the scene from playing again. Hour is set
    // before ApplyDaylight is called, so that the new light is that of night.
    return Event(
        SongId, "Song", 0, 0,
        {Page({.trigger = TriggerParallel, .when = {Melody >= 100, Story < StairIsThere}, .passable = true},
              {Wait(40), If(Melody == RightSong,
                            {If(Story == Beginning, {Set(Melody, 0), darken()},
                                {Sound(MagicEffect), Shake(2, 60), Set(Hour, Night),
                                 Call(ApplyDaylight, {90}), Set(Story, StairIsThere)})},
                            {Sound(WrongEffect), Set(Melody, 0), darken()})})});
}

MapEvent StairOfLight() {
    // The empty first page hides the stair until the song has worked, and again once Story moves
    // past StairIsThere, as the condition is an equality. Without a lantern the player is walked
    // two steps back, off the stair, and has to step onto it again for another try.
    return Event(StairId, "Stair", 30, 5,
                 {Page({.passable = true}),
                  Page({.graphic = Sprite("Stair$"),
                        .trigger = TriggerPlayerTouch,
                        .when = {Story == StairIsThere},
                        .passable = true,
                        .shadow = false,
                        .blend = 0},
                       {If(Owned(Lantern) > 0,
                           {Sound(MagicEffect), Walk(Player, {Turn(North), StepTo(North), StepTo(North)}),
                            Flash(200, 200, 180, 40), Go(SkyMap, 15, 12)},
                           {Say(Hero, "上は真っ暗だ。\nランタンがないとあぶない。",
                                "It is pitch-dark up there.\nNot without a lantern."),
                            Walk(Player, {StepTo(South), StepTo(South)})})})});
}

MapEvent Lamp(int id, int x, int y) {
    // Only the glow is an event; the lamp itself is part of the drawing. The glow shows from Dusk
    // to Midnight, both included, and at other hours the empty first page applies.
    return Event(id, "Lamp", x, y,
                 {Page({.passable = true}), Page({.graphic = Sprite("LampGlow$"),
                                                  .when = {Hour >= Dusk, Hour <= Midnight},
                                                  .passable = true,
                                                  .above = true,
                                                  .shadow = false,
                                                  .blend = 1})});
}

MapEvent Seagull() {
    // The legs cancel out, 50 east against 50 west and 6 south against 6 north, so a round ends at
    // (6, 22), where it began. Were they uneven, the gull would drift further with every repeat.
    // The height is set once, before the first step.
    std::vector<Step> route = {{RouteHeight, {70}, {}}};
    for (int i = 0; i < 50; ++i) route.push_back(StepTo(East));
    for (int i = 0; i < 6; ++i) route.push_back(StepTo(South));
    for (int i = 0; i < 50; ++i) route.push_back(StepTo(West));
    for (int i = 0; i < 6; ++i) route.push_back(StepTo(North));
    return Event(GullId, "Gull", 6, 22,
                 {Page({.graphic = Sprite("GullTX"),
                        .route = route,
                        .passable = true,
                        .above = true,
                        .frequency = 6,
                        .speed = 3})});
}

} // namespace

MapData Village(const TileArt& art) {
    MapData map = DrawMap(art, Drawing);
    // Keep these in the order of EventId, as the lines below pick events by their number. The well
    // takes a coin before it draws an answer from 1 to 3. Two answers lose that coin, and the
    // third returns three, a gain of two, so with equal odds the well neither enriches nor ruins
    // anyone. It asks only a player who has a coin, so Coins can't fall below 0 here.
    map.events = {
        MinaInTheVillage(),
        KeeperAtTheLighthouse(),
        LukaAtTheStones(),
        MerchantAtHerShop(),
        FisherOnThePier(),
        Whiskers(),
        ChestOnTheBeach(),
        Event(HomeDoorId, "Home", 9, 9,
              {Page({.trigger = TriggerPlayerTouch, .passable = true},
                    {Sound(DoorEffect), Go(HomeMap, 9, 11, Iris)})}),
        Event(LighthouseDoorId, "Lighthouse", 34, 24,
              {Page({.trigger = TriggerPlayerTouch},
                    Say(Nobody, "かぎがかかっている。", "The door is locked."))}),
        Stone(MoonId, "Moon", 28, 5, 1, MoonChime),
        Stone(WaveId, "Wave", 32, 5, 2, WaveChime),
        Stone(SunId, "Sun", 30, 3, 3, SunChime),
        SongListener(),
        StairOfLight(),
        Event(SignId, "Sign", 10, 10,
              {Page({}, {Say(Nobody, "← \\s[0]の家　　灯台 →\n↑ うたう石の丘　　↓ \\r[桟橋,さんばし]",
                             "← \\s[0]'s house    Lighthouse →\n↑ Singing stones    ↓ Pier")})}),
        Event(WellId, "Well", 12, 16,
              {Page({}, {If(Coins > 0,
                            {Ask(Nobody, "井戸にコインを投げる？", "Toss a coin into the well?",
                                 {{"投げる",
                                   "Yes",
                                   {Add(Coins, -1), Sound(CoinEffect), Random(Answer, 1, 3),
                                    If(Answer == 1, {Say(Nobody, "ぽちゃん。\nいいことがありそうだ。",
                                                         "Plop.\nSomething good will happen.")}),
                                    If(Answer == 2, {Say(Nobody, "ぽちゃん。\n……井戸がお礼を言った気がする。",
                                                         "Plop.\n... Did the well just say thank you?")}),
                                    If(Answer == 3,
                                       {Sound(CoinEffect), Add(Coins, 3),
                                        Say(Nobody, "コインが３枚とびだした！", "Three coins jump out!")})}},
                                  {"やめる", "No", {}}},
                                 1)},
                            {Say(Nobody, "深い井戸だ。", "A deep well.")})})}),
        Lamp(FirstLampId, 15, 11),
        Lamp(FirstLampId + 1, 28, 11),
        Lamp(FirstLampId + 2, 16, 18),
        Lamp(FirstLampId + 3, 30, 18),
        Lamp(FirstLampId + 4, 32, 11),
        Seagull(),
    };
    // The well and the lighthouse door are larger than the one tile of an event, so further events
    // cover the rest. They are made from finished ones and must come after the list. The right
    // half of the well has to be added before the upper right one, which is built from it, and the
    // order must again match EventId.
    map.events.push_back(RightHalf(WellRightId, map.events[WellId]));
    map.events.push_back(UpperHalf(WellUpperId, map.events[WellId]));
    map.events.push_back(UpperHalf(WellUpperRightId, map.events[WellRightId]));
    map.events.push_back(RightHalf(LighthouseDoorRightId, map.events[LighthouseDoorId]));
    return map;
}

} // namespace FirstSteps
