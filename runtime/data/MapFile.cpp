/*
 * Reads a map file into a shared, constant MapData and decides whether an event page's conditions
 * hold. LoadMapFile opens the file and hands its reader down from map to layers, events and pages,
 * each function taking its fields in exactly the file's order, so one read too many or too few
 * shifts everything behind it. Failure is kept in the reader: loops stop on it, and ReadMap
 * reports it at the end. A map that failed is dropped whole, after a message. The condition test
 * works later on the loaded pages and reads the live variables.
 */
#include "runtime/data/MapFile.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Comparison.h"
#include "runtime/data/DataFile.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr size_t SmallestEvent = 30, SmallestPage = 69; // bytes in the file

// The largest map without tiles. Its cells take no bytes in the file, so the file's size sets no limit.
constexpr int64_t MaximumEmptyCells = 1'000'000;

// Turns an address that means "this event" into one that names the event.
int32_t AddressOfEvent(int32_t address, int32_t eventId) {
    if (IsRunningMapSelf(address)) return MapSelfAddress(eventId, address % MapSelfCount);
    const VariableAddress place = DecodeVariableAddress(address);
    return place.kind == AddressKind::RunningEventValue ? EventValueAddress(eventId, place.slot) : address;
}

// A condition on a map event's self variable always means the page's own event, even when the address names
// another event.
int32_t TestedAddress(int32_t address, int32_t eventId) {
    // An address that names an event keeps its slot, the remainder by MapSelfCount, and only the
    // event is exchanged. Other addresses still go through AddressOfEvent, which resolves "this
    // event".
    const bool namesEvent = address >= FirstAddress && address < FirstRunningMapSelf;
    return namesEvent ? MapSelfAddress(eventId, address % MapSelfCount) : AddressOfEvent(address, eventId);
}

PageConditions ReadConditions(DataReader& reader) {
    PageConditions conditions;
    conditions.triggerKind = reader.U8();
    // The file groups conditions by field: four operators, then four addresses, then four values.
    for (uint8_t& operation : conditions.operators) operation = reader.U8();
    reader.Ints(conditions.addresses);
    reader.Ints(conditions.values);
    return conditions;
}

// `bytes` brings the defaults. Stored bytes replace them from the front, and defaults beyond the
// stored length remain: one stored byte over {0, 0, 0} changes the first and keeps three entries,
// while five stored bytes make the list five long.
std::vector<uint8_t> ReadExtraBytes(DataReader& reader, std::vector<uint8_t> bytes) {
    const std::span<const uint8_t> stored = reader.Bytes(reader.Count(1));
    bytes.resize(std::max(bytes.size(), stored.size()));
    std::copy(stored.begin(), stored.end(), bytes.begin());
    return bytes;
}

EventPage ReadPage(DataReader& reader) {
    EventPage page;
    reader.Skip(1);
    page.number = reader.I32();
    page.graphicFile = reader.Text();
    for (uint8_t* value : {&page.direction, &page.pattern, &page.opacity, &page.displayMode})
        *value = reader.U8();
    page.conditions = ReadConditions(reader);
    ReadMoveRoute(reader, page.route);
    page.commands = ReadCommandList(reader);
    page.extraBytes = ReadExtraBytes(reader, std::move(page.extraBytes));
    reader.Skip(1);
    return page;
}

MapEvent ReadEvent(DataReader& reader) {
    MapEvent event;
    reader.Skip(1 + 4);
    event.id = reader.I32();
    event.name = reader.Text();
    event.x = reader.I32();
    event.y = reader.I32();
    const int32_t pageCount = std::max(reader.I32(), 0);
    reader.Skip(reader.Count(1));
    // An event has at least one page. With a count of 0 or less the default page stays, and the
    // loop below, which runs by the count, reads nothing into it.
    event.pages.resize(std::max(reader.CheckCount(pageCount, SmallestPage), 1));
    for (int32_t i = 0; i < pageCount && reader.ok(); ++i) event.pages[i] = ReadPage(reader);
    reader.Skip(1);
    return event;
}

void ReadLayers(DataReader& reader, MapData& map) {
    // Looks ahead on a copy, because the number here is either the mark -1 for a map without tiles
    // or already the first tile. Only the mark is consumed; a tile must remain for the layers.
    DataReader ahead = reader;
    const bool isEmpty = ahead.I32() == -1;
    if (isEmpty) reader = ahead;

    // The size is tested before the layers are allocated, in 64 bits so that a damaged width and
    // height cannot overflow. Three layers of 4 bytes per cell must still fit in the file: 20 x 15
    // tiles are 300 cells and need 3600 bytes.
    const int64_t cells = int64_t(map.header.width) * map.header.height;
    const int64_t mostCells = isEmpty ? MaximumEmptyCells : reader.Remaining() / (3 * sizeof(int32_t));
    if (map.header.width < 1 || map.header.height < 1 || cells > mostCells) return reader.Fail();
    for (std::vector<int32_t>& layer : map.layers) {
        layer.assign(cells, NoTile);
        if (!isEmpty) reader.Ints(layer);
    }
}

// False when the bytes are no map.
bool ReadMap(DataReader& reader, MapData& map) {
    reader.Skip(4);
    const uint8_t format = reader.U8();
    if (format != 'e' && format != 'f') return false;

    map.header.name = reader.Text();
    map.header.tileSetIndex = reader.I32();
    map.header.width = reader.I32();
    map.header.height = reader.I32();
    // The event count lies before the tiles, the events themselves behind them.
    const int32_t eventCount = reader.Count(SmallestEvent);
    ReadLayers(reader, map);
    for (int32_t i = 0; i < eventCount && reader.ok(); ++i) map.events.push_back(ReadEvent(reader));
    // Keeps the ascending order that MapData promises; events that share an ID stay in file order.
    std::ranges::stable_sort(map.events, {}, &MapEvent::id);
    reader.Skip(1);
    return reader.ok();
}

} // namespace

bool PageConditions::TestPageConditions(int32_t eventId) const {
    VariableStore& variables = Game().variables;
    // Stops at the first operator whose bit 0 is off, so later conditions are ignored even if in
    // use, and a page whose first one is off passes. 0x21 is in use with comparison 2; the default
    // 0x20 is the same comparison switched off.
    for (size_t i = 0; i < operators.size() && operators[i] & 1; ++i) {
        const int32_t left = variables.GetIntVariable(TestedAddress(addresses[i], eventId));
        const int32_t right = variables.GetIntVariable(AddressOfEvent(values[i], eventId));
        if (!Compare(operators[i] >> 4, left, right)) return false;
    }
    return true;
}

std::shared_ptr<const MapData> LoadMapFile(std::string_view name) {
    using enum Platform::DialogKind;
    const std::string path = DataFilePath(name);
    std::optional<DataFile> file;
    if (!name.empty()) file = DataFile::Load(path, MapFileHeader);
    if (!file) {
        const std::string_view text =
            name.empty() ? GetMessageText("マップファイル名が設定されていないマップに移動しようとしました。")
                         : GetMessageText("マップファイル %s がありません");
        Platform::ShowMessage(OkCancel, GetMessageText("読み込みエラー"), ReRuv::FormatText(text, path));
        return nullptr;
    }
    auto map = std::make_shared<MapData>();
    if (!ReadMap(file->reader, *map)) {
        const std::string_view text = GetMessageText(
            "エラー：マップデータ %s が破損しているか、\r\nマップファイル形式ではありません。");
        Platform::ShowMessage(Ok, GetMessageText("マップ移動エラー"), ReRuv::FormatText(text, name));
        return nullptr;
    }
    file->Verify();
    return map;
}

} // namespace Tarnel
