// The commands of event scripts, one function each. `KnownCommand::Kind` says what a function's result means.
#pragma once

#include "runtime/data/EventCommand.h"

namespace Tarnel {

class Game_Interpreter;

constexpr int32_t NoCase = -100; // branch state: no further case is entered

// Runs commands until one asks to stop, which may be in an event that was called on the way.
struct CommandsRun {
    Game_Interpreter* interpreter; // the one that ran the last command
    bool done;                     // true: its `line` is the last one that ran; false: the one to run again
};
CommandsRun ExecuteCommand(Game_Interpreter& interpreter);

// False when something holds up every script, or must be reported before the next call.
bool ScriptsRunFreely();

// Starts the next event on the idle main interpreter: a reserved one, one that the player started, or an
// auto-run one.
void PickNextEvent(Game_Interpreter& interpreter);

// One frame of the key-input command.
void WaitKeyInput(Game_Interpreter& interpreter);

using CommandFunction = bool(Game_Interpreter&, const EventCommand&);

struct KnownCommand {
    enum Kind : uint8_t {
        // The next command runs at once, whatever the function gives.
        Continues,
        // True: done; waits and called events come before the next command. False: the script stops for this
        // frame and runs the same command again in the next one.
        Returns
    };
    int32_t code;
    CommandFunction* run;
    Kind kind;
};
const KnownCommand* FindCommand(int32_t code); // null when unknown or run by the dispatcher itself

// Branches.cpp
CommandFunction CmdConditionNumber, CmdConditionString, CmdLoopCount, CmdJumpToLabel;
// EventCalls.cpp
CommandFunction CmdCallEvent, CmdCallCommonEventByName, CmdReserveEvent;
// EventControl.cpp
CommandFunction CmdEraseEvent, CmdReturnToTitle, CmdQuitGame, CmdWait, CmdMoveRoute, CmdWaitForMoveRoutes,
    CmdAllowMoveDuringEvent, CmdForbidMoveDuringEvent, CmdAbortMainEvent;
// Messages.cpp
CommandFunction CmdMessage, CmdChoices, CmdCloseChoices, CmdCloseMessage;
// DebugTexts.cpp
CommandFunction CmdDebugText, CmdClearDebugText;
// VariableOperation.cpp, VariablePlus.cpp
CommandFunction CmdVariableOperation, CmdVariableOperationPlus;
// StringOperation.cpp
CommandFunction CmdStringOperation;
// KeyInput.cpp
CommandFunction CmdKeyInput, CmdAutoKeyInput, CmdKeyInputControl;
// TransferAndSound.cpp
CommandFunction CmdTransfer, CmdSound, CmdSpeechSynthesis;
// Pictures.cpp
CommandFunction CmdPicture;
// ScreenAndTransition.cpp
CommandFunction CmdScreenColor, CmdSetTransition, CmdPrepareTransition, CmdExecuteTransition, CmdStillMapView,
    CmdLiveMapView;
// Effects.cpp
CommandFunction CmdEffect;
// SaveAndLoad.cpp
CommandFunction CmdSaveLoad, CmdReadSaveData, CmdWriteSaveData;
// MapTiles.cpp
CommandFunction CmdChangeChipSetting, CmdChangeTileSet, CmdFillMapChips;
// DatabaseAccess.cpp, DatabaseRows.cpp
CommandFunction CmdDatabaseAccess, CmdDatabaseCsv, CmdDatabaseInsertRemove;
// PartyAndView.cpp
CommandFunction CmdPartyMember, CmdScreenShake, CmdScrollControl;
// OpenUrl.cpp
CommandFunction CmdOpenUrl;
// FilesAndRestart.cpp
CommandFunction CmdFileOperation, CmdRestartGame, CmdSystemExtra;

} // namespace Tarnel
