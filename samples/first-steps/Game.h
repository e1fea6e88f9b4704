// The sample game "First Steps": what its parts call by number, and the function that writes it.
#pragma once

#include "samples/first-steps/Script.h"
#include "samples/first-steps/Tiles.h"

namespace FirstSteps {

// Writes a folder that the player can start: "Data" with the databases, maps, pictures and music.
bool WriteGame(const std::string& folder);

// ---- Variables ----

enum VariableNumber { LanguageNumber, PlayingNumber, StoryNumber, CoinsNumber, HourNumber, AnswerNumber };
constexpr Value Language = Variable(LanguageNumber); // 0 Japanese, 1 English: the column of every text
constexpr Value Playing = Variable(PlayingNumber);   // 0 while the title is shown
constexpr Value Story = Variable(StoryNumber);
constexpr Value Coins = Variable(CoinsNumber);
constexpr Value Hour = Variable(HourNumber);
constexpr Value Answer = Variable(AnswerNumber);
constexpr Value ChoicesX = System(3), ChoicesY = System(4); // middle and top of the window
constexpr int HeroName = 0; // a text variable

// ---- Tables of the game's own database ----

enum UserTable { TextTable };

// ---- Maps ----

enum MapNumber { VillageMap };
Tarnel::MapData Village(const TileArt& art);

// ---- Common events ----

enum CommonEventNumber { TitleScreen, MessageFrame, CommonEventCount };
std::vector<Tarnel::CommonEvent> CommonEvents();

// ---- Sounds: rows of the game's lists ----

enum SongNumber { TitleSong, VillageSong };

// ---- Pictures ----

bool SavePictures(const std::string& folder); // of the title, the windows and everything that isn't a tile

} // namespace FirstSteps
