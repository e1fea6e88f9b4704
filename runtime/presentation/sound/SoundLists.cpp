#include "runtime/presentation/sound/SoundLists.h"

#include "library/sound/SoundApi.h"
#include "library/text/FormatText.h"
#include "runtime/base/GameFiles.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/Database.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/state/SystemState.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace Tarnel {
namespace {

constexpr int BufferCount = 3; // an effect can play this many times at once

// The path of a file as reports show it.
std::string ShownPath(std::string_view name) { return Game().values.dataFolderName + std::string(name); }

bool HasMidiName(std::string_view name, size_t from = 0) {
    return name.find(".mid", from) != std::string_view::npos ||
           name.find(".MID", from) != std::string_view::npos;
}
bool EndsLikeMidi(std::string_view name) {
    return HasMidiName(name, name.size() - std::min<size_t>(name.size(), 5));
}

bool LooksLikeImage(std::string_view name) {
    return std::ranges::any_of(std::array{".png", ".PNG", ".jpg", ".JPG"}, [&](std::string_view ending) {
        return name.find(ending) != std::string_view::npos;
    });
}

} // namespace

SoundEntry ReadSoundEntry(int kind, int number) {
    const Database& database = Game().systemDatabase;
    if (kind + 1 >= database.GetDatabaseTypeCount()) return {};
    const DatabaseType& list = database.types[size_t(kind + 1)];
    const auto value = [&](int item) {
        const int32_t* cell = list.IntCell(number, item);
        return cell ? *cell : 0;
    };
    const std::string* file = list.StringCell(number, 0);
    return {.file = file ? *file : "", .volume = value(1), .tempo = value(2), .extra = value(3)};
}

int ListLength(int kind) { return Game().sound.spareSounds[size_t(kind)].first; }

TrackState StateOf(int kind) {
    SystemState& state = Game().state;
    if (kind == SoundBgm)
        return {state.currentBgm, state.currentBgmFile, state.bgmPlayValues, Game().sound.bgmListVolume,
                state.bgmVolume};
    return {state.currentBgs, state.currentBgsFile, state.bgsPlayValues, Game().sound.bgsListVolume,
            state.bgsVolume};
}

int ScaledVolume(int volume, int master) {
    return int(std::clamp<int64_t>(int64_t(volume) * master / 100, -10000, 10000));
}

int TempoHertz(int base, int tempo) {
    return tempo > 0 ? int(std::min<int64_t>(int64_t(base) * tempo / 100, INT32_MAX)) : -1;
}

int FadeFrames(int frames) { return std::clamp(frames, 0, INT32_MAX - 1) + 1; }

bool IsAllowed(int kind) {
    const int setting = Game().settings.seAndBgm;
    return setting == 3 || setting == (kind == SoundEffect ? 1 : 2);
}

// MIDI files of the music list.

SoundManager::MidiFlag SoundManager::MidiFlagOf(int number) const {
    return number >= 0 && size_t(number) < midiFlags.size() ? midiFlags[size_t(number)] : NotMidi;
}

void SoundManager::SetMidiFlag(int number, MidiFlag flag) {
    if (number < 0) return;
    midiFlags.resize(std::max(midiFlags.size(), size_t(number) + 1));
    midiFlags[size_t(number)] = flag;
}

void SoundManager::RecordSpareSoundSlots() {
    for (const int kind : {SoundBgm, SoundBgs}) // the spare entries of the old lists are gone
        if (int32_t& number = StateOf(kind).number; number >= ListLength(kind)) number = NamedByFile;
    for (size_t kind = 0; kind < spareSounds.size(); ++kind) {
        const int32_t entries = Game().systemDatabase.GetDatabaseDataCount(static_cast<int32_t>(kind) + 1);
        spareSounds[kind] = {.first = std::max(entries - SpareSoundEntries, 0), .next = 0};
    }
}

void SoundManager::ResizeListFlags() {
    midiFlags.clear();
    listsPrepared = false;
}

void SoundManager::PreloadLists() {
    if (listsPrepared) return;
    listsPrepared = true;
    for (int number = 0; number < ListLength(SoundBgm); ++number) RegisterMidi(number);
}

void SoundManager::RegisterMidi(int number) {
    const std::string name = ReadSoundEntry(SoundBgm, number).file;
    if (!EndsLikeMidi(name)) return;
    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return SetMidiFlag(number, MissingMidi);
    const std::optional<std::vector<uint8_t>> file = ReadGameFile(*path);
    SetMidiFlag(number, file ? Midi : MissingMidi);
    if (!file)
        ShowRuntimeError(
            ReRuv::FormatText(GetMessageText("[初期化]MIDIファイル Type%d-%d:%s が見つかりません\n"), 1,
                              number, name),
            GetMessageText("MIDI読み込みエラー"));
    else if (Game().values.midiAvailable)
        Game().midi.AddListFromMemory(*file, number + 1);
}

// Loading.

bool SoundManager::CreateSound(LoadedSound sound, std::vector<uint8_t> file) {
    const bool isEffect = sound.kind == SoundEffect;
    // A background sound that is named by its file always loops as a whole.
    if (sound.kind == SoundBgm || (sound.kind == SoundBgs && sound.number != NamedByFile))
        sound.loop = ReadLoopTags(file);
    const int handle = ReRuv::LoadSoundHandleFromMemImage(
        {.dataType = isEffect ? ReRuv::DecodedWhole : ReRuv::DecodedFromMemory, .ignoreLoopPoints = isEffect},
        std::move(file), BufferCount);
    if (handle == -1) return false;
    sound.hertz = ReRuv::GetSoundHandleFrequency(handle);
    loaded[handle] = std::move(sound);
    return true;
}

