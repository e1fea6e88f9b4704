// Saving and loading games. A save is named by a base ("Save/SaveData")
// and a number: 3 is "Save/SaveData03.sav", 0 the base itself. What was read or changed stays in memory, so
// that scripts can look into many saves and change one many times in a frame.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace Tarnel {

struct GameState;

// The saves that were touched since the last return to the title or load.
class SaveSlotCache {
public:
    SaveSlotCache();
    ~SaveSlotCache();
    SaveSlotCache(const SaveSlotCache&) = delete;

    void Clear();                            // forgets all but the changes that are not written yet
    void MarkDirty(const std::string& path); // of a slot that holds a game
    void ClearDirty(const std::string& path);

    struct Slot {
        Slot();
        ~Slot();
        std::unique_ptr<GameState> game; // null: the file is missing or damaged
        bool missing = false;            // there was no file when it was looked for
        bool dirty = false;              // newer than the file
        bool refusedWrite = false;       // the player knows that the file takes no values
        int64_t nextTry = 0;             // when a failed write is tried again; in nanoseconds
    };
    // What a name stands for, if it was read before and no file has changed since.
    const Slot* FindRead(int32_t slot, const std::string& base);

    std::map<std::string, Slot> slots;                            // by the path that the name stands for
    std::map<std::pair<int32_t, std::string>, std::string> paths; // of the names that were read
    uint64_t changesAtPaths = 0;                                  // `Platform::FileChangeCount`
    std::unique_ptr<GameState> preparedLoad; // takes the place of the running game when the frame ends
    int32_t preparedSlot = 0;
};

// False after a message. The old file stays whole until the new one is safe. While a replay is played back
// nothing is saved and the answer is true.
bool SaveGame(int32_t slot, const std::string& base);

// Reads and checks a save without touching the running game. False: missing, or refused after a message.
bool PrepareLoad(int32_t slot, const std::string& base);

// Returns to the title and plays the recording that a save holds.
bool LoadReplay(int32_t slot, const std::string& base);

// A save as the cache holds it, read when it is asked for the first time. Null when it is missing or can't be
// used.
GameState* SaveToRead(int32_t slot, const std::string& base);
// The same, to be written with the next flush. One that is missing begins with a new game. Null, after a
// report, for a file that can't be read as a save: it may be of use to somebody else.
GameState* SaveToChange(int32_t slot, const std::string& base);

// Writes the saves that changed. What could not be written is tried again, at most once a second, also
// after a load or a return to the title.
void FlushSaveSlotCache();
void FlushSaveSlotCacheAtExit(); // the last try: one message names what is lost

} // namespace Tarnel
