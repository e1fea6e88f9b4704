// A game that is written to a folder, for commands that need its map, its files and its screen.
#pragma once

#include "tests/runtime/interpreter/ScriptRunner.h"
#include "tests/support/TestGame.h"

namespace TestSupport {

struct WholeGame : testing::Test, TestGame {
    WholeGame() {
        Enter({.header = {.width = 6, .height = 5}, .layers = FilledLayers(6, 5, 40)});
        game.interpreter.Setup(true);
    }

    // Starts a new game that has only this map.
    void Enter(Tarnel::MapData map, GameWriter written = {}) {
        written.AddMap("Town", std::move(map));
        written.tileSets[0].tileFlags.resize(64);
        written.tileSets[0].tileTags.resize(64);
        EXPECT_TRUE(Write(written));
        Start();
    }

    // Runs commands for one frame.
    void Run(CommandList commands, int mapEvent = -1) {
        Tarnel::Scripts().commandStepCounter = 0;
        StartInterpreter(game.interpreter, Script(std::move(commands)), mapEvent, 0);
        RunInterpreter(game.interpreter);
    }

    // Commands whose first operand is `V(1)`, each with what it must store there.
    struct Answer {
        std::vector<int32_t> args;
        int32_t value;
    };
    void ExpectAnswers(std::initializer_list<Answer> answers) {
        for (const auto& [args, value] : answers) {
            Run({Set(0, V(1), -77), Command(0, args)});
            EXPECT_EQ((*this)[V(1)], value) << testing::PrintToString(args);
        }
    }

    int32_t operator[](int32_t address) { return game.variables.GetIntVariable(address); }
    std::string Text(int32_t address) { return game.variables.GetStringVariable(address); }
};

} // namespace TestSupport
