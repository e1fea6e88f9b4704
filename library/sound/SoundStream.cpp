#include "library/sound/SoundStream.h"

#include "library/core/Log.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int StepsPerSecond = 8;
constexpr int FirstFill = 2, Urgent = 3, MemoryLead = 6, DiskLead = 102; // steps

constexpr size_t MostJumps = 64; // fed and not yet heard: very short loops are not decoded far ahead

} // namespace

SoundStream::~SoundStream() {
    if (buffer) LeaveBuffer();
}

int SoundStream::AddSource(std::unique_ptr<SoundConverter> converter, int repeatCount, bool fromDisk,
                           const SoundStream* sharer) {
    const std::lock_guard guard(lock);
    if (buffer && IsPlaying())
        return LogErrorAndFail("既に再生中のストリームサウンドデータにデータを追加しようとしました\n");
    if (sources.size() == MostSources)
        return LogErrorAndFail("ストリーム風サウンドの制御データ領域がいっぱいです\n");
    const WaveFormat format = converter->Format();
    if (!sources.empty() && Format() != format)
        return LogErrorAndFail("フォーマットの違う音声データは同時に使うことは出来ません\n");

    if (sources.empty()) {
        step = std::max(format.sampleRate / StepsPerSecond, 1);
        lead = step * (fromDisk ? DiskLead : MemoryLead);
        if (sharer && sharer->Format() == format) {
            buffer = sharer->buffer;
            lead = std::min(lead, sharer->lead);
        } else {
            buffer = std::make_shared<StreamBuffer>(format, lead + 2 * step);
        }
    }
    sources.push_back({.converter = std::move(converter), .repeatCount = repeatCount});
    return 0;
}

void SoundStream::TakeBuffer() {
    if (IsUser()) return;
    if (buffer->user) buffer->user->LeaveBuffer();
    buffer->user = this;
    buffer->Empty();
}

void SoundStream::LeaveBuffer() {
    const std::lock_guard guard(lock);
    if (!IsUser()) return;
    const int64_t position = sources.size() == 1 ? PlayedFrames() : 0;
    buffer->Stop();
    Rewind(position);
    buffer->user = nullptr;
}

void SoundStream::Rewind(int64_t frame) {
    if (IsUser()) buffer->Empty();
    jumps = {{.heard = 0, .position = frame}};
    current = 0;
    pass = 0;
    fed = 0;
    started = cameRound = ended = false;
}

StreamBuffer* SoundStream::PrepareToPlay(bool loop, bool restart) {
    const std::lock_guard guard(lock);
    TakeBuffer();
    if (!restart && buffer->IsPlaying()) return nullptr;
    buffer->Stop();
    const bool goesOnOtherwise = cameRound && loop != looping;
    if (buffer->HasEnded() || goesOnOtherwise || (restart && PlayedFrames() != 0)) Rewind(0);
    looping = loop;
    finishing = false;
    if (!started) {
        started = true;
        sources.front().converter->SeekSample(jumps.front().position);
        Feed(FirstFill * step);
    }
    return buffer.get();
}

void SoundStream::Stop() {
    const std::lock_guard guard(lock);
    if (IsUser()) buffer->Stop();
}

void SoundStream::FinishPass() {
    const std::lock_guard guard(lock);
    finishing = cameRound = true;
    looping = false;
    if (sources.size() > 1 || !started) return;
    const int64_t heard = buffer->Heard();
    const auto next = std::ranges::find_if(jumps, [&](const Jump& jump) { return jump.heard > heard; });
    if (next == jumps.end()) return;
    CutBehind(next->heard);
    End();
}

void SoundStream::Refill() {
    const std::lock_guard guard(lock);
    if (!started || ended) return;
    const int64_t heard = buffer->Heard(), queued = buffer->Queued();
    while (jumps.size() > 1 && jumps[1].heard <= heard) jumps.pop_front();
    if (queued + step <= lead) Feed(std::max(Urgent * step - queued, step));
}

