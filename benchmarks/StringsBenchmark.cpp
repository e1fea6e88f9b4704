// Event scripts that take apart a text of 4,000 lines: cutting off line after line next to cutting off as
// many letters, and removing a word next to replacing it.
#include "benchmarks/Comparison.h"

#include "tests/runtime/interpreter/ScriptRunner.h"

#include <cstdlib>

namespace {

using namespace Authoring;
using namespace TestSupport;

constexpr int Lines = 4000;
constexpr int FromVariable = 1, CutLine = 0x300, CutLetter = 0x400, Remove = 0x800, Replace = 0x900;

std::string Scenario() {
    std::string text;
    for (int line = 0; line < Lines; ++line)
        text += "@talk\t" + std::to_string(1000 + line) +
                "\tThe road to the castle is long, 勇者よ。 Rest at the inn first.\r\n";
    return text;
}

} // namespace

int main(int argc, char** argv) {
    ScriptRunner game;
    const std::string scenario = Scenario();
    const auto run = [&](CommandList commands) {
        return [&, script = Script(std::move(commands))] {
            Game().variables.SetStringVariable(S(1), scenario);
            StartInterpreter(Game().interpreter, script, 0, -1);
            game.Frames();
        };
    };
    const auto cut = [&](int operation) {
        return run({Command(0, {179, Lines}), Command(1, {122, S(2), operation | FromVariable, S(1)}),
                    Command(0, {498})});
    };
    cut(CutLine)();
    if (!game.Text(S(1)).empty()) std::abort();
    Compare("cut 4,000 lines", cut(CutLine), {{"4,000 letters", cut(CutLetter)}});
    Compare("remove a word 4,000 times", run({Command(0, {122, S(1), Remove, 0}, {"castle"})}),
            {{"replace it", run({Command(0, {122, S(1), Replace, 0}, {"castle", "village"})})}});
    return RunComparisons(argc, argv);
}
