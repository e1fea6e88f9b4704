/*
 * Plays sounds that are decoded a little ahead of what is heard. Streams may share a Channel: its
 * lock guards them, and its user is the one stream that may fill the buffer. PrepareSoundBuffer
 * takes the buffer over and decodes the beginning; repeated calls of Refill then top it up through
 * Feed, which asks Advance where to go on when a source or its loop ends. The list of jumps ties
 * buffer frames to sound frames, so that positions can be reported and decoded samples cut off
 * again.
 */
#include "library/sound/SoundStream.h"

#include "library/core/Log.h"

#include <algorithm>
#include <utility>

namespace ReRuv {
namespace {

constexpr int StepsPerSecond = 8;
constexpr int FirstFill = 2, Urgent = 3, MemoryLead = 6, DiskLead = 102; // steps

// Jumps that are decoded but not yet heard. The limit keeps very short loops from being decoded far ahead.
constexpr size_t MostJumps = 64;

} // namespace

void SoundStreamSource::LoopFrom(int64_t frame) {
    // A negative frame gives a start of 0 and no repeats, so loopStart remains a valid frame.
    loopStart = std::max<int64_t>(frame, 0);
    repeatCount = frame < 0 ? 0 : Endless;
    converter->SetLoopStartSample(loopStart);
}

// Each member is computed from the one before, so their order in the struct matters. The step is
// at least 1, since Refill would decode nothing with 0. The buffer has two steps more than the
// lead.
SoundStream::Channel::Channel(std::shared_ptr<Mixer> mixer, WaveFormat format, bool fromDisk, bool is3D)
    : step(std::max(format.sampleRate / StepsPerSecond, 1)), lead(step * (fromDisk ? DiskLead : MemoryLead)),
      buffer(std::move(mixer), format, lead + 2 * step, is3D) {}

// The format is read from the converter before the source is moved into the list. A sharer with
// another format or 3D setting is ignored, and the stream gets its own channel.
SoundStream::SoundStream(std::shared_ptr<Mixer> mixer, SoundStreamSource first, bool is3D,
                         const SoundStream* sharer)
    : format(first.converter->GetFormat()),
      channel(sharer && sharer->format == format && sharer->buffer.Is3D() == is3D
                  ? sharer->channel
                  : std::make_shared<Channel>(std::move(mixer), format, first.fromDisk, is3D)) {
    sources.push_back(std::move(first));
}

// Without this, the user pointer of a shared channel could outlive its stream.
SoundStream::~SoundStream() { LeaveBuffer(); }

int SoundStream::AddSource(SoundStreamSource source) {
    // The lock must be recursive: IsPlaying and LeaveBuffer below take it again.
    const std::lock_guard guard(channel->lock);
    if (IsPlaying())
        return LogErrorAndFail("既に再生中のストリームサウンドデータにデータを追加しようとしました\n");
    if (sources.size() == MostSources)
        return LogErrorAndFail("ストリーム風サウンドの制御データ領域がいっぱいです\n");
    if (source.converter->GetFormat() != format)
        return LogErrorAndFail("フォーマットの違う音声データは同時に使うことは出来ません\n");
    LeaveBuffer(); // the buffer may already end where the new source now follows
    sources.push_back(std::move(source));
    return 0;
}

StreamBuffer* SoundStream::OwnBuffer() const {
    const std::lock_guard guard(channel->lock);
    return IsUser() ? &buffer : nullptr;
}

bool SoundStream::IsPlaying() const {
    const std::lock_guard guard(channel->lock);
    return IsUser() && buffer.IsPlaying();
}

void SoundStream::AcquireBuffer() {
    if (IsUser()) return;
    // The former user leaves while its samples are still in the buffer, since it needs them to
    // work out its position.
    if (channel->user) channel->user->LeaveBuffer();
    channel->user = this;
    buffer.Empty();
}

void SoundStream::LeaveBuffer() {
    const std::lock_guard guard(channel->lock);
    if (!IsUser()) return;
    // Read before the buffer is emptied. With several sources it is 0, because FillFirst can only
    // seek in the first one.
    const int64_t position = sources.size() == 1 ? PlayedFrames() : 0;
    buffer.Stop();
    Rewind(position);
    channel->user = nullptr;
}

// The first jump keeps the position until FillFirst seeks to it. After Rewind(3000) and 500 heard
// frames, PlayedFrames gives 3500.
void SoundStream::Rewind(int64_t frame) {
    if (IsUser()) buffer.Empty();
    jumps = {{.place = 0, .position = frame}};
    current = 0;
    pass = 0;
    fed = 0;
    started = cameRound = ended = false;
}

StreamBuffer* SoundStream::PrepareSoundBuffer(bool loop, bool restart) {
    const std::lock_guard guard(channel->lock);
    AcquireBuffer();
    if (!restart && buffer.IsPlaying()) return nullptr;
    buffer.Stop();
    // Once the last source has ended, the samples behind that point were chosen for the old loop
    // setting and don't fit a new one.
    const bool goesOnOtherwise = cameRound && loop != looping;
    // A restart at position 0 keeps the samples that Prepare has already decoded.
    if (buffer.HasEnded() || goesOnOtherwise || (restart && PlayedFrames() != 0)) Rewind(0);
    looping = loop;
    finishing = false;
    FillFirst();
    return &buffer;
}

void SoundStream::Prepare() {
    const std::lock_guard guard(channel->lock);
    // A buffer that is playing for another stream isn't taken away; this call then does nothing.
    if (!buffer.IsPlaying()) AcquireBuffer();
    if (IsUser()) FillFirst();
}

void SoundStream::FillFirst() {
    // Decodes once after each Rewind; later calls return here, so a stopped stream goes on with
    // the samples it has.
    if (std::exchange(started, true)) return;
    sources.front().converter->SeekSample(jumps.front().position);
    Feed(FirstFill * channel->step);
}

void SoundStream::Stop() {
    const std::lock_guard guard(channel->lock);
    if (IsUser()) buffer.Stop();
}

void SoundStream::FinishPass() {
    const std::lock_guard guard(channel->lock);
    // With cameRound set, a later start with a loop begins anew instead of going on behind this
    // end.
    finishing = cameRound = true;
    looping = false;
    if (sources.size() > 1 || !started) return;
    const int64_t mixed = buffer.Mixed();
    // Only a jump that isn't mixed yet can be removed. With jumps at 5000 and 9000 and 6000 frames
    // mixed, the sound ends at 9000. With none left, Advance ends it later, because finishing is
    // set.
    const auto next = std::ranges::find_if(jumps, [&](const Jump& jump) { return jump.place > mixed; });
    if (next == jumps.end()) return;
    CutBehind(next->place);
    End();
}

void SoundStream::Refill() {
    const std::lock_guard guard(channel->lock);
    if (!started || ended) return;
    // Dropping jumps that are already heard keeps the first one valid for the present position and
    // makes room for new ones.
    const int64_t heard = buffer.Heard(), queued = buffer.Queued();
    while (jumps.size() > 1 && jumps[1].place <= heard) jumps.pop_front();
    const int64_t step = channel->step;
    // Adds one step, or more when little is left: with steps of 6000 frames, 4000 queued frames
    // get 14000 more, which makes three steps.
    if (queued + step <= channel->lead) Feed(std::max(Urgent * step - queued, step));
}

void SoundStream::Feed(int64_t frames) {
    bool justAdvanced = false; // a source that is empty right after a jump stays empty
    while (frames > 0 && !ended) {
        const SoundStreamSource& source = sources[current];
        int64_t part = frames;
        // Stops exactly at the loop end: with the end at 5000 and the converter at 4500, 500
        // frames are fed. The next round has no part left and calls Advance.
        if (source.HasLoopEnd()) part = std::min(part, source.loopEnd - source.converter->Position());
        const int64_t got = part > 0 ? buffer.Feed(*source.converter, part) : 0;
        frames -= got;
        fed += got;
        if (got > 0) {
            justAdvanced = false;
        } else if (justAdvanced) {
            End();
        } else {
            // With too many jumps waiting, the rest is left for a later Refill, which tries again
            // from the same place.
            if (!Advance()) return;
            justAdvanced = true;
        }
    }
}

// Chooses what follows the end of a source. False while too many jumps are still to be heard.
bool SoundStream::Advance() {
    if (jumps.size() == MostJumps) return false;
    const SoundStreamSource& source = sources[current];
    if (!finishing && source.repeatCount == SoundStreamSource::Endless) {
        JumpTo(source.loopStart);
        return true;
    }
    // A repeatCount of 2 gives three passes: the count reaches 1 and 2, and at 3 the next source
    // follows.
    if (finishing || ++pass > source.repeatCount) {
        pass = 0;
        ++current;
    }
    if (current < sources.size()) {
        // No jump is recorded here, so positions count on across passes and sources.
        sources[current].converter->SeekSample(0);
        return true;
    }
    current = 0;
    cameRound = true;
    // JumpTo seeks in the current source, so current must be back at 0 by now.
    looping ? JumpTo(0) : End();
    return true;
}

void SoundStream::JumpTo(int64_t frame) {
    jumps.push_back({.place = fed, .position = frame});
    sources[current].converter->SeekSample(frame);
}

void SoundStream::End() {
    ended = true;
    buffer.EndHere();
}

// Leaves the converter where it was: the caller must then seek, as SetLoopEnd does, or call End,
// as FinishPass does.
void SoundStream::CutBehind(int64_t place) {
    buffer.Cut(place);
    fed = place;
    while (jumps.size() > 1 && jumps.back().place >= place) jumps.pop_back();
    ended = false;
}

int SoundStream::Seek(int64_t frame) {
    const std::lock_guard guard(channel->lock);
    if (sources.size() != 1 || frame < 0 || frame > TotalFrames()) return -1;
    const bool wasPlaying = IsPlaying();
    Stop();
    Rewind(frame);
    // Rewind emptied the buffer, so it is filled from the new position before it plays again.
    if (wasPlaying) PrepareSoundBuffer(looping, false)->Play(true);
    return 0;
}

int64_t SoundStream::PlayedFrames() const {
    const std::lock_guard guard(channel->lock);
    if (!started) return jumps.front().position;
    if (buffer.HasEnded()) return 0;
    const int64_t heard = buffer.Heard();
    const auto next = std::ranges::find_if(jumps, [&](const Jump& jump) { return jump.place > heard; });
    // The last jump at or before the heard frame applies. With place 5000 for position 1000, heard
    // frame 6200 is position 2200.
    const Jump& jump = next == jumps.begin() ? *next : *std::prev(next);
    return jump.position + std::max<int64_t>(heard - jump.place, 0);
}

int64_t SoundStream::TotalFrames() const {
    int64_t frames = 0;
    for (const SoundStreamSource& source : sources) frames += source.converter->FrameCount();
    return frames;
}

int SoundStream::SetLoopStart(int64_t frame) {
    const std::lock_guard guard(channel->lock);
    if (sources.size() != 1)
        return LogErrorAndFail(
            "二つ以上の音声ファイルから作成されたサウンドハンドルにループポイントを指定する事は出来ません\n");
    sources.front().LoopFrom(frame);
    return 0;
}

// Samples beyond the new end that are already in the buffer are removed.
int SoundStream::SetLoopEnd(int64_t frame) {
    const std::lock_guard guard(channel->lock);
    if (sources.size() != 1)
        return LogErrorAndFail(
            "二つ以上の音声ファイルから作成されたサウンドハンドルにループ開始位置を指定する事は出来ません\n");
    SoundStreamSource& source = sources.front();
    source.loopEnd = frame;
    // Before the start, nothing is decoded that would have to be cut, so storing the end is
    // enough.
    if (!source.HasLoopEnd() || !started) return 0;

    const int64_t mixed = buffer.Mixed();
    for (size_t i = 0; i < jumps.size(); ++i) {
        const int64_t begin = std::max(jumps[i].place, mixed);
        const int64_t end = i + 1 < jumps.size() ? jumps[i + 1].place : fed;
        // Finds the new end in this stretch of the buffer, but not before what is mixed. For an
        // end of 5000 in the first pass, the cut is at 5000 with 2000 frames mixed, and at 6000
        // with 6000 mixed.
        const int64_t place = std::max(jumps[i].place + frame - jumps[i].position, begin);
        if (place >= end) continue;
        CutBehind(place);
        // At this position no frames are left before the loop end, so the next Feed goes straight
        // to Advance.
        source.converter->SeekSample(frame);
        break;
    }
    return 0;
}

} // namespace ReRuv
