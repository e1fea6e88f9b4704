/*
 * Keeps saves in memory as complete games, keyed by their path on the disk, and moves them between
 * that cache, the files and the running game. Scripts read and change the cached games; a change
 * marks the slot as dirty, and a later flush writes it. Saving the running game writes the file at
 * once and then renews the cached slot. Loading for play goes past the cache to the file, and
 * either leaves the game in `preparedLoad` or takes over its recording. Writing always goes
 * through `WriteSaveFile`.
 */
#include "runtime/saves/SaveFiles.h"

#include "library/text/FormatText.h"
#include "platform/desktop/Dialogs.h"
#include "platform/system/Clock.h"
#include "platform/system/Places.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/Session.h"
#include "runtime/base/Shutdown.h"
#include "runtime/data/DataFile.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/saves/SaveFormat.h"

#include <optional>
#include <utility>

namespace Tarnel {

namespace {

constexpr int64_t TimeBetweenTries = 1'000'000'000; // nanoseconds

// Returns the path of a save file, spelled as on the disk. A name that leads out of the game's folder is
// reported and gives nothing; absolute names and ".." are reported in test play only.
std::optional<std::string> SavePath(int32_t slot, const std::string& base) {
    if (!IsSafeRelativePath(base)) {
        if (Game().values.testPlayFlag) {
            ShowRuntimeError(
                GetMessageText("[セーブ処理] ﾃｽﾄ専用ｴﾗｰ:絶対ｱﾄﾞﾚｽ指定か上位ﾌｫﾙﾀﾞ指定(..)が行われています。"),
                GetMessageText("ゲームフォルダ外部にはファイル出力できません。"), ExecutionPointText());
        }
        return std::nullopt;
    }
    const std::string name = slot == 0 ? base : ReRuv::FormatText("%s%.2i.sav", base, slot);
    if (const auto path = PathGate().ToRead(name)) return path->Text();
    ReportRefusedPath(name);
    return std::nullopt;
}

// Only saving accepts a negative slot.
std::optional<std::string> PathToLoad(int32_t slot, const std::string& base) {
    return slot < 0 ? std::nullopt : SavePath(slot, base);
}

void ReportUnwritable(const std::string& path) {
    ShowRuntimeError(
        GetMessageText(
            "エラー：セーブデータが保存できませんでした、ファイルのアクセス権限を確認してください"),
        path, ExecutionPointText());
}

void ReportUnreadable(const std::string& path) {
    ShowRuntimeError(
        GetMessageText("エラー：このファイルはセーブデータとして読み込めないため、値を書き込めません"), path,
        ExecutionPointText());
}

// Gives another program's save a new name, once the one that takes its place is safe on the disk.
bool MakeWay(const std::string& path, Platform::NewFile& written) {
    // Evaluated from left to right: the new contents must be on the disk before the old file loses
    // its name, or a crash in between could leave neither. An empty name from `MoveAside` means
    // that the move failed, which stops the replacement.
    return !IsOfAnotherPlayer(path) ||
           (written.Content().Sync() && !MoveAside(path, ".anotherPlayer").empty());
}

bool WriteSaveFile(const std::string& path, GameState& game, bool report) {
    const std::optional<WritablePath> place = PathGate().ToWrite(path);
    if (!place) {
        if (report) ReportRefusedPath(path);
        return false;
    }
    const std::vector<uint8_t> file = MakeSaveFile(game);
    // Set after the bytes are made, so this file can't carry it. Callers may keep `game` in the
    // cache, where it then has the same mark that `ReadSaveFile` gives to a game from a file.
    game.state.isSavedState = 1;
    CreateFoldersForPath(*place);
    // Begun before the space is measured, since this removes what a killed process may have left.
    std::optional<Platform::NewFile> written = Platform::NewFile::Begin(place->Content());
    const int64_t space = Platform::FreeSpace(place->Content());
    // A negative `space` skips this test, and the write itself then decides. For a file of 5000
    // bytes, 4999 free ones are refused and 5000 are enough. The old file's space doesn't count,
    // since both files exist until the end.
    if (space >= 0 && space < std::ssize(file)) {
        if (report) {
            ShowRuntimeError(GetMessageText("セーブ処理エラー：ハードディスク容量が足りませんでした"),
                             GetMessageText("不要なデータを削除して、ファイル容量を増やしてください"),
                             ExecutionPointText());
        }
        return false;
    }
    // The order matters: first the whole contents, then another program's save out of the way,
    // last the final name. A failed write therefore renames nothing.
    if (written && written->Content().Write(file) && MakeWay(place->Text(), *written) &&
        written->KeepSafely())
        return true;
    if (report) ReportUnwritable(path);
    return false;
}

// Reads the file without using the cache. Null when the file is missing or unusable.
std::unique_ptr<GameState> LoadSaveFile(const std::string& path, GameState before = NewGameState()) {
    std::optional<std::vector<uint8_t>> file = ReadFileIfInside(path);
    return file ? ReadSaveFile(path, std::move(*file), std::move(before)) : nullptr;
}

// The same for a save that is to be played. Another program's is then reported each time, not only once.
std::unique_ptr<GameState> LoadToPlay(const std::string& path, GameState before = NewGameState()) {
    // With the flag cleared, `ReadSaveFile` reports another program's save once more. If the flag
    // was true and this save is fine, it goes from true to false and back to true by the `|=`, so
    // that later reads by scripts stay silent.
    bool& hasReported = Game().saveSlots.hasReportedOtherPlayer;
    const bool hadReported = std::exchange(hasReported, false);
    std::unique_ptr<GameState> game = LoadSaveFile(path, std::move(before));
    hasReported |= hadReported;
    return game;
}

// Reads trust the cache that a file is missing. Writes look again, so that they don't replace a file that has
// been created since.
SaveSlotCache::Slot& FindSlot(const std::string& path, bool toWrite) {
    // A slot with a game is returned at once, so changes in memory win over the file. A slot whose
    // file was there but unusable is kept as well. Only a missing file is looked for again, and
    // only for a write.
    auto& slots = Game().saveSlots.slots;
    if (const auto found = slots.find(path); found != slots.end()) {
        SaveSlotCache::Slot& known = found->second;
        if (known.game || !known.missing || !toWrite) return known;
    }
    std::unique_ptr<GameState> game = LoadSaveFile(path); // may show a report, which may write other saves
    // Fetched after the load, so that no reference is held while a report may change the map.
    // `missing` is determined late too: a damaged save that was just renamed counts as missing,
    // and a later change can create a new one in its place.
    SaveSlotCache::Slot& entry = slots[path];
    entry.game = std::move(game);
    entry.missing = !Platform::FileExists(path);
    return entry;
}

} // namespace

SaveSlotCache::SaveSlotCache() = default;
SaveSlotCache::~SaveSlotCache() = default;
SaveSlotCache::Slot::Slot() = default;
SaveSlotCache::Slot::~Slot() = default;

void SaveSlotCache::Clear() {
    // `paths` may keep entries whose slots are gone. `FindRead` gives null for these, and the save
    // is read again.
    std::erase_if(slots, [](const auto& entry) { return !entry.second.dirty; });
    preparedLoad.reset();
}

const SaveSlotCache::Slot* SaveSlotCache::FindRead(int32_t slot, const std::string& base) {
    const uint64_t changes = Platform::FileChangeCount();
    // A changed file may mean that a name now leads to another spelling on the disk, so the
    // remembered paths go. The slots stay, and `SaveToRead` finds them again once it has worked
    // out the path.
    if (std::exchange(changesAtPaths, changes) != changes) paths.clear();
    const auto path = paths.find({slot, base});
    const auto found = path == paths.end() ? slots.end() : slots.find(path->second);
    return found == slots.end() ? nullptr : &found->second;
}

void SaveSlotCache::MarkDirty(const std::string& path) { slots.at(path).dirty = true; }

void SaveSlotCache::ClearDirty(const std::string& path) {
    Slot& slot = slots.at(path);
    slot.dirty = false;
    slot.nextTry = 0;
}

bool SaveGame(int32_t slot, const std::string& base) {
    if (Game().values.replayPlayback) return true;
    const std::optional<std::string> path = SavePath(slot, base);
    if (!path) return false;
    auto game = std::make_unique<GameState>(CopyLiveGame());
    // Comes after the copy, so the saved state still names the slot before: after saving to 2 and
    // then to 5, the copy for 5 holds 2. It is set even if the write then fails.
    Game().state.lastSaveSlot = slot;
    const bool isSaved = WriteSaveFile(*path, *game, true);
    if (isSaved) { // after a failure the cached old save is still right
        // Creates the slot if there is none, which `ClearDirty` needs, because `at` throws for an
        // unknown path. Changes by scripts that were waiting for this file are dropped with the
        // old game.
        Game().saveSlots.slots[*path].game = std::move(game);
        Game().saveSlots.ClearDirty(*path);
    }
    return isSaved;
}

bool PrepareLoad(int32_t slot, const std::string& base) {
    const std::optional<std::string> path = PathToLoad(slot, base);
    GameState before = NewGameState();
    before.replay = Game().replay; // the recording continues unless the save holds another one
    std::unique_ptr<GameState> game = path ? LoadToPlay(*path, std::move(before)) : nullptr;
    if (!game) return false;
    if (game->changeableDatabase.types.empty()) {
        ShowRuntimeError(
            GetMessageText(
                "マップならびに可変DB情報が保存されていないセーブデータをロードしました、ゲームを終了します"),
            ExecutionPointText());
        QuitAfterFailure();
        return false;
    }
    Game().saveSlots.preparedLoad = std::move(game);
    Game().saveSlots.preparedSlot = slot;
    return true;
}

bool LoadReplay(int32_t slot, const std::string& base) {
    const std::optional<std::string> path = PathToLoad(slot, base);
    const std::unique_ptr<GameState> game = path ? LoadToPlay(*path) : nullptr;
    if (!game) return false;
    // The running game is changed only from here on, when the save has proved readable. Of the
    // loaded game just the recording is used.
    GameGlobals& live = Game();
    live.replay = std::move(game->replay);
    live.values.replayPlayback = true;
    live.values.replayPlaybackEnd = false;
    live.session.runState = RunToTitle;
    return true;
}

GameState* SaveToRead(int32_t slot, const std::string& base) {
    SaveSlotCache& cache = Game().saveSlots;
    // A known slot may hold no game. Its null is returned without another look at the disk, so
    // scripts can ask for empty slots often.
    if (const SaveSlotCache::Slot* known = cache.FindRead(slot, base)) return known->game.get();
    const std::optional<std::string> path = PathToLoad(slot, base);
    if (!path) return nullptr;
    SaveSlotCache::Slot& found = FindSlot(*path, false);
    cache.paths[{slot, base}] = *path;
    return found.game.get();
}

GameState* SaveToChange(int32_t slot, const std::string& base) {
    const std::optional<std::string> path = PathToLoad(slot, base);
    if (!path) return nullptr;
    SaveSlotCache::Slot& entry = FindSlot(*path, true);
    if (!entry.game) {
        const auto file = Platform::GetFileInfo(*path);
        // Another program's save may give way, because `WriteSaveFile` renames it first. After one
        // refusal the file isn't examined again while the slot lasts.
        const bool mayBeReplaced = !entry.refusedWrite && IsOfAnotherPlayer(*path);
        // A file of 20 bytes or fewer can't hold a game and is replaced by a new one; an
        // unreadable file of 21 bytes is refused. Only the first refusal shows a message.
        if (file && file->size > int64_t(SaveHeaderSize) && !mayBeReplaced) {
            if (!std::exchange(entry.refusedWrite, true)) ReportUnreadable(*path);
            return nullptr;
        }
        entry.game = std::make_unique<GameState>(NewGameState());
        WriteSaveFile(*path, *entry.game, true); // creates the file, so that scripts can find it at once
    }
    // Needed even when the file was just created, since the caller changes the game after this
    // returns. If creating it failed, the next flush tries again.
    Game().saveSlots.MarkDirty(*path);
    return entry.game.get();
}

void ForgetSaves(const WritablePath& changed) {
    // An exact match goes even with unwritten changes. Otherwise the beginning of the path
    // decides: "Save" drops an unchanged "Save/SaveData03.sav", but also an unchanged
    // "Save2/SaveData01.sav", which costs no more than another read.
    std::erase_if(Game().saveSlots.slots, [place = changed.Text()](const auto& entry) {
        const auto& [path, slot] = entry;
        return path == place || (!slot.dirty && path.starts_with(place));
    });
}

void FlushSaveSlotCache() {
    const int64_t now = Platform::Nanoseconds();
    for (auto& [path, slot] : Game().saveSlots.slots) {
        // After a failure `nextTry` lies one second ahead, so a full disk isn't tried in every
        // frame. These attempts show no message; the one at exit does.
        if (!slot.dirty || now < slot.nextTry) continue;
        if (WriteSaveFile(path, *slot.game, false))
            Game().saveSlots.ClearDirty(path);
        else
            slot.nextTry = now + TimeBetweenTries;
    }
}

void FlushSaveSlotCacheAtExit() {
    std::string lost;
    // The flag is cleared before the write, so each slot gets one attempt here and a second call
    // finds nothing to do.
    for (auto& [path, slot] : Game().saveSlots.slots)
        if (std::exchange(slot.dirty, false) && !WriteSaveFile(path, *slot.game, false))
            lost += "\r\n" + path;
    if (lost.empty()) return;
    const std::string_view text = GetMessageText("以下のセーブデータへの変更を保存できませんでした。\r\n"
                                                 "ディスクの空き容量とアクセス権限をご確認下さい。\r\n%s");
    Platform::ShowMessage(Platform::DialogKind::Ok, GetMessageText("書き込みエラー"),
                          ReRuv::FormatText(text, lost));
}

} // namespace Tarnel
