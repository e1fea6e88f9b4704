// Scripts that belong to no map: title, message frame, menu, shop, saves, daylight, ending.
#include "samples/first-steps/Game.h"
#include "samples/first-steps/Scenes.h"

namespace FirstSteps {

using namespace Tarnel;

namespace {

// Higher numbers lie over lower ones. A group is cleared by naming its first and last picture, so
// whatever belongs to the save screen must stay between SlotBackground, 39, and SlotHeading, 71.
// Slot 2, for example, uses 42, 52 and 62.
enum PictureNumber {
    VignettePicture = -5, // pictures below 0 lie over the ground and under the characters
    TitlePicture = 10,
    SubtitlePicture,
    MenuFrame = 30,
    MenuText,
    SlotBackground = 39,
    // The number of the save slot, 1 to 3, is added to the next three.
    SlotFrames,
    SlotViews = 50,
    SlotTexts = 60,
    SlotCursor = 70,
    SlotHeading,
    ScenePicture = 80,
    BeamPicture,
    StarPicture,
    CurtainPicture,
    CreditsPicture,
    ThanksPicture,
    FramePicture = 90,
    FacePicture // over everything else
};

enum StartKind : uint8_t { WhenCalled, AutoRun, Beside, Always };
CommonEvent Named(std::string name, Condition condition, StartKind kind, const Script& script) {
    CommonEvent event;
    event.name = std::move(name);
    // The comparison goes into the upper four bits and the kind into the lower four: comparison 2
    // with Beside, also 2, gives 2 * 16 + 2 = 34. Neither may go beyond 15, or it would spoil the
    // other or be cut off.
    event.condition = uint8_t(condition.comparison << 4 | kind);
    event.conditionAddress = condition.left;
    event.conditionValue = condition.right;
    event.commands = script.Finished();
    return event;
}

const std::string Outlined = "\\E\\cE[6]\\-[4]"; // without "\\-[4]" the outline would push the letters apart

// Title.

Script Title() {
    constexpr Value Cursor = System(7), SettingsFile = Text(1), MessagePrefix = 9900026;
    constexpr Value PlayerLanguage = System(141); // of the player program's own words
    constexpr Value HeroShadow = 9180005;         // friends who join cast the same
    const Script showSubtitle =
        ShowText(SubtitlePicture, Outlined + "\\f[24]" + Both("はじめの一歩", "a small adventure"),
                 {.x = 40, .y = 128, .frames = 20});
    // The settings file holds the language plus 1, so that an Answer of 0 can mean that none was
    // stored: Japanese is kept as 1, English as 2. In the loop only a new game breaks out;
    // Continue comes back to the choices when no slot was loaded. Playing is set once the hero has
    // a name. This ends the condition of the title event and lets the day and the menu key work.
    return {
        // The language that was chosen last time is kept in a file of its own.
        SetText(SettingsFile, "Save/Settings.sav"),
        ReadSave(Answer, SettingsFile, Language),
        If(Answer == 0, {Set(Language, PlayerLanguage)},
           {Set(Language, Answer), Add(Language, -1), Set(PlayerLanguage, Language)}),

        SetText(MessagePrefix, "\\space[13]"), // room for the small readings above kanji
        Set(System(17), DecideEffect),
        Set(System(18), CursorEffect),
        Set(System(19), CancelEffect),
        Set(System(73), 1), // the mouse can be used in menus, too
        Set(HeroShadow, 1),
        Play(Song, TitleSong),
        Show(TitlePicture, "Pictures/Title.png", {}),
        showSubtitle,
        Loop({
            Set(ChoicesX, 530),
            Set(ChoicesY, 330),
            Choose({{"はじめから", "New game", {Set(Answer, 0)}},
                    {"つづきから", "Continue", {Set(Answer, 1)}},
                    {"English", "日本語", {Set(Answer, 2)}},
                    {"おわる", "Quit", {Set(Answer, 3)}}}),
            If(Answer == 0, {Break()}),
            If(Answer == 1, {Call(Slots, {1}), Set(Cursor, 1)}),
            If(Answer == 2,
               {
                   If(Language == 0, {Set(Language, 1)}, {Set(Language, 0)}),
                   Set(PlayerLanguage, Language),
                   Set(Answer, Language),
                   Add(Answer, 1),
                   WriteSave(SettingsFile, Language, Answer),
                   showSubtitle,
                   Set(Cursor, 2),
               }),
            If(Answer == 3, {QuitGame()}),
        }),

        // Asks for the hero's name; nobody stays without one.
        Erase(SubtitlePicture, 20),
        SetText(HeroName, Both("ニコ", "Niko")),
        ShowWindow(MenuFrame, 320, 110, {.x = 160, .y = 210, .frames = 10}),
        ShowText(MenuText, Both("きみの名前は？", "What is your name?"), {.x = 184, .y = 230, .frames = 10}),
        Choose({{"ニコ", "Niko", {}},
                {"ほかの名前",
                 "Another one",
                 {Set(System(40), 184), Set(System(41), 270), Type(HeroName, 12),
                  IfEmpty(HeroName, {SetText(HeroName, Both("ニコ", "Niko"))})}}}),
        EraseAll(MenuFrame, MenuText, 10),
        Set(Playing, 1),
        Stop(Song, 60),
        Erase(TitlePicture, 60),
        Wait(60),
        Play(Song, VillageSong, 60),
    };
}

// Messages.

// The player program draws no frame around messages. This script shows one whenever a message is open, with
// the face that the number in the message asks for.
Script FollowMessages() {
    // Shown and FramesClosed have to keep their values from one run to the next, since each run
    // looks at a single moment. Shown is the message number whose window is on the screen, or -1
    // for none.
    constexpr Value MessageNumber = System(0), MessageOpen = System(12), Shown = Argument(10),
                    FramesClosed = Argument(11);
    constexpr int LongestPause = 4; // frames between two messages that stay in one window
    constexpr Value TextX = System(1), TextY = System(2), SignX = System(5), SignBelow = System(6);
    Script faces;
    for (int who = 0; who < WhoCount; ++who)
        faces = {faces, If(MessageNumber == who + 1,
                           {Show(FacePicture, std::string("Faces/") + People[who].file + ".png",
                                 {.x = 22, .y = 336, .frames = 6})})};
    // FramesClosed goes up first and returns to 0 while a message is open, so the fifth run in a
    // row without one exceeds LongestPause and clears the window. This also brings Shown to -1
    // soon after the start, so that a first message with number 0 differs from it and gets its
    // frame.
    return {
        Set(TextY, 338),
        Set(SignX, 598),
        Set(SignBelow, 104),
        If(MessageNumber > 0, {Set(TextX, 166)}, {Set(TextX, 40)}),
        Add(FramesClosed, 1),
        If(MessageOpen == 1,
           {Set(FramesClosed, 0),
            If(Shown != MessageNumber,
               {
                   ShowWindow(FramePicture, 616, 152, {.x = 12, .y = 318, .frames = 6, .opacity = 238}),
                   If(MessageNumber > 0, {faces}, {Erase(FacePicture)}),
                   Set(Shown, MessageNumber),
               })}),
        If(FramesClosed > LongestPause,
           {If(Shown != -1, {EraseAll(FramePicture, FacePicture, 6), Set(Shown, -1)})}),
    };
}

// Daylight.

Script DayGoesOn() {
    // The wait comes before the step, so an hour lasts 1500 frames and a day of eight hours 12000.
    // After Daybreak, 7, the hour reaches HourCount, 8, and becomes Morning, 0. From StairIsThere
    // on it stands still.
    return {
        Wait(1500),
        If(Story < StairIsThere,
           {
               Add(Hour, 1),
               If(Hour >= HourCount, {Set(Hour, Morning)}),
               Call(ApplyDaylight, {600}),
           }),
    };
}

// Reads Place and Hour, so both must be set before the call. The order of the two blocks matters:
// outside the village the first one removes fog and panorama with -1, and the second then sets
// those of the sky. Swapped, the sky would lose them again. Frames counts for the village alone;
// elsewhere the tone is 100 at once.
Script ColourTheScreen() {
    constexpr Value Frames = Argument(0), Red = Argument(10), Green = Argument(11), Blue = Argument(12);
    constexpr Value Fog = System(61), FogX = System(62), FogY = System(63), FogOpacity = System(65);
    constexpr Value Panorama = System(66), PanoramaX = System(67);
    return {
        If(Place == VillageMap,
           {ReadCell(Red, DaylightTable, Hour, 0), ReadCell(Green, DaylightTable, Hour, 1),
            ReadCell(Blue, DaylightTable, Hour, 2), Tone(Red, Green, Blue, Frames),
            Set(Fog, ShadowsBackground), Set(FogX, 2), Set(FogY, 1),
            If(Hour < Sunset, {Set(FogOpacity, 200)}, {Set(FogOpacity, 0)})},
           {Tone(100, 100, 100, 0), Set(Fog, -1), Set(Panorama, -1)}),
        If(Place == SkyMap,
           {Set(Fog, MistBackground), Set(FogX, 3), Set(FogY, 0), Set(FogOpacity, 170),
            Set(Panorama, StarsBackground), Set(PanoramaX, 1),
            Show(VignettePicture, "Pictures/Lantern.png", {.frames = 30})},
           {Erase(VignettePicture, 20)}),
    };
}

// Sets the light, the music and the sound of the sea for a place.
Script ArriveAt() {
    // Place comes first because ApplyDaylight reads it. The call passes 0 frames, so the light is
    // right on arrival and doesn't fade over from the last map.
    return {
        Set(Place, Argument(0)),
        Call(ApplyDaylight, {0}),
        If(Place == VillageMap, {Play(Surroundings, 0, 40)}, {Stop(Surroundings, 40)}),
        If(Place == SkyMap, {Play(Song, SkySong, 60)}, {Play(Song, VillageSong, 60)}),
    };
}

// Menu.

// Looks at the keys in every frame. A command that waits for a key answers a frame late, so the press that
// closes the menu would open it again.
Script WatchMenuKey() {
    // KeyBefore takes the key of the last run before Key is read anew, so a held key counts once,
    // when it goes down. Playing and ScriptRuns are tested only after the reading, so that this
    // history stays correct during the title and other scripts, too.
    constexpr Value Key = Argument(10), KeyBefore = Argument(11), ScriptRuns = System(13);
    return {Set(KeyBefore, Key), ReadKeys(Key, false),
            If(Key == Cancelled,
               {If(KeyBefore != Cancelled, {If(ScriptRuns == 0, {If(Playing == 1, {Reserve(Menu)})})})})};
}

Script OpenMenu() {
    std::string goods;
    // The text holds references, not names: Sardine, row 1, asks for table 1, row 1, the column
    // given by the language variable, and then variable 21 for the count. With the name and the
    // coins this makes six lines; the window's height is fixed, so more goods need a taller one.
    for (int i = 0; i < GoodsCount; ++i)
        goods += "\n\\udb[" + std::to_string(GoodsTable) + ":" + std::to_string(i) + ":\\v[" +
                 std::to_string(LanguageNumber) + "]]\\ax[178]\\v[" + std::to_string(FirstGoods + i) + "]";
    const std::string coins =
        "\n" + Both("コイン", "Coins") + "\\ax[178]\\v[" + std::to_string(CoinsNumber) + "]";
    // The folder must exist before the picture is written to it, and the picture is taken before
    // the menu's window opens, so that the slot shows the game and not the menu.
    return {
        MakeFolder("Save"),
        SavePicture("Save/Now.png"), // the slot will show this picture
        Sound(PageEffect),
        ShowWindow(MenuFrame, 252, 198, {.x = 20, .y = 20, .frames = 8}),
        ShowText(MenuText, "\\c[2]\\s[0]\\c[0]" + coins + goods, {.x = 38, .y = 38, .frames = 8}),
        Set(ChoicesX, 530),
        Set(ChoicesY, 20),
        Choose({{"セーブ", "Save", {EraseAll(MenuFrame, MenuText), Call(Slots, {0})}},
                {"ロード", "Load", {EraseAll(MenuFrame, MenuText), Call(Slots, {1})}},
                {"タイトルへ",
                 "Title",
                 {Stop(Song, 20), Show(CurtainPicture, "Pictures/Black.png", {.frames = 20}), Wait(20),
                  ReturnToTitle()}},
                {"とじる", "Close", {}}},
               3),
        EraseAll(MenuFrame, MenuText), // at once, as the choices do
    };
}

// Saved games.

constexpr Value Loads = Argument(0); // 0 saves, 1 loads
constexpr Value Slot = Argument(10); // 1 to 3; 0 none
// The value of Playing in a slot's save. The menu key works only while Playing is 1, so a game
// saved from there gives 1; a slot with another value is treated as empty.
constexpr Value Used = Argument(11);
// The slots stand 10 apart: they begin at 14, 220 and 426, and the last one ends at 622 on a
// screen 640 wide.
constexpr int SlotWidth = 196, SlotStep = 206, SlotTop = 130, SlotFade = 8;

Script ShowSlots() {
    // The text of a slot names these by number, as 6, 7, 14 and 15, so a change here has to be
    // made there as well.
    constexpr Value Name = Argument(6), Colon = Argument(7), Minutes = Argument(14), Seconds = Argument(15);
    Script views;
    for (int slot = 1; slot <= 3; ++slot) {
        const int x = 14 + SlotStep * (slot - 1);
        const std::string number = std::to_string(slot);
        const Look words{.x = x + 14, .y = SlotTop + 148, .frames = SlotFade};
        // The seconds are copied before the division overwrites the total: 125 becomes 2 minutes
        // and, as remainder, 5 seconds. Colon brings the missing zero, so this reads 2:05. At a
        // zoom of 27 a view of 640 by 480 is about 173 by 130 and ends above the words, which
        // start 148 below the frame's top.
        views = {
            views, ShowWindow(SlotFrames + slot, SlotWidth, 210, {.x = x, .y = SlotTop, .frames = SlotFade}),
            ReadSave(Used, slot, Playing),
            If(Used == 1,
               {Show(SlotViews + slot, "../Save/Slot" + number + ".png",
                     {.x = x + 10, .y = SlotTop + 10, .frames = SlotFade, .zoom = 27}),
                ReadSave(Name, slot, HeroName), ReadSave(Minutes, slot, System(29)), Set(Seconds, Minutes),
                Divide(Minutes, 60), Remainder(Seconds, 60),
                If(Seconds < 10, {SetText(Colon, ":0")}, {SetText(Colon, ":")}),
                ShowText(SlotTexts + slot,
                         "\\c[2]" + number +
                             "\\c[0]  \\cself[6]\n"
                             "\\f[16]\\cself[14]\\cself[7]\\cself[15]",
                         words)},
               {ShowText(SlotTexts + slot, "\\c[2]" + number + "\\c[0]  " + Both("から", "empty"), words)})};
    }
    const Look heading{.x = 320, .y = 70, .frames = SlotFade, .anchor = 1};
    return {
        Show(SlotBackground, "Pictures/Night.png", {.frames = SlotFade}),
        views,
        If(Loads == 1,
           {ShowText(SlotHeading, "\\f[28]" + Both("どれをひらく？", "Load which game?"), heading)},
           {ShowText(SlotHeading, "\\f[28]" + Both("どこにしまう？", "Save where?"), heading)}),
    };
}

// Lets the player take a slot with the keys or the mouse.
Script PickSlot() {
    constexpr Value Left = Argument(16), SlotBefore = Argument(17), Press = Argument(18);
    constexpr Value Held = Argument(19), HeldBefore = Argument(20), HeldFor = Argument(21);
    constexpr Value Over = Argument(22), Pointed = Argument(23), PointedBefore = Argument(24);
    // At 16 frames HeldFor is set back to 11, so the next repeat comes 5 frames later, when it
    // reaches 16 again.
    constexpr int RepeatAfter = 16, RepeatEvery = 5; // frames, as in choices
    // The slot is known only while the game runs, so commands compute the position, and the
    // picture gets the address of Left. Slot 2 gives 2 * 206 + 14 - 206 = 220, the x that
    // ShowSlots uses for its frame.
    const auto showCursor = [=](int frames) -> Script {
        return {Set(Left, Slot), Multiply(Left, SlotStep), Add(Left, 14 - SlotStep),
                ShowStretched(SlotCursor, "Pictures/SlotCursor.png", SlotWidth, 210,
                              {.x = Left.address, .y = SlotTop, .frames = frames})};
    };
    const Script readHeld = {ReadKeys(Held, false), If(Held == 0, {ReadMouseButtons(Held)})};
    // Starts from 0 at each reading, so that leaving the slots is noticed. The test needs the
    // frames on the screen, so ShowSlots has to run first.
    Script readPointed = Set(Pointed, 0);
    for (int slot = 1; slot <= 3; ++slot)
        readPointed = {readPointed, IsMouseOver(Over, SlotFrames + slot),
                       If(Over == 1, {Set(Pointed, slot)})};
    // Keys and mouse are read once before the loop, so the press that opened this screen and a
    // resting pointer don't count as new. Clicks are turned into Confirmed or Cancelled before
    // those are tested. A left click also clears PointedBefore, so the slot under the pointer is
    // chosen even if the keys had moved away from it. The loop ends with Slot at 0 after
    // cancelling, or at the confirmed slot; for loading, that slot must hold a game.
    return {
        Set(Slot, 1),
        showCursor(SlotFade),
        Set(HeldFor, 0),
        readHeld,
        readPointed,
        Loop({
            Wait(1),
            Set(SlotBefore, Slot),

            // Keys and buttons count when they go down, directions also while they are held.
            Set(HeldBefore, Held),
            readHeld,
            Add(HeldFor, 1),
            If(Held != HeldBefore, {Set(HeldFor, 0)}),
            Set(Press, 0),
            If(HeldFor == 0, {Set(Press, Held)}),
            If(HeldFor == RepeatAfter,
               {Set(HeldFor, RepeatAfter - RepeatEvery), If(Held < Confirmed, {Set(Press, Held)})}),

            // The mouse chooses a slot when it comes to it or clicks. While it rests there, the keys choose.
            Set(PointedBefore, Pointed),
            readPointed,
            If(Press == LeftClicked, {Set(PointedBefore, 0), If(Pointed > 0, {Set(Press, Confirmed)})}),
            If(Pointed != PointedBefore, {If(Pointed > 0, {Set(Slot, Pointed)})}),
            If(Press == RightClicked, {Set(Press, Cancelled)}),

            If(Press == West, {Sound(CursorEffect), If(Slot > 1, {Add(Slot, -1)}, {Set(Slot, 3)})}),
            If(Press == East, {Sound(CursorEffect), If(Slot < 3, {Add(Slot, 1)}, {Set(Slot, 1)})}),
            If(Press == Cancelled, {Sound(CancelEffect), Set(Slot, 0), Break()}),
            If(Press == Confirmed,
               {
                   ReadSave(Used, Slot, Playing),
                   If(Loads == 0, {Break()}),
                   If(Used == 1, {Break()}, {Sound(WrongEffect)}),
               }),
            If(Slot != SlotBefore, {showCursor(0)}),
        }),
    };
}

// Slot carries the result of PickSlot, and 0 skips both loading and saving. It is cleared after
// LoadGame, so that the saving below can't run with a slot picked for loading. The picture that
// OpenMenu took is copied only now, so cancelling leaves the slot's old one alone.
Script OpenSlots() {
    return {
        ShowSlots(),
        PickSlot(),
        // The game that is loaded takes the place of this screen.
        If(Loads == 1, {If(Slot > 0, {Sound(DecideEffect), LoadGame(Slot), Set(Slot, 0)})}),
        EraseAll(SlotBackground, SlotHeading),
        // A frame passes, so that no picture of this screen is saved and its last key doesn't open the menu.
        Wait(1),
        If(Slot > 0,
           {
               Sound(DecideEffect),
               SaveGame(Slot),
               If(Slot == 1, {CopyFile("Save/Now.png", "Save/Slot1.png")}),
               If(Slot == 2, {CopyFile("Save/Now.png", "Save/Slot2.png")}),
               If(Slot == 3, {CopyFile("Save/Now.png", "Save/Slot3.png")}),
               Say(Nobody, "ここまでの冒険をしまった。", "Your adventure is safe."),
           }),
    };
}

// Shop.

Script SellGoods() {
    constexpr Value Price = Argument(10), Amount = Argument(11);
    const auto cell = [](int row, const std::string& item) {
        return "\\udb[" + std::to_string(GoodsTable) + ":" + std::to_string(row) + ":" + item + "]";
    };
    std::vector<Choice> choices;
    // Both languages get the same line, because the name's column follows the language variable.
    // The row becomes the Answer, which leaves -1 free for buying nothing.
    for (int i = 0; i < GoodsCount; ++i) {
        const std::string line = cell(i, "\\v[" + std::to_string(LanguageNumber) + "]") + " … \\c[2]" +
                                 cell(i, std::to_string(GoodsPrice)) + "\\c[0]";
        choices.push_back({line, line, {Set(Answer, i)}});
    }
    choices.push_back({"やめておく", "Nothing, thanks", {Set(Answer, -1)}});
    // Buying needs at least the price, so the coins can't fall below 0 here. Amount is made to
    // point to a variable: the straw hat, row 2, leads to variable 20 + 2 = 22, and 1 is added
    // there. For this the counting variables, the Goods enum and the table rows must share one
    // order.
    return {
        Loop({
            Ask(Merchant, "いらっしゃい！　何にする？\n（コイン：\\v[" + std::to_string(CoinsNumber) + "]）",
                "Welcome! What will it be?\n(You have \\v[" + std::to_string(CoinsNumber) + "] coins.)",
                choices, GoodsCount, 480),
            If(Answer == -1, {Break()}),
            ReadCell(Price, GoodsTable, Answer, GoodsPrice),
            If(Coins < Price,
               {Sound(WrongEffect),
                Say(Merchant, "あら、コインがたりないみたい。\n浜辺で宝箱を見たって人がいたよ。",
                    "Oh, you are short of coins.\nSomebody saw a chest down on the beach.")},
               {
                   Sound(CoinEffect),
                   Subtract(Coins, Price),
                   PointTo(Amount, Owned(Lantern), Answer),
                   AddWherePointed(Amount, 1),
                   If(Answer == StrawHat,
                      {Wear("People/HeroHat.png"), Say(Merchant, "よく似合うよ！", "It suits you!")},
                      {Say(Merchant, "まいどあり！", "Thank you!")}),
               }),
        }),
        Say(Merchant, "またどうぞ！", "Come again!"),
    };
}

// Ending.

Script LightTheLamp() {
    // Lines share CreditsPicture unless told otherwise, so each one replaces the last. The thanks
    // have a picture of their own and appear while "The End" still stands.
    const auto credits = [](const std::string& japanese, const std::string& english, int y, int size,
                            int picture = CreditsPicture) {
        return ShowText(picture,
                        "<C>" + Outlined + "\\f[" + std::to_string(size) + "]" + Both(japanese, english),
                        {.x = 320, .y = y, .frames = 40, .anchor = 1});
    };
    // Pictures move while the script goes on, so the star's flights of 70 and 50 frames are
    // followed by waits of the same length. The beam turns for 1500 frames, longer than the 910
    // that are waited after it, so it doesn't stop before the title returns. The curtain, 83,
    // covers the beam, 81, but lies under the words, 84 and 85.
    return {
        Stop(Song, 60),
        Stop(Surroundings, 60),
        Show(ScenePicture, "Pictures/Night.png", {.frames = 60}),
        Wait(90),
        Sound(MagicEffect),
        // The star comes out of the hand, turns, and flies up to the lamp.
        Show(StarPicture, "Pictures/LargeStar.png",
             {.x = 150, .y = 330, .frames = 20, .zoom = 20, .anchor = 1}),
        Wait(20),
        Move(StarPicture, {.x = 250, .y = 130, .frames = 70, .zoom = 90, .angle = 3600, .anchor = 1}),
        Wait(70),
        FlashOf(StarPicture, 200, 200, 160, 30),
        Wait(20),
        Move(StarPicture, {.x = int(LampPlace.x),
                           .y = int(LampPlace.y),
                           .frames = 50,
                           .zoom = 12,
                           .angle = 7200,
                           .anchor = 1}),
        Wait(50),
        Erase(StarPicture, 10),
        Flash(200, 195, 160, 40),
        Play(Song, HomeSong),
        Show(BeamPicture, "Pictures/Beam.png",
             {.x = int(LampPlace.x),
              .y = int(LampPlace.y),
              .frames = 30,
              .angle = 0,
              .anchor = 1,
              .blend = 1}),
        Wait(30),
        Move(BeamPicture, {.x = int(LampPlace.x),
                           .y = int(LampPlace.y),
                           .frames = 1500,
                           .angle = 18000,
                           .anchor = 1,
                           .blend = 1}),
        Wait(60),
        credits("灯台に、星がもどった。", "The star is back in its lighthouse.", 420, 22),
        Wait(220),
        credits("そしてふたりは、\nつぎの一歩をふみだす。", "And two friends take\ntheir next step.", 420,
                22),
        Wait(220),
        credits("おしまい", "The End", 60, 44),
        Wait(120),
        Set(Story, LightShines),
        credits("あそんでくれてありがとう！", "Thank you for playing!", 420, 22, ThanksPicture),
        Wait(220),
        Stop(Song, 60),
        Show(CurtainPicture, "Pictures/Black.png", {.frames = 60}),
        Wait(70),
        ReturnToTitle(),
    };
}

} // namespace

std::vector<CommonEvent> CommonEvents() {
    constexpr Condition Ever = Playing >= 0;
    // Scripts call events by their numbers, so the list has its full size from the start and each
    // event goes to the place of its number. A new number in the enum needs a line here, or its
    // event stays empty.
    std::vector<CommonEvent> events(CommonEventCount);
    events[TitleScreen] = Named("Title", Playing == 0, AutoRun, Title());
    events[MessageFrame] = Named("Message frame", Ever, Always, FollowMessages());
    events[Daylight] = Named("Day goes on", Playing == 1, Beside, DayGoesOn());
    events[MenuKey] = Named("Menu key", Ever, Always, WatchMenuKey());
    events[Menu] = Named("Menu", Ever, WhenCalled, OpenMenu());
    events[Shop] = Named("Shop", Ever, WhenCalled, SellGoods());
    events[Slots] = Named("Saved games", Ever, WhenCalled, OpenSlots());
    events[ApplyDaylight] = Named("Daylight", Ever, WhenCalled, ColourTheScreen());
    events[Arrive] = Named("Arrive", Ever, WhenCalled, ArriveAt());
    events[Ending] = Named("Ending", Ever, WhenCalled, LightTheLamp());
    for (int i = 0; i < CommonEventCount; ++i) events[size_t(i)].id = i;
    return events;
}

} // namespace FirstSteps
