/*
 * Writes the variables of a store into a save and reads them back. Both directions go through the
 * same sequence: random seed, self variables of map events, variable blocks, string variables,
 * then the integers and the texts of the common events as two separate lists. Nothing in the data
 * marks where a part begins, so a change to the order or to the width of a count on one side must
 * be made on the other as well. Loading keeps the larger of the size that the store already has
 * and the size in the save for blocks and string variables, and fills what the save lacks with 0
 * or empty texts. A failed read is remembered by the reader and reported once, at the end.
 */
#include "runtime/data/VariableSection.h"

#include "runtime/base/TextConversion.h"
#include "runtime/data/SaveStream.h"
#include "runtime/data/VariableStore.h"

#include <algorithm>

namespace Tarnel {

namespace {

// Applied only when writing, by `WriteText`; a longer text that is already in a save is read as it
// stands.
constexpr size_t LongestText = 32'000; // bytes that a save keeps
// Upper limits that are handed to `reader.Count` for the outer lists. 10,000 common events match
// the owners 0 to 9999 that a decoded self variable address can have.
constexpr int32_t MaximumBlocks = 9999, MaximumCommonEvents = 10'000;
constexpr int WideLengthVersion = 111; // older saves have text lengths in 16 bits
// Two bytes are the 16-bit length of the older saves. The newer 32-bit length takes more, so the
// same lower bound holds for both.
constexpr size_t SmallestText = 2;     // bytes of an empty text without its closing zero

// Some counts are a single byte; the lists behind them hold at most 100 entries.
template <class List>
std::span<const typename List::value_type> ForByteCount(SaveWriter& writer, const List& list) {
    // The count that is written and the span that is returned come from the same number, so the
    // bytes that follow match the count. A list of 300 entries would be saved as its first 255;
    // without the limit the cast below would turn 300 into 44, and the reader would lose its
    // place.
    const size_t count = std::min<size_t>(list.size(), UINT8_MAX);
    // Writing the count is a side effect of building the span. Callers pass the result straight to
    // `Ints` or loop over it, so the count lands in the save before the values.
    writer.U8(static_cast<uint8_t>(count));
    // The span points into the caller's list and copies nothing, so the list must outlive it and
    // must not grow meanwhile.
    return {list.data(), count};
}

// Writes the 32-bit length in every case, so a save made with this must carry version 111 or
// higher, or `ReadText` would take the length for a 16-bit one.
void WriteText(SaveWriter& writer, const std::string& text) { writer.Text32(Utf8Prefix(text, LongestText)); }
// Version 110 still takes the 16-bit branch, 111 the other one. Every text of this section must be
// read through here, since one wrong length width shifts all that follows.
std::string ReadText(SaveReader& reader) {
    return reader.version < WideLengthVersion ? reader.Text16() : reader.Text32();
}

// Three nested lists: maps, their events, the slots of each event. The sizes are taken from the
// save alone, not from today's maps, because `MapSelfCell` makes room for missing entries when
// they are used.
void ReadMapSelfVariables(SaveReader& reader, VariableStore& store) {
    // The numbers given to the count calls are the fewest bytes that an entry takes in the save: a
    // map has at least the 4 bytes of its event count, an event at least the single byte of its
    // slot count, a slot exactly 4. They must follow any change to the layout in
    // `SaveVariableStore`. Assigning instead of resizing drops all self variables that the store
    // held before.
    store.mapSelfVariables.assign(reader.Count(4), {});
    for (auto& events : store.mapSelfVariables) {
        events.resize(reader.Count(1));
        for (auto& slots : events) {
            // May be fewer than the ten slots of an event, since slots are only added up to the
            // highest one used. An event that used slot 3 alone has four of them.
            slots.resize(reader.Count8(4));
            reader.Ints(slots);
        }
    }
}

// Entries that the game has but the save lacks become 0 or empty.
template <class List, class ReadEntry>
void ReadIntoTable(SaveReader& reader, List& table, ReadEntry readEntry) {
    // Works on a table that already has the size that the game wants. With 50 entries in the table
    // and 30 in the save, the table keeps 50, of which the last 20 are empty; with 60 in the save
    // it grows to 60.
    const int32_t count = reader.Count(SmallestText);
    // Assigning also clears the entries that the save doesn't reach, so no value from before the
    // load shows through.
    table.assign(std::max<size_t>(table.size(), count), {});
    // Stops at the first damaged entry, so a broken save doesn't run through the rest of a long
    // list. The entries not yet read stay empty.
    for (int32_t i = 0; i < count && reader.ok(); ++i) table[i] = readEntry();
}

// One list for each common event.
template <class Table, class ReadEntries>
void ReadCommonSelf(SaveReader& reader, std::vector<Table>& tables, size_t size, ReadEntries readEntries) {
    // The 1 is the count byte that each event has at least, even when its list is empty.
    const int32_t count = reader.Count(1, MaximumCommonEvents);
    // The number of lists is that of the save, even if the game has more common events by now;
    // `LoadVariableStore` adds the others afterwards. Building each list at full size first means
    // that those behind a damaged one still have their slots.
    tables.assign(count, Table(size));
    for (int32_t i = 0; i < count && reader.ok(); ++i) {
        // Used for integers and texts alike. An integer takes 4 bytes, so the bound of 2 is looser
        // for it but still true.
        const int32_t stored = reader.Count8(SmallestText);
        // At least `size` entries, whatever the save says. If it holds 5 integers for an event,
        // these fill slots 0 to 4 and slots 5 to 99 are 0. A longer stored list is kept whole.
        tables[i].assign(std::max<size_t>(stored, size), {});
        // `readEntries` must consume exactly `stored` entries and not the whole table, or the next
        // event would begin at the wrong byte.
        readEntries(tables[i], stored);
    }
}

} // namespace

// Only reads the store. The outer lists have 32-bit counts, while the slots of one event have a
// single byte, written by `ForByteCount`. `LoadVariableStore` has to mirror each step.
void SaveVariableStore(SaveWriter& writer, const VariableStore& store, uint32_t randomSeed) {
    const auto writeCount = [&writer](const auto& list) { writer.I32(static_cast<int32_t>(list.size())); };
    writer.U32(randomSeed);
    writeCount(store.mapSelfVariables);
    for (const auto& events : store.mapSelfVariables) {
        writeCount(events);
        for (const auto& slots : events) writer.Ints(ForByteCount(writer, slots));
    }
    // A block can be far longer than 255 variables, as its addresses run to slot 99,999, so its
    // length is a 32-bit count too.
    writeCount(store.variableBlocks);
    for (const auto& block : store.variableBlocks) {
        writeCount(block);
        writer.Ints(block);
    }
    writeCount(store.stringVariables);
    for (const std::string& text : store.stringVariables) WriteText(writer, text);
    // Integers and texts of the common events are two full passes over the events, each with its
    // own count, not pairs for each event.
    writeCount(store.commonSelfInts);
    // The 100 integers include slots 5 to 9, which scripts reach as texts. They are saved anyway,
    // so that the position in the list stays equal to the slot.
    for (const auto& variables : store.commonSelfInts) writer.Ints(ForByteCount(writer, variables));
    writeCount(store.commonSelfStrings);
    for (const auto& texts : store.commonSelfStrings)
        for (const std::string& text : ForByteCount(writer, texts)) WriteText(writer, text);
}

// Expects a store that already has the sizes of the game, as after `Reset`, since those sizes
// decide how much is kept beyond what the save holds. The parts are stored as they are read, so
// when the result is false the old values are already gone and the store is only partly filled.
bool LoadVariableStore(SaveReader& reader, VariableStore& store, uint32_t& randomSeed) {
    // Goes to the caller and not into the store, so a load that is not for the live game can
    // ignore it.
    randomSeed = reader.U32();
    ReadMapSelfVariables(reader, store);

    // Resizing and not assigning: the blocks that stay keep their present length, which the loop
    // below needs to know. Each block takes at least the 4 bytes of its count.
    store.variableBlocks.resize(reader.Count(4, MaximumBlocks));
    for (auto& block : store.variableBlocks) {
        const int32_t count = reader.Count(4);
        // The longer of the two lengths wins. If the game now has 200 variables in a block and the
        // save holds 150, the last 50 are 0; if the save holds 300, all 300 are kept.
        block.assign(std::max<size_t>(block.size(), count), 0);
        // Only the first `count` elements come from the save. Reading the whole block would eat
        // into the bytes of the next one whenever the block is longer than the stored part.
        reader.Ints(std::span(block).first(count));
    }
    ReadIntoTable(reader, store.stringVariables, [&] { return ReadText(reader); });
    // Must come before the texts, in the order of `SaveVariableStore`. The span is cut to the
    // stored number for the same reason as in the blocks.
    ReadCommonSelf(reader, store.commonSelfInts, CommonSelfIntCount,
                   [&](auto& variables, int32_t count) { reader.Ints(std::span(variables).first(count)); });
    // Here the stored number counts texts, normally 5 for each event, and each is read at the
    // length width of the save's version.
    ReadCommonSelf(reader, store.commonSelfStrings, CommonSelfStringCount, [&](auto& texts, int32_t count) {
        for (int32_t i = 0; i < count; ++i) texts[i] = ReadText(reader);
    });
    // Has to follow both lists, because reading them sets their number to that of the save. With
    // 80 events in the save and 90 in the game, events 80 to 89 get their zeros and empty texts
    // here.
    store.MakeRoomForCommonEvents(); // for events that were added after the save was made
    // The one place where damage in any of the parts above becomes visible to the caller.
    return reader.ok();
}

} // namespace Tarnel
