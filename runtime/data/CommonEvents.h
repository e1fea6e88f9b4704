// Common events: the game's global scripts, called by number or name or started by their conditions.
#pragma once

#include "runtime/data/EventCommand.h"

#include <map>
#include <string_view>
#include <unordered_map>

namespace Tarnel {

class ReadablePath;

struct CommonEvent {
    int32_t id = 0; // its index in the list
    std::string name;
    // Low half: 0 none, 1 auto-run, 2 parallel while it holds, 3 parallel always. High half: comparison.
    uint8_t condition = 0x20;
    int32_t conditionAddress = 2000000;
    int32_t conditionValue = 0;
    SharedCommands commands = EmptyCommandList();
    int32_t returnSelfIndex = -1; // self variable that gives a call its return value; -1 none

    int TriggerKind() const { return condition & 15; }
    bool IsParallel() const { return TriggerKind() == 2 || TriggerKind() == 3; }
    bool TestCommonEventCondition() const; // reads the live variables
};

struct CommonEventList {
    std::vector<CommonEvent> events = std::vector<CommonEvent>(1);

    std::unordered_map<std::string, int32_t> commonEventNameIndex;        // a later event wins
    std::map<std::string, int32_t, std::less<>> appendedCommonEventFiles; // file name to its first event

    int Count() const { return static_cast<int>(events.size()); }
    const CommonEvent* Find(int32_t id) const; // null when there is none
    void EnsureNotEmpty();
    void Resize(int32_t count); // numbers the events anew
    void IndexNames();          // fills the index and forgets the appended files
};

// Reads "BasicData/CommonEvent.dat", or another such file of the data folder, into the live list. False after
// a message when it is missing or damaged; the list then holds the events that could be read.
bool LoadCommonEventFile(std::string_view name = "BasicData/CommonEvent.dat");

// Reads a ".common" file into the live list from an event number on and gives the number of events, or -1
// when the file is missing or damaged; the list is then as before.
int32_t AppendCommonEventFile(const ReadablePath& path, int32_t firstEvent);

} // namespace Tarnel
