// Compares the fast form of common events with the standard one, and checks what prepared lists must notice.
#include "runtime/base/DebugText.h"
#include "runtime/base/GameRandom.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseNames.h"
#include "tests/runtime/interpreter/RandomLists.h"

namespace Tarnel {
namespace {

using namespace TestSupport;

constexpr int32_t MapSelf = 1'100'000, ChangeableCell = 1'100'000'001;

// Both databases get one type with three rows of two numbers. Row 1, named "zero", begins with a 0
// that serves as divisor in the next test. The names must be indexed after they are set, or a
// lookup by name would not find them.
void FillDatabases() {
    for (Database* database : {&Game().changeableDatabase, &Game().userDatabase}) {
        database->types = {{.itemCodes = {1000, 1001},
                            .intCount = 2,
                            .stringCount = 0,
                            .dataCount = 3,
                            .ints = {1, 2, 0, 4, 5, 6}}};
        database->definitions = {
            {.dataNames = {"a", "zero", "c"}, .itemNames = {"x", "y"}, .itemDefaults = {7, 8}}};
    }
    IndexDatabaseNames();
}

TEST(Forms, DifferWhereTheyMust) {
    constexpr int32_t RemainderByUserCell = 1 << 12 | 2 << 8 | 5 << 4;
    // Multiplying 100,000 by itself gives 10,000,000,000: the standard form stops at
    // 2,000,000,000, the fast one keeps the low 32 bits, 1,410,065,408. An added 4 in the flags
    // makes both stop. The direction of (3, -4) is 306.87 degrees, so in tenths it is rounded to
    // 3069 or cut to 3068. A remainder by 0 gives 0 or 1.
    const struct {
        EventCommand command;
        int32_t target, before, standard, fast;
    } cases[] = {
        {Command(0, {121, V(1), 100'000, 100'000, 2 << 12}), V(1), 0, 2'000'000'000, 1'410'065'408},
        {Command(0, {121, V(1), 100'000, 100'000, 2 << 12 | 8 << 8}), V(1), 0, 2'000'000'000, 1'410'065'408},
        {Command(0, {121, V(1), 100'000, 100'000, 2 << 12 | 4}), V(1), 0, 2'000'000'000, 2'000'000'000},
        {Command(0, {121, V(1), 100'000, 1, 3 << 12 | 1 << 8}), V(1), 2'000'000'000, 2'000'000'000,
         2'000'100'000},
        {Command(0, {121, V(1), 3, -4, 9 << 8}), V(1), 0, 3069, 3068},
        {Command(0, {121, V(1), -1, 0, 4 << 8}), V(1), INT32_MIN, INT32_MIN, INT32_MIN},
        {Command(0, {121, ChangeableCell, 100'000, 100'000, 2 << 12}), ChangeableCell, 0, 2'000'000'000,
         1'410'065'408},
        {Command(0, {250, 0, 1, 0, RemainderByUserCell, V(1)}), V(1), 9, 0, 1},
        {Command(0, {250, 0, 0, 0, RemainderByUserCell | 0x20000, V(1)}, {"", "", "zero", ""}), V(1), 9, 0,
         1},
    };
    for (const auto& test : cases)
        for (const bool fast : {false, true}) {
            ScriptRunner game({{test.command}});
            FillDatabases();
            // The start value matters for commands that combine with the target, such as the
            // remainder, which begins with 9.
            Game().variables.SetIntVariable(test.target, test.before);
            game.Start(fast);
            game.Frames();
            EXPECT_EQ(game[test.target], fast ? test.fast : test.standard) << &test - cases;
        }
}

// Commands that write a watched variable run unprepared, so all three ways to run a list are compared.
TEST(Forms, RandomListsGiveTheSameElsewhere) {
    enum Form { Watched, Standard, Fast };
    // Lists and game randomness both follow from the seed, so runs with equal seeds differ only in
    // the form.
    const auto run = [](uint32_t seed, Form form) {
        RandomLists random(seed, false);
        std::vector<CommandList> lists;
        for (int event = 0; event < RandomLists::EventCount; ++event) lists.push_back(random.Make(event));
        ScriptRunner game(lists);
        FillDatabases();
        SetGameRandomSeed(seed + 1);
        Scripts().lists.fastFormAllowed = form == Fast;
        for (int i = 0; form == Watched && i < RandomLists::VariableCount; ++i)
            Game().debugText.valWatchList[V(i)] = 1;
        for (CommonEvent& event : Game().commonEvents.events) event.returnSelfIndex = 1;
        Game().map.mapId = 1;
        StartInterpreter(Game().interpreter, Game().commonEvents.events[0].commands, 3, 0);
        game.Frames(20);
        const VariableStore& variables = Game().variables;
        // The random seed is compared too, so a form that draws one number more or less is noticed
        // even when no variable shows it.
        return std::tuple(variables.variableBlocks[0], variables.commonSelfInts,
                          Game().changeableDatabase.types[0].ints, GameRandomSeed());
    };
    for (uint32_t seed = 0; seed < 200; ++seed) {
        const auto expected = run(seed, Watched);
        ASSERT_TRUE(run(seed, Standard) == expected) << seed;
        ASSERT_TRUE(run(seed, Fast) == expected) << seed;
    }
}

// The faulty command has index 2 and takes its row from V1, which is -1. The 103 before it must
// still be counted in both forms, or the report would name the wrong place.
TEST(Forms, AReportNamesItsLine) {
    ScriptRunner game({{Set(0, V(1), -1), Command(0, {103}), Command(0, {250, 0, V(1), 0, 0, 5})}});
    FillDatabases();
    std::string place;
    Game().standIn.takeReport = [&](const std::string&, const std::string& line2, const std::string&) {
        place = line2;
    };
    for (const bool fast : {false, true}) {
        place.clear();
        game.Start(fast);
        game.Frames();
        EXPECT_NE(place.find(" 2]"), std::string::npos) << place;
    }
}

// The store is replaced during the wait. A prepared list that kept an address into the old one
// would add its 1 there, and V1 would stay 10 instead of becoming 11.
TEST(PreparedLists, FollowTheVariablesWhenTheyAreReplaced) {
    ScriptRunner game({{Add(0, V(1), 1), Command(0, {180, 1}), Add(0, V(1), 1)}});
    game.Start();
    game.Frames();
    VariableStore loaded = Game().variables;
    loaded.variableBlocks[0][1] = 10;
    Game().variables = std::move(loaded);
    game.Frames();
    EXPECT_EQ(game[V(1)], 11);
}

TEST(PreparedLists, MeanTheSelfVariablesOfWhoeverRunsThem) {
    ScriptRunner game;
    const SharedCommands page =
        Script({Add(0, MapSelf + 1, 1), Command(0, {122, MapSelf + 9, 0}, {"5"}), Add(0, MapSelf + 1, 1)});
    // One shared list is run by several owners and adds 2 per run. Event 3 of map 1 runs first and
    // last, giving 4; its namesake on map 2 must not count. The last run also leaves map 1
    // current, which the reads below depend on.
    for (const auto& [map, event] : {std::pair{1, 3}, {1, 4}, {2, 3}, {1, 3}}) {
        Game().map.mapId = map;
        StartInterpreter(Game().interpreter, page, event, -1);
        game.Frames();
    }
    EXPECT_EQ(game[MapSelfAddress(3, 1)], 4);
    EXPECT_EQ(game[MapSelfAddress(4, 1)], 2);
}

// The watch begins in the middle of a list that is already running, so the write after it must
// notice the change, while the 41 written before leaves no trace.
TEST(PreparedLists, TraceAVariableFromTheMomentItIsWatched) {
    ScriptRunner game;
    Game().debugText.open = true;
    game.Run({Set(0, V(1), 41), Command(0, {106}, {"ValWatch:ON=2000001"}), Set(0, V(1), 42)});
    EXPECT_EQ(Game().debugText.Text().find("2000001 = 41"), std::string::npos);
    EXPECT_NE(Game().debugText.Text().find("2000001 = 42"), std::string::npos);
}

} // namespace
} // namespace Tarnel
