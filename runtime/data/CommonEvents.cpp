/*
 * Reads common events from files into the game's list, where the place of an event is its number,
 * and tests their conditions. LoadCommonEventFile changes the live list as it reads, while
 * AppendCommonEventFile reads its own kind of file completely before it puts the events in from a
 * given place on. Both go through ReadEvents, and CommonEventList::Resize then gives the numbers.
 * Neither renews the index of names, which stays as it was until IndexNames runs.
 */
#include "runtime/data/CommonEvents.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/Comparison.h"
#include "runtime/data/DataFile.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"

namespace Tarnel {

namespace {

constexpr size_t SmallestEvent = 29;     // bytes in the file
constexpr int32_t MaximumEvents = 10000; // variable addresses can't name more

void SkipTexts(DataReader& reader, int32_t count) {
    for (int32_t i = 0; i < count && reader.ok(); ++i) reader.SkipText();
}

// What the editor keeps about the arguments of an event. The player needs none of it.
void SkipArguments(DataReader& reader) {
    // Nothing is kept, but every length must be followed exactly, or the sections behind would be
    // read from the wrong place.
    SkipTexts(reader, reader.Count(4));
    reader.Skip(reader.Count(1));
    for (int32_t left = reader.Count(4); left > 0 && reader.ok(); --left) SkipTexts(reader, reader.Count(4));
    for (int32_t left = reader.Count(4); left > 0 && reader.ok(); --left) reader.Skip(reader.Count(4) * 4);
    reader.Skip(reader.Count(4) * 4);
}

// An event ends with sections that later editors added, each announced by the byte before it. Sets `unknown`
// when a byte says that there is more than we know.
void ReadSections(DataReader& reader, CommonEvent& event, bool& unknown) {
    // Returns true when another section follows. The meaning of a byte depends on its place: 0x90
    // behind the arguments announces the next section, but one step later it ends the event. Zero
    // is a failure, and other values only set `unknown`.
    const auto next = [&](uint8_t end, uint8_t more) {
        const uint8_t tag = reader.U8();
        if (tag == 0) reader.Fail();
        unknown |= tag != 0 && tag != end && tag != more;
        return tag == more;
    };
    const uint8_t first = reader.U8();
    if (first == 0) return reader.Fail();
    if (first == 0x8E) return;
    unknown |= first != 0x8F && first != 0x90;
    SkipArguments(reader);

    if (!next(0x8F, 0x90)) return;
    reader.Skip(4);
    SkipTexts(reader, 100);

    if (!next(0x90, 0x91)) return;
    reader.SkipText();

    if (!next(0x91, 0x92)) return;
    reader.SkipText();
    event.returnSelfIndex = reader.I32();
    // The byte is read before `ok` is asked, so data that break off here don't count as unknown.
    unknown |= reader.U8() != 0x92 && reader.ok();
}

CommonEvent ReadCommonEvent(DataReader& reader, bool& unknown) {
    CommonEvent event;
    if (reader.U8() == 0) reader.Fail();
    reader.Skip(4); // the event's number, which is its place in the list
    event.condition = reader.U8();
    event.conditionAddress = reader.I32();
    event.conditionValue = reader.I32();
    reader.Skip(2);
    event.name = reader.Text();
    event.commands = ReadCommandList(reader);
    const int32_t extraBytes = reader.Count(1);
    reader.Skip(extraBytes);
    if (extraBytes > 0) reader.SkipText();
    ReadSections(reader, event, unknown);
    return event;
}

// Returns the events that could be read completely.
std::vector<CommonEvent> ReadEvents(DataReader& reader, int32_t count) {
    std::vector<CommonEvent> events;
    events.reserve(count);
    bool unknown = false;
    while (std::ssize(events) < count) {
        CommonEvent event = ReadCommonEvent(reader, unknown);
        // An event that broke off is dropped; the ones before it stay.
        if (!reader.ok()) break;
        events.push_back(std::move(event));
    }
    if (unknown) {
        Platform::ShowMessage(
            Platform::DialogKind::Ok, GetMessageText("読み込み失敗"),
            GetMessageText("コモンイベントファイルの読み込みに失敗しました。\r\nデータのバージョンが違う可"
                           "能性があります、最新ツールでロードしてください。"));
    }
    return events;
}

// False when the file is damaged; the list then holds what could be read.
bool ReadCommonEventFile(DataReader& reader, CommonEventList& list) {
    const uint8_t version = reader.U8();
    if (version != 0x8F && version != 0x90 && version != 0xC9) return false;
    const int32_t count = reader.Count(SmallestEvent, MaximumEvents);
    list.events = ReadEvents(reader, count);
    // Numbers the events and fills up the places of those that couldn't be read: of 10 announced
    // and 7 read, 7 to 9 become empty events.
    list.Resize(count);
    const uint8_t end = reader.U8();
    return end == 0x8F || end == 0x90;
}

} // namespace

bool CommonEvent::TestCommonEventCondition() const {
    const int32_t address = RebaseCommonSelf(id, conditionAddress);
    // The upper four bits choose the comparison: 0x21 gives 2.
    return Compare(condition >> 4, Game().variables.GetIntVariable(address), conditionValue);
}

const CommonEvent* CommonEventList::Find(int32_t id) const {
    return id >= 0 && id < Count() ? &events[id] : nullptr;
}

void CommonEventList::EnsureNotEmpty() {
    if (events.empty()) Resize(1);
}

void CommonEventList::Resize(int32_t count) {
    events.resize(count);
    // Renumbers all events, not just new ones: Find takes the number for the place, and
    // TestCommonEventCondition works out its address with it.
    for (int32_t i = 0; i < count; ++i) events[i].id = i;
}

void CommonEventList::IndexNames() {
    appendedCommonEventFiles.clear();
    commonEventNameIndex.clear();
    // When several events share a name, the last one gets it.
    for (const CommonEvent& event : events)
        if (!event.name.empty()) commonEventNameIndex[event.name] = event.id;
}

bool LoadCommonEventFile(std::string_view name) {
    using enum Platform::DialogKind;
    const std::string path = DataFilePath(name);
    std::optional<DataFile> file = DataFile::Load(path, CommonEventHeader);
    if (!file) {
        Platform::ShowMessage(Ok, GetMessageText("読み込みエラー"),
                              GetMessageText("コモンイベントデータの読み込みに失敗しました"));
        return false;
    }
    if (!ReadCommonEventFile(file->reader, Game().commonEvents)) {
        const std::string_view text = GetMessageText("コモンイベントファイル \"%s\"が破損しています。");
        Platform::ShowMessage(Ok, "Error", ReRuv::FormatText(text, path));
        return false;
    }
    file->Verify();
    return true;
}

int32_t AppendCommonEventFile(const ReadablePath& path, int32_t firstEvent) {
    constexpr int32_t codePageMark = 0x030C386C, utf8Mark = 0x030C386D;
    const std::optional<std::vector<uint8_t>> file = ReadGameFile(path);
    if (!file || firstEvent < 0 || firstEvent > MaximumEvents) return -1;
    DataReader reader(*file);
    const int32_t mark = reader.I32();
    if (mark != codePageMark && mark != utf8Mark) return -1;
    if (mark == codePageMark) reader.codePage = Game().basicData.CodePage();

    // The limit shrinks with the start: from 9990 on there is room for 10 events, up to number
    // 9999.
    const int32_t count = reader.Count(SmallestEvent, MaximumEvents - firstEvent);
    std::vector<CommonEvent> events = ReadEvents(reader, count);
    // Until here the live list is untouched, so a broken file adds nothing. When the reader is
    // still fine, exactly `count` events were read.
    if (!reader.ok()) return -1;
    CommonEventList& list = Game().commonEvents;
    // The list can only grow here. With 50 events, a start of 60 and 5 new ones it gets 65 places,
    // and 50 to 59 stay empty.
    list.Resize(std::max(list.Count(), firstEvent + count));
    std::ranges::move(events, list.events.begin() + firstEvent);
    // The size stays the same; this is for the numbers, since ReadCommonEvent skips those in the
    // file and the moved events brought none.
    list.Resize(list.Count());
    return count;
}

} // namespace Tarnel
