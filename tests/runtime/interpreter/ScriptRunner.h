// A game in memory that only runs scripts: common events with their command lists, 1000 normal variables, and
// every error report kept for the test.
#pragma once

#include "authoring/GameWriter.h"
#include "authoring/TemporaryFolder.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/base/StandIn.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/VariableStore.h"
#include "runtime/interpreter/CommonEventRunner.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/map/GameMap.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/shell/LiveGame.h"

#include <gtest/gtest.h>

namespace TestSupport {

using namespace Authoring;

using Tarnel::CommandList;
using Tarnel::Game;

constexpr int32_t V(int32_t number) { return 2'000'000 + number; } // a normal variable
constexpr int32_t S(int32_t number) { return 3'000'000 + number; } // a string variable
constexpr int32_t Self(int32_t slot) { return 1'600'000 + slot; } // self variable of the running common event
constexpr int32_t SelfOf(int32_t event, int32_t slot) { return 15'000'000 + event * 100 + slot; }

struct ScriptRunner {
    TemporaryFolder folder; // the folder of the game
    Tarnel::LiveGame globals;
    std::vector<std::string> errors; // the first line of each report

    explicit ScriptRunner(std::vector<CommandList> commonEvents = {}) {
        Game().standIn.takeReport = [this](const std::string& line, const std::string&, const std::string&) {
            errors.push_back(line);
        };
        Game().values.exeFolder = folder.path + "/";
        Game().values.dataFolderPath = folder.path + "/Data/";
        Platform::SetCurrentFolder(folder.path);
        Tarnel::HoldGameFolders();
        Game().basicData.isUtf8 = 1;
        Game().basicData.settingWords.resize(18);
        Game().basicData.settingWords[15] = 312;
        auto& events = Game().commonEvents.events;
        events.resize(std::max<size_t>(commonEvents.size(), 1));
        for (size_t i = 0; i < commonEvents.size(); ++i) {
            events[i].id = int32_t(i);
            events[i].condition = 0;
            events[i].commands = Script(std::move(commonEvents[i]));
        }
        Game().variables.variableBlocks.assign(10, std::vector<int32_t>(1000));
        Game().variables.commonSelfInts.assign(events.size(), std::vector<int32_t>(100));
        Game().variables.commonSelfStrings.assign(events.size(), std::vector<std::string>(5));
        Game().session.runState = Tarnel::RunGame;
        Tarnel::CompileCommonEvents();
        Game().interpreter.Setup(true);
    }

    // Starts common event 0. Without `fast` it starts a copy of the list, which has no fast form.
    void Start(bool fast = true) {
        const Tarnel::SharedCommands& commands = Game().commonEvents.events[0].commands;
        StartInterpreter(Game().interpreter, fast ? commands : std::make_shared<const CommandList>(*commands),
                         -1, 0);
    }

    void Frames(int count = 1) {
        for (int i = 0; i < count; ++i) {
            Tarnel::Scripts().commandStepCounter = 0;
            Game().values.gameLoadedThisFrame = false;
            RunInterpreter(Game().interpreter);
        }
    }

    // Runs commands as a list of common event 0, for one frame.
    void Run(CommandList commands) {
        StartInterpreter(Game().interpreter, Script(std::move(commands)), -1, 0);
        Frames();
    }

    int32_t operator[](int32_t address) { return Game().variables.GetIntVariable(address); }
    std::string Text(int32_t address) { return Game().variables.GetStringVariable(address); }
};

// The commands that tests need most.
inline Tarnel::EventCommand Command(uint8_t indent, std::vector<int32_t> args,
                                    std::vector<std::string> texts = {}) {
    return {.args = std::move(args), .indent = indent, .texts = std::move(texts)};
}
inline Tarnel::EventCommand Set(uint8_t indent, int32_t target, int32_t value) {
    return Command(indent, {121, target, value, 0, 0});
}
inline Tarnel::EventCommand Add(uint8_t indent, int32_t target, int32_t value) {
    return Command(indent, {121, target, value, 0, 0x100});
}

} // namespace TestSupport
