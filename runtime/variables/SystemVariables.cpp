/*
 * Reads and writes the player's numbered values, some of which lie in the SystemState passed in
 * and others in the running game, the sound tracks, the map or the clock. A switch takes the
 * numbers with special handling, then come the ranges, and what is left goes to the table of plain
 * state fields. A write may be meant for a save, so the address of the state is compared with the
 * live one before effects such as moving the view, showing the cursor or changing a background
 * take place.
 */
#include "runtime/variables/SystemVariables.h"

#include "library/core/Math.h"
#include "library/core/Time.h"
#include "library/sound/SoundApi.h"
#include "library/window/ActiveWait.h"
#include "platform/system/Clock.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameIni.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/ScriptHost.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/KeyCodes.h"
#include "runtime/map/BackgroundLayer.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/WindowHandover.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundLists.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/variables/StateVariables.h"
#include "runtime/variables/WindowVariables.h"

#include <algorithm>

namespace Tarnel {

namespace {

// The system variables that do more than read and write a field of `SystemState`. The window and the mouse
// have theirs in WindowVariables.cpp.
enum SystemVariableNumber {
    MessageWindowX = 1,
    MessageWindowY,
    ChoiceWindowX,
    ChoiceWindowY,
    MessageOpen = 12,
    MainEventRunning,
    ChoiceCursor = 20,
    ChoiceMarginX = 26,
    ChoiceMarginY,
    PlaySecondMs = 30, // milliseconds of the current second of play time
    FrameSkipLevel = 33,
    PlayerMoving = 35,
    TextEntryState = 39,
    DownloadReceived = 43,
    DownloadLength,
    DownloadSpeed,
    DownloadElapsed,
    DownloadRemaining,
    DownloadResult,
    DownloadHttpStatus = 51,
    FogSetting = 61,
    PanoramaSetting = 66,
    MouseCursorShown = 74,
    ClockUsesUtc,
    DaylightSaving,
    ClockOffset = 83, // seconds
    ScreenSizeClass,
    DrawingInSoftware,
    BgmListVolume = 95, // percent, like the tempos and volumes below
    BgmTempo,
    BgsListVolume,
    BgsFrequency,
    BgmMasterVolume = 100,
    BgsMasterVolume,
    ViewX = 104,
    ViewY,
    CommandsThisFrame = 108,
    RandomSeed = 110,
    WindowActive,
    TestPlay,
    AlwaysZero,
    AlwaysZeroToo,
    PlayerVersion,
    ScreenWidth,
    ScreenHeight,
    TileSize,
    ScreenScale,
    ReturnToTitleReason,
    TextThickness = 125,
    Language = 141
};

// A range of numbers with both ends included. Callers test Has first and then subtract `first` to
// get an index from 0.
struct Numbers {
    int32_t first, last;
    bool Has(int32_t number) const { return number >= first && number <= last; }
};

constexpr Numbers AlwaysLive = {21, 23}; // always read and written in the running game, never in a save
constexpr Numbers ButtonKeys = {52, 54}; // confirm, cancel, sub
constexpr Numbers ButtonPads = {55, 57};
constexpr Numbers Clock = {77, 82}; // year, month, day, hour, minute, second
constexpr Numbers FollowerShadows = {87, 91};

// Needs a number for which Clock.Has is true, since it indexes the parts directly: 77 is the year
// and 82 the second.
int32_t ReadClock(int32_t number) {
    // The offset is added before the time is split into parts, so it carries over: with 3600
    // seconds, 23:30 reads as 0:30 of the next day.
    const int64_t now = Platform::SecondsSince1970() + Game().session.clockOffsetSeconds;
    // Only exactly 1 selects universal time; any other stored value means local time.
    const Platform::CalendarTime time =
        Game().session.clockUsesUtc == 1 ? Platform::UniversalTime(now) : Platform::LocalTime(now);
    const int32_t parts[] = {time.year, time.month, time.day, time.hour, time.minute, time.second};
    return parts[number - Clock.first];
}

// Background music and sound. Volumes change within a few frames.

// Fades to the new volume. A fade that is already running ends there, and at its own time.
void SetTrackVolume(SoundKind kind, int listVolume, int masterVolume, int frames) {
    Fade& volume = Game().sound.tracks[kind].current.volume;
    // With 40 frames left of a running fade, 40 is passed on and the caller's count is ignored.
    // The caller's count is used only when no fade is running.
    volume.Turn(ScaledVolume(listVolume, masterVolume), volume.left > 0 ? volume.left : frames);
}

void SetListVolume(SoundKind kind, int32_t volume) {
    // The local is const, yet its members refer to storage elsewhere, so the assignments below
    // outlast this function.
    const TrackState state = StateOf(kind);
    state.values[0] = state.listVolume = volume;
    SetTrackVolume(kind, volume, state.masterVolume, 3);
}

// Only turns the fade and doesn't store the volume. WriteSystemVariable leaves its switch with a
// break after this call, so that WriteStateVariable stores the number.
void SetMasterVolume(SoundKind kind, int32_t volume) {
    SetTrackVolume(kind, StateOf(kind).listVolume, volume, 1);
}

void SetMusicTempo(int32_t percent) {
    SoundTrack& track = Game().sound.tracks[SoundBgm];
    track.tempo = percent;
    // The MIDI player takes a factor, so 150 percent becomes 1.5. For other music only the stored
    // tempo changes here.
    if (track.current.isMidi) Game().midi.SetMasterTempo(percent * 0.01f);
}

void SetBackgroundSoundFrequency(int32_t percent) {
    SoundManager& sound = Game().sound;
    SoundTrack& track = sound.tracks[SoundBgs];
    track.tempo = percent;
    // The new frequency is a share of the sound's own: 150 percent of 44100 Hz is 66150. The
    // product is formed in 64 bits because large percentages would overflow 32. If the sound isn't
    // loaded, only the stored percentage changes.
    if (const auto playing = sound.loaded.find(track.current.handle); playing != sound.loaded.end())
        ReRuv::SetSoundHandleFrequency(static_cast<int>(int64_t(playing->second.hertz) * percent / 100),
                                       track.current.handle);
}

// The map's view, in pixels. Looping maps reach half a screen of 20 x 15 tiles over their edges.

constexpr double HalfScreenX = 10, HalfScreenY = 7.5; // tiles

// Folds the view of a looping map into one round. With 40 tiles of 32 pixels the length is 1280,
// and a stored 5000 is pixel 1250; this is beyond (40 - 10) * 32 = 960, so it reads as -30.
int32_t ReadView(int32_t quarterPixels, int mapTiles, double halfScreen) {
    const int chipSize = Game().values.chipSize, length = mapTiles * chipSize;
    // Without a map size the remainder below would divide by zero.
    if (length <= 0) return 0;
    int place = quarterPixels / 4 % length;
    while (place > (mapTiles - halfScreen) * chipSize) place -= length;
    return place;
}

// Sets one coordinate of the view from a value in pixels. Looping axes are limited to one round
// first, then the value is converted to quarter pixels and goes through the map's own limits.
void WriteView(bool isX, int32_t value) {
    constexpr int32_t furthest = 1 << 28; // pixels; as quarter pixels it still fits into 32 bits
    Game_Map& map = Game().map;
    const int chipSize = Game().values.chipSize;
    const auto limit = [&value](double least, double most) {
        // The lower bound is applied last and so wins if the bounds cross, as they do for a width
        // of 0. std::clamp would need them in order.
        value = std::max(std::min(value, ReRuv::TruncateToInt(most)), ReRuv::TruncateToInt(least));
    };
    // For 40 tiles of 32 pixels this permits -319 to 960, which is the span that ReadView folds
    // into.
    if (isX && map.loopX) limit(1 - HalfScreenX * chipSize, (map.width - HalfScreenX) * chipSize);
    if (!isX && map.loopY) limit(-HalfScreenY * chipSize - 1, (map.height - HalfScreenY) * chipSize + 1);
    // The map takes both coordinates at once, so the one that isn't being written starts from its
    // present value.
    int x = map.viewX, y = map.viewY;
    (isX ? x : y) = 4 * std::clamp(value, -furthest, furthest);
    map.LimitView(x, y);
    map.SetView(x, y);
}

// Other variables.

int32_t ScreenSizeNumber() {
    // The position in this list is the result: 640 x 480 reads as 1, and a size that isn't listed
    // as -1.
    constexpr std::pair<int, int> sizes[] = {{320, 240}, {640, 480}, {800, 600}};
    const BasicInfoData& data = Game().basicData;
    const auto size = std::ranges::find(sizes, std::pair(data.ScreenWidth(), data.ScreenHeight()));
    return size == std::end(sizes) ? -1 : static_cast<int32_t>(size - sizes);
}

// A coordinate of -1 stands for the window's usual place.
int32_t WindowPlace(int32_t number, int32_t value) {
    // With tiles of 32 pixels, -1 gives a message window at 16, 304 and a choice window at x =
    // 320. The default case is ChoiceWindowY, the only other number that the caller passes.
    const GameValues& values = Game().values;
    if (value != -1) return value;
    switch (number) {
    case MessageWindowX: return values.chipSize / 2;
    case MessageWindowY: return static_cast<int32_t>(values.chipSize * 9.5);
    case ChoiceWindowX: return values.chipSize * 10;
    default: return 170 / values.screenScale;
    }
}

// The list may be shorter than the range of numbers, and missing entries read as -1.
int32_t ReadFollowerShadow(const SystemState& state, size_t follower) {
    return follower < state.followerShadows.size() ? state.followerShadows[follower] : -1;
}

void WriteFollowerShadow(SystemState& state, size_t follower, int32_t shadow) {
    constexpr size_t count = FollowerShadows.last - FollowerShadows.first + 1;
    // Grows the list to all five followers before indexing and never shortens it. Writing number
    // 90 into an empty list fills entry 3 and leaves the others at -1.
    state.followerShadows.resize(std::max(state.followerShadows.size(), count), -1);
    state.followerShadows[follower] = shadow;
}

// Keeps the wish and the result apart: the setting may stay -1, meaning the language of the basic
// data, while the index in use is resolved to 0 or 1. Other values are clamped, so 5 becomes 1.
void SetLanguage(int32_t value) {
    Game().state.languageSetting = value == -1 ? -1 : std::clamp(value, 0, 1);
    const int language = std::clamp(value == -1 ? Game().basicData.Language() : value, 0, 1);
    int& title = Game().session.titleInfoMode; // names keys in the player's language
    // The exchange returns the former language, so the title is composed anew only when the
    // language really changed.
    if (Game().language.index.exchange(language) != language && title == ShowTitle) title = ComposeTitle;
}

} // namespace

void SetFrameSkipMode(int level) {
    SystemState& state = Game().state;
    state.frameSkipLevel = Game().settings.frameSkip = std::clamp(level, 0, 2);
    // Each level halves the rate: level 2 gives 1 / 4 = 0.25.
    state.drawRate = 1.0f / float(1 << state.frameSkipLevel);
}

int32_t ReadSystemVariable(const SystemState& state, int32_t number) {
    GameGlobals& game = Game();
    const GameValues& values = game.values;
    const DownloadProgress& download = game.scripts.ProgressOfDownload();
    switch (number) {
    case MessageOpen: return game.windows.messageOpen;
    case MainEventRunning: return game.scripts.IsMainEventRunning();
    case ChoiceCursor: return game.windows.choiceCursorIndex;
    // Can exceed 999 while the start tick hasn't moved on to the next second; the cap keeps it
    // below two full seconds.
    case PlaySecondMs: return std::min(ReRuv::GetSystemMilliseconds() - values.playSecondStartTick, 1999);
    case PlayerMoving: return game.player.UpdateIsMoving();
    case TextEntryState: return Game().scripts.textEntryState;
    case DownloadReceived: return download.received;
    case DownloadLength: return download.length;
    case DownloadSpeed: return download.speed;
    case DownloadElapsed: return download.elapsed;
    case DownloadRemaining: return download.remaining;
    case DownloadResult: return download.result;
    case DownloadHttpStatus: return download.httpStatus;
    case MouseCursorShown: return state.mouseCursorShown != 0;
    case ClockUsesUtc: return game.session.clockUsesUtc;
    // Asks for the real time, without the clock offset that ReadClock adds.
    case DaylightSaving: return Platform::LocalTime(Platform::SecondsSince1970()).daylightSaving;
    case ClockOffset: return game.session.clockOffsetSeconds;
    case ScreenSizeClass: return ScreenSizeNumber();
    case DrawingInSoftware: return DrawsInSoftware();
    // The list volumes come from the live state even when a save's state is passed.
    case BgmListVolume: return game.state.bgmPlayValues[0];
    case BgmTempo: return game.sound.tracks[SoundBgm].tempo;
    case BgsListVolume: return game.state.bgsPlayValues[0];
    case BgsFrequency: return game.sound.tracks[SoundBgs].tempo;
    case ViewX: return ReadView(game.map.viewX, game.map.width, HalfScreenX);
    case ViewY: return ReadView(game.map.viewY, game.map.height, HalfScreenY);
    case CommandsThisFrame: return Game().scripts.commandStepCounter;
    case RandomSeed: return static_cast<int32_t>(GameRandomSeed());
    case WindowActive: return ReRuv::IsMainWindowActive() == 1;
    case TestPlay: return values.testPlayFlag;
    case AlwaysZero:
    case AlwaysZeroToo: return 0;
    case PlayerVersion: return 314; // the version whose behaviour the game may count on
    case ScreenWidth: return values.screenWidth / values.screenScale;
    case ScreenHeight: return values.screenHeight / values.screenScale;
    case TileSize: return static_cast<int8_t>(game.basicData.Byte(0));
    case ScreenScale: return values.screenScale;
    case ReturnToTitleReason: return values.titleReturnReason;
    // Gives the language in use and not the setting, so after a write of -1 this reads 0 or 1.
    case Language: return Game().language.index;
    default: break;
    }
    if (ButtonKeys.Has(number)) return GetKeyConfig(number - ButtonKeys.first, true, state);
    if (ButtonPads.Has(number)) return GetKeyConfig(number - ButtonPads.first, false, state);
    if (Clock.Has(number)) return ReadClock(number);
    if (FollowerShadows.Has(number)) return ReadFollowerShadow(state, number - FollowerShadows.first);
    if (IsWindowVariable(number)) return ReadWindowVariable(number);
    // Comes last because it answers -1 for numbers that it doesn't know, which makes it the
    // default for everything not handled above.
    return ReadStateVariable(AlwaysLive.Has(number) ? game.state : state, number);
}

void WriteSystemVariable(SystemState& state, int32_t number, int32_t value) {
    GameGlobals& game = Game();
    // Compares addresses, not contents: a copy of the live state counts as a save.
    const bool isLive = &state == &game.state;
    // Cases that return are finished here. Those that break go on to be stored below, with the
    // value as the case left it.
    switch (number) {
    case MessageWindowX:
    case MessageWindowY:
    case ChoiceWindowX:
    case ChoiceWindowY: value = WindowPlace(number, value); break;
    case ChoiceMarginX:
    case ChoiceMarginY:
        if (game.basicData.DataVersion() < 230) return;
        break;
    case DownloadResult:
        // Only -1 has an effect; the result itself can't be set.
        if (value == -1) game.scripts.AbortDownload();
        return;
    case MouseCursorShown:
        // The flag is stored in a save's state too, but the cursor on the screen follows only the
        // live one.
        state.mouseCursorShown = value != 0;
        if (isLive) ShowMouseCursorAsSet();
        return;
    case ClockUsesUtc: game.session.clockUsesUtc = value; return;
    case ClockOffset: game.session.clockOffsetSeconds = value; return;
    case BgmListVolume: return SetListVolume(SoundBgm, value);
    case BgmTempo: return SetMusicTempo(value);
    case BgsListVolume: return SetListVolume(SoundBgs, value);
    case BgsFrequency: return SetBackgroundSoundFrequency(value);
    case BgmMasterVolume:
        if (isLive) SetMasterVolume(SoundBgm, value);
        break;
    case BgsMasterVolume:
        if (isLive) SetMasterVolume(SoundBgs, value);
        break;
    case ViewX:
    case ViewY:
        if (isLive) WriteView(number == ViewX, value);
        return;
    case RandomSeed: return SetGameRandomSeed(static_cast<uint32_t>(value));
    case ReturnToTitleReason: game.values.titleReturnReason = std::clamp(value, 0, 2); return;
    case TextThickness:
        // Has to be compared before the store below, while the state still holds the old
        // thickness.
        if (isLive && value != state.textThickness) game.messageFonts.ResetGlyphCache();
        break;
    case Language: return SetLanguage(value);
    default: break;
    }
    if (ButtonKeys.Has(number)) return SetKeyConfig(value, number - ButtonKeys.first, true, state);
    if (ButtonPads.Has(number)) return SetKeyConfig(value, number - ButtonPads.first, false, state);
    if (FollowerShadows.Has(number)) return WriteFollowerShadow(state, number - FollowerShadows.first, value);
    if (IsWindowVariable(number)) return WriteWindowVariable(number, value);
    WriteStateVariable(AlwaysLive.Has(number) ? game.state : state, number, value);

    // What follows acts on the running game and relies on the value being stored already.
    if (!isLive) return;
    // The table has no limits for this number, so a live 5 is first stored as it is and then
    // replaced by 2. In a save's state the 5 remains.
    if (number == FrameSkipLevel) SetFrameSkipMode(value);
    // ChangeBackground isn't handed the new setting, which is why the store comes first.
    if (number == FogSetting) ChangeBackground(BackgroundKind::Fog);
    if (number == PanoramaSetting) ChangeBackground(BackgroundKind::Panorama);
}

// Has to agree with where WriteSystemVariable puts its values. Number 22, for example, takes
// writes but is left out, because those go to the live state even when a save's is passed.
bool IsSavedSystemVariable(int32_t number) {
    return (TakesStateVariable(number) && !AlwaysLive.Has(number)) || ButtonKeys.Has(number) ||
           ButtonPads.Has(number) || FollowerShadows.Has(number) || number == MouseCursorShown;
}

} // namespace Tarnel
