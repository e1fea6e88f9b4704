// Saving and loading games. A save is named by a base path and a slot: "Save/SaveData" and 3 mean the file
// "Save/SaveData03.sav"; with slot 0 the base path is the file itself. Saves that were read or changed stay
// in memory, so that scripts can look into many of them, or change one many times, within a frame.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace Tarnel {

struct GameState;
class WritablePath;

// The saves that were read or changed since the game last returned to the title or loaded a save.
class SaveSlotCache {
public:
    SaveSlotCache();
    ~SaveSlotCache();
    SaveSlotCache(const SaveSlotCache&) = delete;

    void Clear();                            // keeps only changes that are not written yet
    void MarkDirty(const std::string& path); // the slot must hold a game
    void ClearDirty(const std::string& path);

    struct Slot {
        Slot();
        ~Slot();
        std::unique_ptr<GameState> game; // null: the file is missing or damaged
        bool missing = false;            // there was no file when it was looked for
        bool dirty = false;              // has changes that the file lacks
        bool refusedWrite = false;       // an attempt to change this file was refused and reported
        int64_t nextTry = 0;             // time at which a failed write is tried again, in nanoseconds
    };
    // The slot of a save that was read before. Null if it wasn't, or if this program has changed any file
    // since.
    const Slot* FindRead(int32_t slot, const std::string& base);

    std::map<std::string, Slot> slots;                            // keys are paths
    std::map<std::pair<int32_t, std::string>, std::string> paths; // paths by slot and base
    uint64_t changesAtPaths = 0;             // `Platform::FileChangeCount` when `paths` was filled
    std::unique_ptr<GameState> preparedLoad; // replaces the running game when the frame ends
    int32_t preparedSlot = 0;
    bool hasReportedOtherPlayer = false; // a save that another program wrote, since the program's start
};

// Saves the running game. On failure the old file stays whole and the result is false, after a message (an
// unsafe name is reported in test play only). While a replay is played back, nothing is saved and the result
// is true. A save of another program is never replaced, but gets ".anotherPlayer" behind its name.
bool SaveGame(int32_t slot, const std::string& base);

// Reads and checks a save without touching the running game. False when it is missing or unusable.
bool PrepareLoad(int32_t slot, const std::string& base);

// Returns to the title and plays the recording that a save holds.
bool LoadReplay(int32_t slot, const std::string& base);

// Returns a cached save. The first call for a save reads its file. Null when it is missing or unusable.
GameState* SaveToRead(int32_t slot, const std::string& base);
// The same for changes, which the next flush writes to the file. A missing save is created as a new game, and
// so is one in place of another program's, which gets another name. Any other file that can't be read as a
// save is reported and left alone, because it may belong to something else; the result is then null.
GameState* SaveToChange(int32_t slot, const std::string& base);

// For what a script has copied, written, downloaded or deleted: the save there is read again, and changes
// that were meant for the old one are dropped. In a folder only what has no changes is read again.
void ForgetSaves(const WritablePath& changed);

// Writes all changed saves. A failed write is repeated by later calls, at most once a second, even after a
// load or a return to the title.
void FlushSaveSlotCache();
void FlushSaveSlotCacheAtExit(); // the last attempt; one message lists the saves that failed

} // namespace Tarnel
