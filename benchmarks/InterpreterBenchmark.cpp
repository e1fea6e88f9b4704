// Event scripts next to Lua: the same loop of variable operations and branches, calls, and database cells.
// Game variables lie in tables that every script sees, so Lua's come both as elements of a table and as
// locals. Then what it costs in each frame to keep five hundred parallel events that do not run.
#include "benchmarks/Comparison.h"

#include "runtime/data/Database.h"
#include "tests/runtime/interpreter/ScriptRunner.h"

#include <lua.hpp>

#include <cstdlib>

namespace {

using namespace Authoring;
using namespace TestSupport;

// Each timed script is a command list for the game's interpreter with a Lua twin that does the
// same arithmetic. main runs the lists as common events or as the page of a map event, compares
// one result of each side, and only then hands the pair to Compare. The timed scripts reset their
// variables at the start, so a repeated run ends with the same result. Passes stands as a plain
// 100000 or 100 in the Lua texts, so a change has to be made on both sides.
constexpr int Passes = 100'000;

// The first pass gives V1 = 3, V2 = 3 and V3 = 1, the second 6, 10 and 2. V1 + V3 stays within
// 400,000, so V2 reaches at most 1,400,000 before a single subtraction brings it back under the
// limit.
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

// Calls a common event in a loop: it takes two numbers and returns their sum.
CommandList Calls() {
    // The event called is events[1] in main, so the order of the lists there matters. V1 is both
    // the first argument and the target of the result: it grows by 3 in each pass and ends at
    // 300,000.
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

// A hundred times over a thousand entries: one item is read, another one written.
CommandList Cells() {
    // Item 0 holds 1 in each entry and is never written, so V2 ends at 100 * 1,000 = 100,000 in
    // each run, although item 1 keeps what the run before left there.
    return {
        Set(0, V(2), 0),
        Command(0, {179, Passes / 1000}),
        Set(1, V(1), 0),
        Command(1, {179, 1000}),
        Command(2, {250, 0, V(1), 0, 1 << 12 | 1 << 4, V(2)}), // V2 += item 0 of entry V1
        Command(2, {250, 0, V(1), 1, 0, V(2)}),
        Add(2, V(1), 1),
        Command(1, {498}),
        Command(0, {498}),
    };
}

// The outer db is a global of the Lua state: the first run builds it and later ones find it, just
// as main fills the game's database once. Entries count from 1 here, but from 0 in Cells.
constexpr const char* CellsInLua = R"(
    if not db then
        db = {{}}
        for entry = 1, 1000 do db[1][entry] = {1, 1} end
    end
    local db, v = db, {0, 0}
    for i = 1, 100 do
        v[1] = 1
        for j = 1, 1000 do
            v[2] = v[2] + db[1][v[1]][1]
            db[1][v[1]][2] = v[2]
            v[1] = v[1] + 1
        end
    end
    return v[2])";

// Keeps the compiled script at index 1 of the stack for as long as it lives, so that Run executes
// without parsing. No standard library is opened, so a script can use the bare language only.
class Lua {
public:
    explicit Lua(const char* script) : state(luaL_newstate()) {
        if (luaL_loadstring(state, script) != LUA_OK) std::abort();
    }
    ~Lua() { lua_close(state); }

    int32_t Run() {
        // lua_pcall takes the function off the stack, so it gets a copy and the original stays for
        // the next run.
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
    ScriptRunner game({Loop(), {Command(0, {121, Self(20), Self(0), Self(1), 0})}, Calls(), Cells()});
    auto& events = Game().commonEvents.events;
    // The script above puts its sum into Self(20), so the call has to return that one.
    events[1].returnSelfIndex = 20;
    Game().changeableDatabase.types = {{.itemCodes = {1000, 1001},
                                        .intCount = 2,
                                        .stringCount = 0,
                                        .dataCount = 1000,
                                        .ints = std::vector(2000, 1)}};
    // Looks the event up at each run, so resizing the list further down cannot leave it with an
    // old address. The number is copied because the parameter is gone by then.
    const auto inCommonEvent = [&](int number) {
        return [&, number] {
            StartInterpreter(Game().interpreter, events[number].commands, -1, number);
            game.Frames();
        };
    };
    const auto inMapEvent = [&](CommandList commands) {
        return [&, page = Script(std::move(commands))] {
            StartInterpreter(Game().interpreter, page, 0, -1);
            game.Frames();
        };
    };

    Lua table(LoopWithTable), locals(LoopWithLocals), calls(CallsInLua), cells(CellsInLua);
    const auto compare = [&](const char* name, std::function<void()> ours, int32_t result,
                             std::vector<std::pair<const char*, Lua*>> peers) {
        std::vector<Contender> contenders;
        // Has to come first: it fills the game variable that is checked against each peer.
        ours();
        for (const auto& [title, lua] : peers) {
            if (game[result] != lua->Run()) std::abort(); // both must compute the same result
            contenders.push_back({title, [lua = lua] { lua->Run(); }});
        }
        Compare(name, ours, contenders);
    };
    compare("loop in a common event", inCommonEvent(0), V(2),
            {{"Lua table", &table}, {"Lua locals", &locals}});
    compare("loop in a map event", inMapEvent(Loop()), V(2), {{"Lua table", &table}});
    compare("100,000 calls", inCommonEvent(2), V(1), {{"Lua", &calls}});
    compare("database in a common event", inCommonEvent(3), V(2), {{"Lua", &cells}});
    compare("database in a map event", inMapEvent(Cells()), V(2), {{"Lua", &cells}});

    // Keeps the four scripts and adds events without commands, so that numbers 1 to 500 exist.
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
