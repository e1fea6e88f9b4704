/*
 * Gives commands bodies that do nothing and report success, so that scripts run on past them. A
 * program may hold only one definition of each function, so none of these can be linked along with
 * another body of the same name.
 */
#include "runtime/interpreter/Commands.h"

namespace Tarnel {
#define NOT_YET(name) bool name(Game_Interpreter&, const EventCommand&) { return true; }
NOT_YET(CmdVariableOperationPlus) NOT_YET(CmdStringOperation) NOT_YET(CmdKeyInput) NOT_YET(CmdAutoKeyInput) NOT_YET(CmdKeyInputControl)
NOT_YET(CmdTransfer) NOT_YET(CmdSound) NOT_YET(CmdSpeechSynthesis) NOT_YET(CmdPicture)
NOT_YET(CmdScreenColor) NOT_YET(CmdSetTransition) NOT_YET(CmdPrepareTransition) NOT_YET(CmdExecuteTransition) NOT_YET(CmdStillMapView) NOT_YET(CmdLiveMapView)
NOT_YET(CmdEffect) NOT_YET(CmdSaveLoad) NOT_YET(CmdReadSaveData) NOT_YET(CmdWriteSaveData)
NOT_YET(CmdChangeChipSetting) NOT_YET(CmdChangeTileSet) NOT_YET(CmdFillMapChips)
NOT_YET(CmdDatabaseAccess) NOT_YET(CmdDatabaseCsv) NOT_YET(CmdDatabaseInsertRemove)
NOT_YET(CmdPartyMember) NOT_YET(CmdScreenShake) NOT_YET(CmdScrollControl) NOT_YET(CmdOpenUrl)
NOT_YET(CmdFileOperation) NOT_YET(CmdRestartGame) NOT_YET(CmdSystemExtra)
void WaitKeyInput(Game_Interpreter&) {}
} // namespace Tarnel
