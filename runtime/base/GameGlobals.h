// The live game: every record that lives as long as the process. Include the header of a record to use it:
// `Game().map.FindEvent(3)`. The shell owns them (shell/LiveGame.h).
#pragma once

#include "runtime/base/GameValues.h"

namespace Tarnel {

class MessageLanguage;
struct GameIniSettings;
struct Session;
class ShellHost;
struct ShellState;
struct StandIn;
struct InterfaceSettings;
struct InputState;
class MouseConfinement;
class ReplayRecorder;
class DebugText;
struct ExecutionPoint;
struct BasicInfoData;
struct CommonEventList;
struct TileSetList;
class Database;
struct DatabaseNames;
class VariableStore;
class ValueHost;
class ScriptClipboard;
class SaveSlotCache;
struct MapFrame;
class Game_Map;
struct Game_Player;
class ScriptHost;
class Game_Interpreter;
class Download;
struct SystemState;
class WindowHandover;
class ScreenTransition;
class ScreenImages;
class PictureList;
class GraphicCache;
class PictureImageCache;
class ScreenMask;
class MessageFontTable;
class SoundManager;
class MidiPlayer;

struct GameGlobals {
    GameValues& values;
    MessageLanguage& language;
    GameIniSettings& settings; // "Game.ini"
    Session& session;          // run state and plans; never saved
    ShellHost& shell;
    ShellState& shellState;
    StandIn& standIn;
    InterfaceSettings& interface; // the base class of `state`
    InputState& input;
    MouseConfinement& mouseConfinement;
    ReplayRecorder& replay;
    DebugText& debugText;
    ExecutionPoint& executionPoint; // the command that the scripts are at

    BasicInfoData& basicData; // "Game.dat"
    CommonEventList& commonEvents;
    TileSetList& tileSets;
    Database& systemDatabase;
    Database& userDatabase;
    Database& changeableDatabase;
    DatabaseNames& databaseNames; // finds the numbers behind names
    VariableStore& variables;
    ValueHost& valueHost;
    ScriptClipboard& clipboard;
    SaveSlotCache& saveSlots;

    Game_Map& map;
    const MapFrame& mapFrame; // the base class of `map`
    Game_Player& player;
    ScriptHost& scripts;
    Game_Interpreter& interpreter; // runs the event that the player started
    Download& download;

    SystemState& state;      // saved settings of screen, sound and messages
    WindowHandover& windows; // how scripts and windows talk to each other
    ScreenTransition& transition;
    ScreenImages& screenImages;
    PictureList& pictures;
    GraphicCache& graphics;
    PictureImageCache& pictureImages;
    ScreenMask& screenMask;
    MessageFontTable& messageFonts;
    SoundManager& sound;
    MidiPlayer& midi;
};

GameGlobals& Game();
void SetGame(GameGlobals* game); // called by the owner; only one exists at a time

} // namespace Tarnel
