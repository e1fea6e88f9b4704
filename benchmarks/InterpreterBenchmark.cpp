// Event scripts next to Lua: the same loop of variable operations and branches. Game variables lie in tables
// that every script sees, so Lua's come both as elements of a table and as locals. Then what it costs in each
// frame to keep five hundred parallel events that do not run.
#include "benchmarks/Comparison.h"

#include "tests/runtime/interpreter/ScriptRunner.h"

#include <lua.hpp>

#include <cstdlib>

namespace {

using namespace Authoring;
using namespace TestSupport;

constexpr int Passes = 100'000;

CommandList Loop() {
    return {
        Set(0, V(1), 0),
        Set(0, V(2), 0),
        Set(0, V(3), 0),
        Command(0, {179, Passes}),
        Add(1, V(1), 3),
        Command(1, {121, V(2), V(1), V(3), 0x100}), // V2 += V1 + V3
        Command(1, {111, 1, V(2), 1'000'000, 16}),
        Command(1, {401, 1}),
        Command(2, {121, V(2), 999'999, 0, 0x200}),
        Command(1, {420, 0}),
        Add(2, V(3), 1),
        Command(1, {499}),
        Command(0, {498}),
    };
}

constexpr const char* LoopWithTable = R"(
    local v = {0, 0, 0}
    for i = 1, 100000 do
        v[1] = v[1] + 3
        v[2] = v[2] + v[1] + v[3]
        if v[2] > 1000000 then v[2] = v[2] - 999999 else v[3] = v[3] + 1 end
    end
    return v[2])";

constexpr const char* LoopWithLocals = R"(
    local a, b, c = 0, 0, 0
    for i = 1, 100000 do
        a = a + 3
        b = b + a + c
        if b > 1000000 then b = b - 999999 else c = c + 1 end
    end
    return b)";

// An event that gets two numbers and answers with their sum.
CommandList Calls() {
    return {
        Set(0, V(1), 0),
        Command(0, {179, Passes}),
        Command(1, {210, 500'001, 1 << 24 | 2, V(1), 3, V(1)}),
        Command(0, {498}),
    };
}

constexpr const char* CallsInLua = R"(
    local v = {0}
    function add(a, b) return a + b end
    for i = 1, 100000 do v[1] = add(v[1], 3) end
    return v[1])";

class Lua {
public:
    explicit Lua(const char* script) : state(luaL_newstate()) {
        if (luaL_loadstring(state, script) != LUA_OK) std::abort();
    }
    ~Lua() { lua_close(state); }

    int32_t Run() {
        lua_pushvalue(state, 1);
        if (lua_pcall(state, 0, 1, 0) != LUA_OK) std::abort();
        const int32_t result = int32_t(lua_tointeger(state, -1));
        lua_pop(state, 1);
        return result;
    }

private:
    lua_State* state;
};

} // namespace

int main(int argc, char** argv) {
    ScriptRunner game({Loop(), {Command(0, {121, Self(20), Self(0), Self(1), 0})}, Calls()});
    Game().commonEvents.events[1].returnSelfIndex = 20;
    Lua table(LoopWithTable), locals(LoopWithLocals);
    const auto run = [&](bool prepared) {
        game.Start(prepared);
        game.Frames();
    };
    run(true);
    if (game[V(2)] != table.Run() || game[V(2)] != locals.Run()) return 1; // all compute the same

    Compare("100,000 passes of a loop", [&] { run(true); },
            {{"Lua table", [&] { table.Run(); }}, {"Lua locals", [&] { locals.Run(); }}});
    Compare("the same, not prepared", [&] { run(false); }, {{"Lua table", [&] { table.Run(); }}});

    auto& events = Game().commonEvents.events;
    Lua calls(CallsInLua);
    const auto call = [&] {
        StartInterpreter(Game().interpreter, events[2].commands, -1, 2);
        game.Frames();
    };
    call();
    if (game[V(1)] != calls.Run()) return 1;
    Compare("100,000 calls", call, {{"Lua", [&] { calls.Run(); }}});

    events.resize(501);
    std::list<Tarnel::CommonEventRunner> runners;
    for (int i = 1; i <= 500; ++i) {
        events[i].condition = 2 | 2 << 4;
        events[i].conditionAddress = V(i);
        events[i].conditionValue = -1;
        runners.emplace_back(i);
    }
    Compare("500 idle parallel events",
            [&] {
                for (auto& runner : runners) runner.Refresh();
                for (auto& runner : runners) runner.RunFrame();
            },
            {});
    return RunComparisons(argc, argv);
}