bool SoundManager::LoadSound(int kind, int number) {
    if (number < 0 || !IsAllowed(kind)) return true;
    if (kind == SoundBgm && MidiFlagOf(number) == Midi) return false;
    if (number >= ListLength(kind) || HandleOf(kind, number) != 0) return true;

    const std::string name = ReadSoundEntry(kind, number).file;
    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return false;
    std::optional<std::vector<uint8_t>> file = name.empty() ? std::nullopt : ReadGameFile(*path);
    if (!file) {
        ShowRuntimeError(
            GetMessageText("音声ファイル読み込みエラー"),
            name.empty() ? ReRuv::FormatText(
                               GetMessageText("ｼｽﾃﾑDBﾀｲﾌﾟ%d-%d のファイル名を読み込もうとしましたが空欄です。"
                                              "ファイル名を設定してください。"),
                               kind + 1, number)
                         : ReRuv::FormatText(GetMessageText("ｼｽﾃﾑDBﾀｲﾌﾟ%d-%d:%s が見つかりません"), kind + 1,
                                             number, path->Text()),
            ExecutionPointText());
        return false;
    }
    if (kind != SoundBgm && HasMidiName(name)) {
        ShowRuntimeError(kind == SoundBgs
                             ? GetMessageText("音声ファイル読み込みエラー  BGSにMIDIが設定されています")
                             : GetMessageText("音声ファイル読み込みエラー　SEにMIDIが設定されています"),
                         name, ExecutionPointText());
        return false;
    }
    return CreateSound({.kind = kind, .number = number, .file = name}, std::move(*file));
}

void SoundManager::LoadSoundFile(int kind, int slot, const std::string& name) {
    const bool isMidi = kind == SoundBgm && EndsLikeMidi(name);
    if (kind == SoundBgm) SetMidiFlag(slot, isMidi ? Midi : NotMidi);
    if (!IsAllowed(kind) || (!isMidi && FindSound(kind, NamedByFile, name) != 0)) return;
    if (LooksLikeImage(name))
        ShowRuntimeError(GetMessageText("音声ファイル読み込みエラー　強制終了の可能性があります"),
                         ReRuv::FormatText(GetMessageText("ｻｳﾝﾄﾞ:ﾌｧｲﾙ「%s」は画像ファイルの可能性があります"),
                                           ShownPath(name)));

    const std::optional<ReadablePath> path = DataPath(name);
    if (!path) return;
    std::optional<std::vector<uint8_t>> file = name.empty() ? std::nullopt : ReadGameFile(*path);
    if (!file) {
        if (!name.empty())
            ShowRuntimeError(
                GetMessageText("音声ファイル読み込みエラー"),
                ReRuv::FormatText(GetMessageText("ｻｳﾝﾄﾞ:ﾌｧｲﾙ「%s」が見つかりません\n"), ShownPath(name)));
        return;
    }
    if (isMidi) return Game().midi.AddListFromMemory(*file, slot + 1);
    if (kind == SoundBgm) Game().midi.DeleteListItem(slot + 1);
    CreateSound({.kind = kind, .file = name}, std::move(*file));
}

int SoundManager::HandleOf(int kind, int number) const {
    if (number < 0) return 0;
    return FindSound(kind, number < ListLength(kind) ? number : NamedByFile,
                     ReadSoundEntry(kind, number).file);
}

int SoundManager::FindSound(int kind, int number, const std::string& file) const {
    if (file.empty()) return 0;
    for (const auto& [handle, sound] : loaded)
        if (sound.kind == kind && sound.number == number && sound.file == file) return handle;
    return 0;
}

// Releasing.

bool SoundManager::IsQueued(int handle) const {
    return std::ranges::any_of(effects, [&](const QueuedEffect& effect) { return effect.handle == handle; });
}

void SoundManager::DeleteSound(int handle) {
    ReRuv::DeleteSoundHandle(handle);
    loaded.erase(handle);
    for (SoundTrack& track : tracks) {
        if (track.current.handle == handle) track.current.handle = 0;
        for (TrackSound& sound : track.ending)
            if (sound.handle == handle) sound.handle = 0;
    }
}

bool SoundManager::IsCurrent(int handle) const {
    return std::ranges::any_of(tracks,
                               [&](const SoundTrack& track) { return track.current.handle == handle; });
}

void SoundManager::ReleaseSoundHandle(int handle) {
    if (handle != 0 && !IsCurrent(handle)) DeleteSound(handle);
}

void SoundManager::ReleaseSoundFileHandles(const std::string& name) {
    for (const int kind : {SoundBgm, SoundBgs, SoundEffect})
        if (const int handle = FindSound(kind, NamedByFile, name))
            IsCurrent(handle) ? loaded[handle].file.clear() : DeleteSound(handle);
}

void SoundManager::ReleaseSound(int kind, int number) {
    if (number >= 0) ReleaseSoundHandle(HandleOf(kind, number));
}

void SoundManager::ReleaseSounds(bool all) {
    for (const auto& [handle, sound] : std::map(loaded))
        if (all || (ReRuv::IsSoundHandlePlaying(handle) != 1 && !IsQueued(handle))) DeleteSound(handle);
    if (!all) return;
    ReRuv::DeleteAllSoundHandles(); // duplicates of effects too
    effects.clear();
}

void SoundManager::Reset() {
    Game().midi.Stop();
    ReleaseSounds(true);
    SoundManager fresh;
    fresh.spareSounds = spareSounds; // the lists are the same
    *this = std::move(fresh);
}

} // namespace Tarnel
