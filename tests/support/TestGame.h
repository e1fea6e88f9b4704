// A live game in a folder of its own, with every message and every report of a mistake written down.
#pragma once

#include "authoring/GameWriter.h"
#include "authoring/TemporaryFolder.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/base/StandIn.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/data/DatabaseNames.h"
#include "runtime/data/VariableStore.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/shell/LiveGame.h"

namespace TestSupport {

using namespace Authoring;

class TestGame {
public:
    TestGame() {
        game.values.exeFolder = folder.path + "/";
        game.values.dataFolderPath = folder.path + "/Data/";
        Platform::SetCurrentFolder(folder.path);
        Tarnel::HoldGameFolders();
        Platform::SetDialogHandler([this](Platform::DialogKind, const std::string&, const std::string& text) {
            messages.push_back(text);
            return Platform::DialogAnswer::Ok;
        });
        game.standIn.takeReport = [this](const std::string& line1, const std::string& line2,
                                         const std::string&) { reports.push_back(line1 + line2); };
    }
    ~TestGame() { Platform::SetDialogHandler({}); }
    TestGame(const TestGame&) = delete;

    bool Write(const GameWriter& writer, FileForm form = FileForm::Plain) {
        return writer.Write(game.values.dataFolderPath, form);
    }

    // Loads the files that were written, as the player does at its start, and enters the first map.
    void Start() {
        using namespace Tarnel;
        LoadBasicData(game.values.dataFolderPath + "BasicData/Game.dat", true);
        LoadDatabases();
        IndexDatabaseNames();
        LoadCommonEventFile();
        game.tileSets.LoadTileSetFile();
        game.variables.Reset();
        game.session.runState = RunGame;
        game.map.SetupEvents(0);
    }

    TemporaryFolder folder; // the data lies in "Data"
    Tarnel::LiveGame game;
    std::vector<std::string> messages, reports;
};

} // namespace TestSupport