void SoundStream::Feed(int64_t frames) {
    bool justAdvanced = false; // a source that gives nothing then never will
    while (frames > 0 && !ended) {
        const Source& source = sources[current];
        int64_t part = frames;
        if (source.HasLoopEnd()) part = std::min(part, source.loopEnd - source.converter->Position());
        const int64_t got = part > 0 ? buffer->Feed(*source.converter, part) : 0;
        frames -= got;
        fed += got;
        if (got > 0) {
            justAdvanced = false;
        } else if (justAdvanced) {
            End();
        } else {
            if (!Advance()) return;
            justAdvanced = true;
        }
    }
}

// After the end of a source. False when that must wait.
bool SoundStream::Advance() {
    if (jumps.size() == MostJumps) return false;
    const Source& source = sources[current];
    if (!finishing && source.repeatCount == Endless) {
        JumpTo(source.loopStart);
        return true;
    }
    if (finishing || ++pass > source.repeatCount) {
        pass = 0;
        ++current;
    }
    if (current < sources.size()) {
        sources[current].converter->SeekSample(0);
        return true;
    }
    current = 0;
    cameRound = true;
    looping ? JumpTo(0) : End();
    return true;
}

void SoundStream::JumpTo(int64_t frame) {
    jumps.push_back({.heard = fed, .position = frame});
    sources[current].converter->SeekSample(frame);
}

void SoundStream::End() {
    ended = true;
    buffer->EndHere();
}

void SoundStream::CutBehind(int64_t heard) {
    buffer->Cut(heard);
    fed = heard;
    while (jumps.size() > 1 && jumps.back().heard >= heard) jumps.pop_back();
    ended = false;
}

int SoundStream::Seek(int64_t frame) {
    const std::lock_guard guard(lock);
    if (sources.size() != 1 || frame < 0 || frame > TotalFrames()) return -1;
    const bool wasPlaying = IsPlaying();
    Stop();
    Rewind(frame);
    if (wasPlaying) PrepareToPlay(looping, false)->Play(true);
    return 0;
}

int64_t SoundStream::PlayedFrames() const {
    const std::lock_guard guard(lock);
    if (!started) return jumps.front().position;
    if (buffer->HasEnded()) return 0;
    const int64_t heard = buffer->Heard();
    const auto next = std::ranges::find_if(jumps, [&](const Jump& jump) { return jump.heard > heard; });
    const Jump& jump = next == jumps.begin() ? *next : *std::prev(next);
    return jump.position + heard - jump.heard;
}

int64_t SoundStream::TotalFrames() const {
    int64_t frames = 0;
    for (const Source& source : sources) frames += source.converter->FrameCount();
    return frames;
}

int SoundStream::SetLoopStart(int64_t frame) {
    const std::lock_guard guard(lock);
    if (frame >= TotalFrames()) return -1;
    if (sources.size() != 1)
        return LogErrorAndFail(
            "二つ以上の音声ファイルから作成されたサウンドハンドルにループポイントを指定する事は出来ません\n");
    sources.front().loopStart = std::max<int64_t>(frame, 0);
    sources.front().repeatCount = frame < 0 ? 0 : Endless;
    return 0;
}

// What was already fed behind the new end is taken back.
int SoundStream::SetLoopEnd(int64_t frame) {
    const std::lock_guard guard(lock);
    if (sources.size() != 1)
        return LogErrorAndFail(
            "二つ以上の音声ファイルから作成されたサウンドハンドルにループ開始位置を指定する事は出来ません\n");
    Source& source = sources.front();
    source.loopEnd = frame;
    if (!source.HasLoopEnd() || !started) return 0;

    const int64_t heard = buffer->Heard();
    for (size_t i = 0; i < jumps.size(); ++i) {
        const int64_t begin = std::max(jumps[i].heard, heard);
        const int64_t end = i + 1 < jumps.size() ? jumps[i + 1].heard : fed;
        const int64_t place = std::max(jumps[i].heard + frame - jumps[i].position, begin);
        if (place >= end) continue;
        CutBehind(place);
        source.converter->SeekSample(frame);
        break;
    }
    return 0;
}

} // namespace ReRuv
