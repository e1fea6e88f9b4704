/*
 * Ties the code of each listed event command to its function and to the kind that tells the
 * dispatcher how to treat the result. `FindCommand` is the way into the table. The dispatcher runs
 * the function through the entry it gets, then reads the kind to decide whether to stop or go on.
 */
#include "runtime/interpreter/Commands.h"

#include "runtime/interpreter/CommandCodes.h"

#include <algorithm>

namespace Tarnel {
namespace {

using enum KnownCommand::Kind;

// The kind must fit the function. With `Continues` the dispatcher ignores the returned value, so a
// function that has to wait and run again needs `Returns`. Loop starts and ends, cases and labels
// have no entry, as the dispatcher follows them without a function. Calls and database accesses do
// have one: the dispatcher tries some of them itself and falls back on the function when it can't
// finish them.
constexpr KnownCommand Commands[] = {
    {101, CmdMessage, Returns},
    {CommandChoices, CmdChoices, Returns},
    {104, CmdCloseChoices, Returns},
    {105, CmdCloseMessage, Returns},
    {CommandDebugText, CmdDebugText, Continues},
    {CommandClearDebugText, CmdClearDebugText, Continues},
    {CommandConditionNumber, CmdConditionNumber, Continues},
    {112, CmdConditionString, Continues},
    {CommandVariableOperation, CmdVariableOperation, Continues},
    {122, CmdStringOperation, Returns},
    {123, CmdKeyInput, Returns},
    {124, CmdVariableOperationPlus, Continues},
    {125, CmdAutoKeyInput, Continues},
    {126, CmdKeyInputControl, Continues},
    {130, CmdTransfer, Returns},
    {140, CmdSound, Continues},
    {141, CmdSpeechSynthesis, Continues},
    {150, CmdPicture, Continues},
    {151, CmdScreenColor, Returns},
    {160, CmdSetTransition, Returns},
    {161, CmdPrepareTransition, Returns},
    {162, CmdExecuteTransition, Returns},
    {173, CmdEraseEvent, Returns},
    {174, CmdReturnToTitle, Returns},
    {175, CmdQuitGame, Returns},
    {177, CmdStillMapView, Returns},
    {178, CmdLiveMapView, Returns},
    {CommandLoopCount, CmdLoopCount, Continues},
    {180, CmdWait, Returns},
    {201, CmdMoveRoute, Returns},
    {202, CmdWaitForMoveRoutes, Returns},
    {CommandCallEvent, CmdCallEvent, Returns},
    {211, CmdReserveEvent, Returns},
    {CommandJumpToLabel, CmdJumpToLabel, Continues},
    {220, CmdSaveLoad, Returns},
    {221, CmdReadSaveData, Returns},
    {222, CmdWriteSaveData, Returns},
    {230, CmdAllowMoveDuringEvent, Returns},
    {231, CmdForbidMoveDuringEvent, Returns},
    {240, CmdChangeChipSetting, Returns},
    {241, CmdChangeTileSet, Returns},
    {242, CmdFillMapChips, Returns},
    {CommandDatabaseAccess, CmdDatabaseAccess, Continues},
    {251, CmdDatabaseCsv, Continues},
    {252, CmdDatabaseInsertRemove, Continues},
    {260, CmdOpenUrl, Returns},
    {270, CmdPartyMember, Returns},
    {280, CmdScreenShake, Returns},
    {281, CmdScrollControl, Returns},
    {290, CmdEffect, Returns},
    {CommandCallByName, CmdCallCommonEventByName, Returns},
    {1000, CmdFileOperation, Continues},
    {1001, CmdRestartGame, Returns},
    {1002, CmdAbortMainEvent, Returns},
    {10001, CmdSystemExtra, Returns},
};

} // namespace

// Searches from the top, so of two entries with the same code the second would never be found. The
// pointer leads into the constant table and stays valid as long as the program runs. Code 170, a
// loop start, gives null.
const KnownCommand* FindCommand(int32_t code) {
    const KnownCommand* found = std::ranges::find(Commands, code, &KnownCommand::code);
    return found == std::end(Commands) ? nullptr : found;
}

} // namespace Tarnel
