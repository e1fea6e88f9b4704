// The sample game "First Steps": the function that writes it, and the numbers that its parts share.
#pragma once

#include "samples/first-steps/Script.h"
#include "samples/first-steps/Tiles.h"

namespace FirstSteps {

// Writes a folder that the player can start: "Data" with the databases, maps, pictures and music.
bool WriteGame(const std::string& folder, int tileSize = TileSize);

// Variables.

enum VariableNumber {
    LanguageNumber,
    PlayingNumber,
    StoryNumber,
    CoinsNumber,
    HourNumber,
    PlaceNumber,
    AnswerNumber,
    MelodyNumber,
    FirstGoods = 20, // the first of the variables that count each kind of goods
};
constexpr Value Language = Variable(LanguageNumber); // 0 Japanese, 1 English: the column of every text
constexpr Value Playing = Variable(PlayingNumber);   // 0 while the title is shown
constexpr Value Story = Variable(StoryNumber);
constexpr Value Coins = Variable(CoinsNumber);
constexpr Value Hour = Variable(HourNumber);   // row of the table `Daylight`
constexpr Value Place = Variable(PlaceNumber); // a MapNumber
constexpr Value Answer = Variable(AnswerNumber);
constexpr Value Melody = Variable(MelodyNumber); // the stones that have sung, one digit each
constexpr Value HeroName = Text(0);

constexpr Value ChoicesX = System(3), ChoicesY = System(4); // horizontal middle and top of the choice window

enum StoryStep { Beginning, StarIsLost, StairIsThere, StarIsFound, LightShines };

// Tables of the game's own database.

enum UserTable { TextTable, GoodsTable, DaylightTable };
enum GoodsItem { GoodsJapanese, GoodsEnglish, GoodsPrice }; // the first two hold the names in each language
enum Goods { Lantern, Sardine, StrawHat, HoneyCake, GoodsCount };
constexpr Value Owned(Goods goods) { return Variable(int(FirstGoods) + int(goods)); }

enum HourName { Morning, Noon, Afternoon, Sunset, Dusk, Night, Midnight, Daybreak, HourCount };

// Maps.

enum MapNumber { HomeMap, VillageMap, SkyMap };
Tarnel::MapData Home(const TileArt& art);
Tarnel::MapData Village(const TileArt& art);
Tarnel::MapData Sky(const TileArt& art);

// Common events.

enum CommonEventNumber {
    TitleScreen,
    MessageFrame,
    Daylight,
    MenuKey,
    Menu,
    Shop,
    Slots,
    ApplyDaylight,
    Arrive,
    Ending,
    CommonEventCount
};
std::vector<Tarnel::CommonEvent> CommonEvents();

// Sounds: rows of the game's lists.

enum SongNumber { TitleSong, VillageSong, SkySong, HomeSong };
enum EffectNumber {
    CursorEffect,
    DecideEffect,
    CancelEffect,
    MoonChime,
    WaveChime,
    SunChime,
    WrongEffect,
    TreasureEffect,
    CoinEffect,
    DoorEffect,
    MagicEffect,
    FriendEffect,
    MeowEffect,
    PageEffect
};
void ListSounds(Authoring::GameWriter& game);
bool SaveSounds(const std::string& folder);

// Pictures.

enum BackgroundNumber { StarsBackground, MistBackground, ShadowsBackground };
bool SavePictures(const std::string& folder, int tileSize); // everything that isn't a tile

} // namespace FirstSteps
