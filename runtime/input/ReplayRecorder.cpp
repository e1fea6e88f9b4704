/*
 * Stores input as runs of equal frames, with random seeds in between, and plays them back in
 * order. RecordFrame lengthens the open run and FlushRun turns it into an entry; PlayFrame uses
 * the entries up from the front. The first played frame ends recording for good, since
 * `frameCount` is then above 0.
 */
#include "runtime/input/ReplayRecorder.h"

#include "library/text/FormatText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/GameRandom.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/data/SaveStream.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/ModalScreen.h"

namespace Tarnel {
namespace {

constexpr size_t FirstCheckedEntry = 10; // seed checks before this entry are ignored

// Directions take bits 0 to 3 and buttons bits 4 to 7: `directions[1]` with `buttons[0]` gives
// 0x12.
uint8_t Pack(const ReplayFrame& frame) {
    int bits = 0;
    for (int i = 0; i < 4; ++i) bits |= frame.directions[i] << i | frame.buttons[i] << (i + 4);
    return uint8_t(bits);
}

ReplayFrame Unpack(int bits) {
    ReplayFrame frame;
    for (int i = 0; i < 4; ++i) {
        frame.directions[i] = bits >> i & 1;
        frame.buttons[i] = bits >> (i + 4) & 1;
    }
    return frame;
}

void CheckSeed(int32_t recorded) {
    const int32_t current = int32_t(GameRandomSeed());
    if (current == recorded) return;
    // The report polls the input, and the player, not the recording, has to steer during it.
    const PlayerSteers player;
    ShowRuntimeError(
        ReRuv::FormatText(GetMessageText("乱数シードが違います 保存=%d 現在=%d"), recorded, current));
}

} // namespace

void ReplayRecorder::AddSeedEntry(uint32_t seed) {
    // The open run goes first, so that the seed stands behind the frames recorded before it.
    FlushRun();
    entries.push_back({SeedCode, int32_t(seed)});
}

void ReplayRecorder::FlushRun() {
    if (runLength != 0) entries.push_back({uint8_t(runLength), runState});
    runLength = 0;
    runState = 0;
}

void ReplayRecorder::RecordFrame(const ReplayFrame& frame) {
    if (frameCount > 0) return; // the recording is being played
    const uint8_t state = Pack(frame);
    if (state != runState) {
        FlushRun();
        runState = state;
    }
    if (++runLength < LongestRun) return;
    FlushRun();
    runState = state;
}

ReplayFrame ReplayRecorder::PlayFrame() {
    FlushRun(); // ends the run that was being recorded
    ++frameCount;
    for (; playIndex < entries.size(); ++playIndex) {
        Entry& entry = entries[playIndex];
        if (entry.code > 0 && entry.code < FirstSpecialCode) {
            // The entry itself is the counter: a run of 3 gives three frames, and at 0 the loop
            // moves on. Playing therefore destroys the recording in memory.
            --entry.code;
            return Unpack(entry.value);
        }
        if (entry.code == SeedCheckCode && playIndex >= FirstCheckedEntry) CheckSeed(entry.value);
    }
    Game().values.replayPlaybackEnd = true; // set before the report, which polls the input too
    ShowRuntimeError(GetMessageText("リプレイデータが終了しました"));
    return {};
}

void ReplayRecorder::SetRecordedSeed() const {
    // Takes the first entry unchecked, so AddSeedEntry has to come before the first recorded
    // frame.
    if (!entries.empty()) SetGameRandomSeed(uint32_t(entries.front().value));
}

// ReadFromSave stops at this 0 and leaves its entries as they were.
void ReplayRecorder::WriteBlock(SaveWriter& out) const { out.U8(0); }

void ReplayRecorder::ReadFromSave(SaveReader& in) {
    if (in.U8() != 1) return;
    entries.assign(size_t(in.Count(2)), {});
    for (Entry& entry : entries) {
        entry.code = in.U8();
        // A run has its packed byte here, a special entry a whole 32-bit value.
        entry.value = entry.code < FirstSpecialCode ? in.U8() : in.I32();
    }
}

} // namespace Tarnel
