// The commands of event scripts, one function each. True: done, the script goes on with the next command.
// False: the script stops for this frame and runs the command at its line again in the next one.
#pragma once

#include "runtime/data/EventCommand.h"

namespace Tarnel {

class Game_Interpreter;

constexpr int32_t NoCase = -100; // branch state: no further case is entered

// Runs commands until one asks to stop. True: `line` is the last one that ran; false: the one to run again.
bool ExecuteCommand(Game_Interpreter& interpreter);

// Gives the idle main interpreter what waits for it: a reserved event, one that the player started, an
// auto-run one.
void PickNextEvent(Game_Interpreter& interpreter);

// One frame of the key-input command.
void WaitKeyInput(Game_Interpreter& interpreter);

using CommandFunction = bool(Game_Interpreter&, const EventCommand&);

// Branches.cpp
CommandFunction CmdConditionNumber, CmdConditionString, CmdBranchCase, CmdBranchCaseNoJump, CmdBranchEnd;
CommandFunction CmdLoopStart, CmdLoopCount, CmdLoopBreak, CmdLoopContinue, CmdLoopEnd;
// Labels.cpp
CommandFunction CmdJumpToLabel;
// EventCalls.cpp
CommandFunction CmdCallEvent, CmdCallCommonEventByName, CmdReserveEvent;
// EventControl.cpp
CommandFunction CmdExitEvent, CmdEraseEvent, CmdReturnToTitle, CmdQuitGame, CmdWait, CmdMoveRoute,
    CmdWaitForMoveRoutes, CmdAllowMoveDuringEvent, CmdForbidMoveDuringEvent, CmdAbortMainEvent;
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
