/*
 * Measures loading three large databases, reading numbers from the variable store and reading
 * single values out of save files, each next to a bare form of the same work. The main function
 * first writes a game with large tables, loads it and resets the store, since the later steps read
 * from that state. The 99 saves are written before anything is timed. The timed functions refer to
 * local variables of main, so these have to live until RunComparisons returns.
 */
#include "benchmarks/Comparison.h"
#include "platform/system/Files.h"
#include "runtime/data/Database.h"
#include "runtime/data/DatabaseFiles.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/saves/SaveValues.h"
#include "tests/support/TestGame.h"

using namespace Authoring;
using namespace TestSupport;

namespace {

constexpr int32_t VariableCount = 1000;

std::vector<Table> LargeTables() {
    Table table{"Table",
                {{"A", 1}, {"B", 2}, {"C", 3}, {"D", 4}, {"Name", "Potion"}, {"Text", "Heals a little"}}};
    for (int row = 0; row < 1000; ++row) table.rows.push_back({"Entry " + std::to_string(row)});
    // A hundred copies of one table of 1000 rows, so 100,000 rows for each database that gets
    // them.
    return std::vector<Table>(100, table);
}

void ReadDatabaseFiles(const std::string& folder) {
    for (const char* name : {"SysDataBase", "DataBase", "CDataBase"})
        for (const char* extension : {".dat", ".project"})
            benchmark::DoNotOptimize(Platform::ReadWholeFile(folder + "BasicData/" + name + extension));
}

} // namespace

int main(int argc, char** argv) {
    TestGame test;
    GameWriter written;
    written.system[Variables].rows.resize(VariableCount);
    written.user = written.changeable = LargeTables();
    const std::vector<Table> more = LargeTables();
    // Appends behind the tables that the system database has already, which keep their places.
    // Leaving out the first SystemTableCount large tables makes up for those.
    written.system.insert(written.system.end(), more.begin() + SystemTableCount, more.end());
    if (!test.Write(written)) return 1;
    Tarnel::LoadDatabases();
    Tarnel::VariableStore& store = test.game.variables;
    store.Reset();

    Compare("load three databases", [] { Tarnel::LoadDatabases(); },
            {{"read their files", [&] { ReadDatabaseFiles(test.game.values.dataFolderPath); }}});

    const std::vector<int32_t> plain(VariableCount, 1);
    // Returns a function that sums 1000 values at evenly spaced addresses. With step 100 it reads
    // 1,000,000,000, then 1,000,000,100 and so on to 1,000,099,900. The address and step are
    // captured by value because they are gone once readAll returns.
    const auto readAll = [&store](int32_t firstAddress, int32_t step) {
        return [&store, firstAddress, step] {
            int32_t sum = 0;
            for (int32_t i = 0; i < VariableCount; ++i) sum += store.GetIntVariable(firstAddress + i * step);
            benchmark::DoNotOptimize(sum);
        };
    };
    const auto readVector = [&plain] {
        int32_t sum = 0;
        for (int32_t i = 0; i < VariableCount; ++i) {
            sum += plain[i];
            // Inside the loop on purpose: it forces the sum to be formed one element at a time.
            // Otherwise the compiler could add many elements at once, or work the sum out only
            // once.
            benchmark::DoNotOptimize(sum);
        }
    };
    Compare("read 1000 variables", readAll(2'000'000, 1), {{"a plain list", readVector}});
    Compare("read 1000 database cells", readAll(1'000'000'000, 100), {{"a plain list", readVector}});

    const std::string saves = "Save/SaveData"; // a menu of saves shows some values of each
    for (int slot = 1; slot <= 99; ++slot)
        if (!Tarnel::SaveGame(slot, saves)) return 1;
    Compare("read 5 values of each of 99 saves",
            [&] {
                for (int slot = 1; slot <= 99; ++slot)
                    for (int32_t i = 0; i < 5; ++i)
                        benchmark::DoNotOptimize(Tarnel::ReadSaveDataValue(slot, 2'000'000 + i, saves));
            },
            {{"only look for their files", [&] {
                  // Builds the name with two digits, so slot 7 is looked for as
                  // Save/SaveData07.sav.
                  for (int slot = 1; slot <= 99; ++slot)
                      benchmark::DoNotOptimize(Platform::FileExists(saves + (slot < 10 ? "0" : "") +
                                                                    std::to_string(slot) + ".sav"));
              }}});
    return RunComparisons(argc, argv);
}
