// One update of a picture (waiting commands, typing, effects, movie and transition), and how it is erased.
#include "library/graphics/GraphMovies.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/pictures/PictureFilters.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureMotion.h"
#include "runtime/presentation/state/SystemState.h"
#include <utility>

namespace Tarnel {

namespace {

void Run(Picture& picture, const WaitingPictureCommand& waiting) {
    using enum WaitingPictureCommand::Kind;
    const auto& command = waiting.command;
    // The kind must match what the variant holds, since std::get throws std::bad_variant_access on
    // a mismatch. Show and ShowSized carry the same command type and differ only in the flag.
    switch (waiting.kind) {
    case Show: picture.ShowShape(std::get<PictureShow>(command), false); break;
    case ShowSized: picture.ShowShape(std::get<PictureShow>(command), true); break;
    case ShowCorners: picture.ShowImage(std::get<PictureShow>(command)); break;
    case ShowText: picture.ShowText(std::get<PictureShow>(command)); break;
    case Move: picture.Move(std::get<PictureMove>(command)); break;
    case MoveCorners: picture.MoveExtended(std::get<PictureMove>(command)); break;
    case Erase: picture.Erase(std::get<PictureErase>(command)); break;
    }
}

void RunWaitingCommands(Picture& picture) {
    // The list is emptied before the loop, so that commands put back below go into a fresh vector
    // and not into the one being walked.
    for (WaitingPictureCommand& waiting : std::exchange(picture.delayed, {})) {
        // The update that brings the wait to 0 still puts the command back, and the next one runs
        // it. With a wait of 2 and a frameFactor of 1, it runs on the third update.
        if (waiting.wait > 0) {
            waiting.wait -= Game().values.frameFactor;
            picture.delayed.push_back(std::move(waiting));
            continue;
        }
        Run(picture, waiting);
        if (!waiting.trace.empty() && Game().debugText.open) Game().debugText.Append(waiting.trace);
    }
}

void CountDown(int32_t& left) { left = std::max(left - 1, 0); }

void StepPattern(PatternAnimation& a, int32_t& pattern) {
    // A step is due only when the countdown hits exactly 0. A stepLength below 1 means that the
    // animation has stopped.
    if (a.stepLength < 1 || --a.countdown != 0) return;
    const int step = a.last > a.first ? 1 : a.last < a.first ? -1 : 0;
    a.countdown = a.stepLength;
    switch (a.mode) {
    case 0:
        // Plays once: after the last pattern is reached, one more stepLength passes and then
        // stepLength 0 stops it for good.
        if (a.current == a.last)
            a.stepLength = 0;
        else
            pattern = a.current += step;
        break;
    case 1: a.current = a.current == a.last ? a.first : a.current + step; break;
    case 2:
    case -2:
        // The sign of the mode is the direction, turned at an end before the step is taken. From 1
        // to 3 the run is 1, 2, 3, 2, 1, 2, so neither end is held twice.
        if (a.current == (a.mode == 2 ? a.last : a.first)) a.mode = -a.mode;
        a.current += a.mode == 2 ? step : -step;
        break;
    }
}

void StepEffects(PictureEffects& effects, int32_t& pattern) {
    for (int32_t* left : {&effects.flash.left, &effects.wave.left, &effects.colour.left, &effects.offset.left,
                          &effects.zoomPoint.left, &effects.turnedOffset.left, &effects.zoom.left,
                          &effects.angle.left, &effects.opacity.left})
        CountDown(*left);

    constexpr int Endless = 100000; // from this count on the swing never ends
    PictureSwing& swing = effects.swing;
    if (swing.count > 0 && --swing.timer < 1) {
        // Keeps an endless count from draining while it still changes between even and odd: 100000
        // goes to 100001 when the timer runs out, and back to 100000 the next time.
        if (swing.count >= Endless && swing.count % 2 == 0) swing.count += 2;
        --swing.count;
        swing.timer = 2 * swing.halfPeriod;
    }

    ColourBlink& blink = effects.blink;
    if (blink.period > 0) {
        // With a period of 10 the phase runs from 0 to 19 in mode 0 and from 0 to 9 otherwise. 64
        // bits, because doubling a large period could overflow an int.
        const int64_t length = int64_t(blink.period) * (blink.mode == 0 ? 2 : 1);
        blink.phase = int32_t((int64_t(blink.phase) + 1) % length);
    }
    SizePulse& pulse = effects.pulse;
    // The timer falls through 0 down to minus the pause before it starts again: period 10 and
    // pause 5 go from 20 to -5, a cycle of 25 updates.
    if (pulse.period > 0 && --pulse.timer <= -pulse.pause) pulse.timer = 2 * pulse.period;
    StepPattern(effects.pattern, pattern);
}

void UpdateMovie(Picture& p) {
    if (!p.isMovie) return;
    // Must come before the position and state are read back below, because it applies the stored
    // values that those reads overwrite.
    if (p.movieResync == 1) {
        p.movieResync = 0;
        ReRuv::SeekGraphMovie(p.graph, p.moviePosition);
        ReRuv::SetGraphMoviePlaySpeed(p.graph, p.movieSpeed * 0.01);
        ReRuv::SetGraphMovieVolume(MovieVolume(p.movieVolume), p.graph);
        if (p.moviePlaying == 1)
            ReRuv::PlayGraphMovie(p.graph, 1);
        else
            ReRuv::PauseGraphMovie(p.graph);
    }
    // Kept before the state is read anew. Only a movie that was playing and has now stopped is
    // looped; one that had stopped earlier stays as it is.
    const bool wasPlaying = p.moviePlaying == 1;
    p.moviePosition = ReRuv::TellGraphMoviePosition(p.graph);
    p.moviePlaying = ReRuv::GetGraphMovieState(p.graph);
    if (!p.movieLoop || !wasPlaying || p.moviePlaying != 0) return;
    ReRuv::SeekGraphMovie(p.graph, 0);
    ReRuv::PlayGraphMovie(p.graph, 1);
    p.moviePosition = 0;
    p.moviePlaying = 1;
}

void Remove(Picture& picture) {
    ClearEffectImage(picture);
    picture.removed = picture.noImage = 1;
    picture.graph = 0;
}

} // namespace

int MovieVolume(int percent) {
    // Both percentages are multiplied, and the cube of what is missing to 100 is taken off. 50
    // percent at a bgmVolume of 80 gives 40, so 60 is missing and the result is 10000 - 2160 =
    // 7840. A product above 100 is clamped to 10000.
    const int64_t missing = 100 - int64_t(percent) * Game().state.bgmVolume / 100;
    return int(std::clamp<int64_t>(10000 - missing * missing * missing / 100, 0, 10000));
}

void Picture::UpdateFrame() {
    RunWaitingCommands(*this);
    if (erasing) StandStill(); // a move may have come after the erase
    if (isText) textBox.AdvanceTyping();
    StepEffects(effects, pattern);
    UpdateMovie(*this);

    // Counted down before the test, so an erase finishes in the same update in which its last
    // frame runs out.
    CountDownFrames();
    if (erasing && framesLeft <= 0) FinishErase();
}

void Picture::Erase(const PictureErase& erase) {
    // A second erase while one is running is ignored, so it can't restart the fade.
    if (WaitsForDelay(*this, WaitingPictureCommand::Kind::Erase, erase) || erasing) return;
    // Stays set even when the picture is removed at once below, so that a following UpdateFrame
    // still gets to FinishErase and offers the image for purging.
    erasing = 1;
    // The opacity on show is taken before the frame counters are replaced by those of the erase.
    eraseOpacity = Shown(opacity, startOpacity);
    framesLeft = framesTotal = erase.frames;
    StandStill();
    startToneR = toneR, startToneG = toneG, startToneB = toneB;
    SetTone(erase.colour);
    // Scripts often erase a picture to show it again at once: its image stays in the cache until this frame's
    // update.
    if (erase.frames <= 0) Remove(*this);
}

void Picture::FinishErase() {
    Game().pictureImages.OfferForPurge(sourceName);
    Remove(*this);
}

} // namespace Tarnel
