/*
 * Sizes the tables of the game's own variables and finds the integer behind an address. `Reset`
 * builds the tables from the live system database and common events, and an address then goes
 * through `DecodeVariableAddress` to either a database cell or a cell in these tables. Blocks and
 * common event tables are looked up without growing, so a place outside them gives null; self
 * variables of map events make their own room on access. The pointers handed out lead straight
 * into the vectors, which is why the code takes care over when these may move and why a store has
 * a stamp that changes when its contents are replaced.
 */
#include "runtime/data/VariableStore.h"

#include "runtime/base/GameGlobals.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/Database.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr int BlockCount = 10; // each is as long as the database type that names its variables

} // namespace

// One counter serves all stores, so a number is never given twice. Copying goes through this
// constructor and assigning takes the number of a fresh temporary, so even a store copied from
// another gets a number of its own, and pointers remembered with an old number can be told to be
// stale.
StoreStamp::StoreStamp() {
    static uint64_t last = 0;
    number = ++last;
}

// Puts the store into the state that `LoadVariableStore` expects. The system database and the
// common events must be loaded before, as their counts are read here.
void VariableStore::Reset() {
    const Database& system = Game().systemDatabase;
    *this = {};
    // All ten blocks exist even when the database names no variables; they are then empty, and
    // `Cell` finds no place in them.
    variableBlocks.resize(BlockCount);
    // Block 0 takes its length from the type `VariableNamesType`, block 1 from the type after it,
    // and so on up to block 9. A negative data count is taken as 0, since a resize would turn it
    // into a huge size.
    if (system.GetDatabaseTypeCount() > VariableNamesType + 1)
        for (int block = 0; block < BlockCount; ++block)
            variableBlocks[block].resize(std::max(system.GetDatabaseDataCount(VariableNamesType + block), 0));
    // After the assignment above, which has emptied both tables, so every common event gets fresh
    // slots.
    MakeRoomForCommonEvents();
}

// Only adds at the end and never shrinks or clears, so it can be called again at any time without
// losing values. Should the outer vector move, the inner vectors are moved along with their
// buffers, so pointers to existing integers remain valid.
void VariableStore::MakeRoomForCommonEvents() {
    const size_t count = Game().commonEvents.Count();
    // The two tables are compared with the count separately, because a load can leave them with
    // different lengths.
    if (commonSelfInts.size() < count) commonSelfInts.resize(count, std::vector<int32_t>(CommonSelfIntCount));
    if (commonSelfStrings.size() < count)
        commonSelfStrings.resize(count, std::vector<std::string>(CommonSelfStringCount));
}

// Never makes room: a missing block, event or slot gives null. Expects an address from
// `DecodeVariableAddress`, whose owner and slot are not negative, as only the upper ends are
// checked.
int32_t* VariableStore::Cell(const VariableAddress& place) {
    const bool isSelf = place.kind == AddressKind::CommonSelf;
    // Reads as two cases: for a common event, slots 5 to 9 are refused because they are texts; for
    // anything else, only the kind `Variable` gets through. So 15,001,204 passes and 15,001,205
    // gives null, although `commonSelfInts` has an element 5 as well.
    if (isSelf ? IsStringSlot(place.slot) : place.kind != AddressKind::Variable) return nullptr;
    // Both tables have the same shape, owner first and slot second, so the lookup below serves
    // both.
    auto& tables = isSelf ? commonSelfInts : variableBlocks;
    // The owner has to be tested first, since the second test already indexes the table with it. A
    // block of 45 variables has slots 0 to 44, so 2,000,045 has no place in it.
    const bool exists = place.owner < std::ssize(tables) && place.slot < std::ssize(tables[place.owner]);
    return exists ? &tables[place.owner][place.slot] : nullptr;
}

// Uses only the owner and the slot of the address and doesn't look at its kind. New slots are 0,
// so the first access to an unused self variable finds 0, and even a mere read through here
// enlarges the tables.
int32_t* VariableStore::MapSelfCell(int32_t map, const VariableAddress& place) {
    // The -1 that `selfVariableMap` uses for the current map is no map here; the caller has to put
    // in the real number first.
    if (map < 0 || map >= MaximumMaps) return nullptr;
    // Growing the two outer levels may move the inner vectors, but each keeps its own buffer of
    // integers. Pointers to slots handed out before therefore survive, and only the innermost
    // vector needs care.
    if (map >= std::ssize(mapSelfVariables)) mapSelfVariables.resize(map + 1);
    auto& events = mapSelfVariables[map];
    if (place.owner >= std::ssize(events)) events.resize(place.owner + 1);
    std::vector<int32_t>& slots = events[place.owner];
    // Slots of a decoded address are 0 to 9, so once there is capacity for ten, the resize below
    // no longer moves the buffer. Without this, using slot 7 after slot 2 could leave a pointer to
    // slot 2 dangling.
    slots.reserve(MapSelfCount); // so that pointers into it stay valid
    // Grows just far enough: slot 3 of an unused event makes four slots. This keeps the list in a
    // save short.
    if (place.slot >= std::ssize(slots)) slots.resize(place.slot + 1);
    return &slots[place.slot];
}

// Serves addresses whose integer has a lasting place in memory. Texts, random numbers, system
// values and character values give null, and so do self variables of map events, since these also
// need a map.
int32_t* VariableStore::ResolveVariableAddress(int32_t address, int32_t runningCommonEvent) {
    // An address relative to the running common event is made absolute first: 1,600,020 in event
    // 12 becomes 15,001,220, slot 20 of event 12. With a running event of -1 it becomes
    // 14,999,920, which lies in a range without a kind and so ends as null.
    const VariableAddress place = DecodeVariableAddress(RebaseCommonSelf(runningCommonEvent, address));
    const auto cellOf = [&](Database& database) {
        return database.GetDatabaseIntCell(place.type, place.owner, place.slot);
    };
    switch (place.kind) {
    case AddressKind::UserCell: return cellOf(Game().userDatabase);
    case AddressKind::ChangeableCell: return cellOf(Game().changeableDatabase);
    case AddressKind::SystemCell: return cellOf(Game().systemDatabase);
    // Takes all the other kinds as well, not only variables; `Cell` itself turns away those that
    // it doesn't hold.
    default: return Cell(place);
    }
}

} // namespace Tarnel
