/*
 * Turns a kind number into one integer about the running game, for the system group of the
 * "variable plus" command. SystemValue is the entry point: plain fields are returned straight from
 * its switch, and values that need a choice or a search go to the helpers above it. The helpers
 * read the shared Game() state afresh on each call. Two kinds describe the calling interpreter,
 * while the main event kinds follow the game's main interpreter instead.
 */
#include "library/sound/SoundApi.h"
#include "platform/system/SystemInfo.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/data/MapFile.h"
#include "runtime/input/InputState.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/commands/VariablePlus.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/TileGrid.h"
#include "runtime/presentation/sound/MidiPlayer.h"
#include "runtime/presentation/sound/SoundLists.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {
namespace {

// Commands carry these numbers, from CurrentMap = 0 to EventCount = 26, so a name inserted in the
// middle would change the meaning of those after it.
enum Kind {
    CurrentMap,
    BgmNumber,
    BgsNumber,
    BgmPosition,
    BgsPosition,
    BgmLength,
    BgsLength,
    MouseLeft,
    MouseRight,
    MouseMiddle,
    MouseWheel,
    MouseMovedX,
    MouseMovedY,
    EventUnderMouse,
    RunningMapEvent,
    MapWidth,
    MapHeight,
    RunningCommonEvent,
    MainEvent,
    MainLine,
    MouseX,
    MouseY,
    MemoryUsed,
    MemoryFree,
    GameLanguage,
    MapTileSet,
    EventCount
};

constexpr int64_t Mebibyte = 1048576;

// The list number of the playing sound; -1 for none and for a sound named by its file, which uses a spare
// entry.
int32_t ListNumber(int kind, int32_t playing) {
    return playing < 0 || playing >= ListLength(kind) ? -1 : playing;
}

// MIDI has its own player, so a sound handle is consulted only for other sounds. Handle 0 gives 0.
// The result keeps the unit of whichever source answered.
int32_t Position(int kind) {
    const TrackSound& sound = Game().sound.tracks[kind].current;
    if (sound.isMidi) return Game().midi.GetPlayerStatus().position;
    return sound.handle == 0 ? 0 : int32_t(ReRuv::GetSoundHandleCurrentTime(sound.handle));
}

int32_t Length(int kind) {
    const TrackSound& sound = Game().sound.tracks[kind].current;
    if (sound.isMidi) return Game().midi.GetSmfInformation(Game().sound.currentMidiItem).length;
    return sound.handle == 0 ? 0 : int32_t(ReRuv::GetSoundHandleTotalTime(sound.handle));
}

// A press wins over holding: 2 while mousePressed is set, otherwise the held state.
int32_t MouseButton(MouseIndex button) {
    const InputState& input = Game().input;
    return input.mousePressed[button] ? 2 : input.mouseHeld[button];
}

int32_t FindEventUnderMouse() {
    const Game_Map& map = Game().map;
    const InputState& input = Game().input;
    const int tile = Game().values.chipSize;
    if (map.width <= 0 || map.height <= 0) return -1;
    // The view is kept in quarter pixels, hence the division by 4. Wrapping by the map's size in
    // pixels lets events be found beyond the edge of a looping map.
    const int mouseX = Wrapped(map.viewX / 4 + input.mouseX, map.width * tile);
    const int mouseY = Wrapped(map.viewY / 4 + input.mouseY, map.height * tile);
    for (const Game_Event& event : map.events) { // by ascending IDs
        const int dx = mouseX - int(event.QuarterX() / 4), dy = mouseY - int(event.QuarterY() / 4);
        // With 32-pixel tiles an event is hit in rows 16 to 31 of its box, or 0 to 31 with
        // fullHeight. Where boxes overlap, the lowest ID wins.
        const int above = event.fullHeight ? tile / 2 : 0;
        if (dx >= 0 && dx < tile && dy >= tile / 2 - above && dy < tile) return event.id;
    }
    return -1;
}

// Follows the child links down to the innermost interpreter, the one that is at work now. Null
// when the main interpreter isn't running.
const Game_Interpreter* RunningMainEvent() {
    const Game_Interpreter* running = &Game().interpreter;
    if (!running->IsRunning()) return nullptr;
    while (running->Child()) running = running->Child();
    return running;
}

int32_t MainEventNumber() {
    const Game_Interpreter* running = RunningMainEvent();
    if (!running) return -1;
    // The offset keeps the two sorts of event apart in one number: common event 12 gives 500012,
    // map event 12 gives 12.
    return running->commonEventId >= 0 ? 500'000 + running->commonEventId : running->mapEventId;
}

int32_t LanguageNumber() {
    constexpr std::array<int32_t, 10> Numbers = {1, 1, 6, 5, 4, 2, 3, 0, 0, 0};
    // Only the last two decimal digits count: 103 picks entry 3, which is 5. A remainder past the
    // table gives 0.
    const size_t language = Game().basicData.Language() % 100;
    return language < Numbers.size() ? Numbers[language] : 0;
}

} // namespace

int32_t SystemValue(const Game_Interpreter& self, int kind) {
    const Game_Map& map = Game().map;
    const InputState& input = Game().input;
    switch (kind) {
    case CurrentMap:
        // A requested transfer hasn't changed the map yet, so its destination is reported as soon
        // as it is pending.
        return Game().session.plans.transfer.pending ? Game().session.plans.transfer.mapId : map.mapId;
    case BgmNumber: return ListNumber(SoundBgm, Game().state.currentBgm);
    case BgsNumber: return ListNumber(SoundBgs, Game().state.currentBgs);
    case BgmPosition: return Position(SoundBgm);
    case BgsPosition: return Position(SoundBgs);
    case BgmLength: return Length(SoundBgm);
    case BgsLength: return Length(SoundBgs);
    case MouseLeft: return MouseButton(LeftButton);
    case MouseRight: return MouseButton(RightButton);
    case MouseMiddle: return MouseButton(MiddleButton);
    case MouseWheel: return input.wheel;
    case MouseMovedX: return input.mouseDX;
    case MouseMovedY: return input.mouseDY;
    case EventUnderMouse: return FindEventUnderMouse();
    case RunningMapEvent: return self.mapEventId;
    case MapWidth: return map.width;
    case MapHeight: return map.height;
    case RunningCommonEvent: return self.commonEventId;
    case MainEvent: return MainEventNumber();
    case MainLine: return RunningMainEvent() ? RunningMainEvent()->line : -1;
    case MouseX: return input.mouseX;
    case MouseY: return input.mouseY;
    // Dividing before the cast keeps large byte counts within int32_t: 3 GiB becomes 3072.
    case MemoryUsed: return int32_t(Platform::UsedMemory() / Mebibyte);
    case MemoryFree: return int32_t(Platform::AvailableMemory() / Mebibyte);
    case GameLanguage: return LanguageNumber();
    case MapTileSet: return map.file ? map.file->header.tileSetIndex : 0;
    case EventCount: return int32_t(map.events.size());
    default: return 0;
    }
}

} // namespace Tarnel
