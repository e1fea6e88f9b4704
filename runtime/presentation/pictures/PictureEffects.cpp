/*
 * Carries out the effect command on a picture. Most kinds only store values and timers in
 * `effects`, which later updates and draws read; movie kinds act on the movie at once, and image
 * filters go to `ApplyEffectRecord`, which changes a private copy of the image.
 */
#include "runtime/presentation/pictures/PictureEffects.h"

#include "library/graphics/GraphMovies.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/pictures/PictureFilters.h"

namespace Tarnel {

namespace {

// The numbers of the effect command.
enum EffectKind {
    Flash = 0,
    Colour = 1,
    Offset = 2,
    Swing = 3,
    ZoomAboutPoint = 4,
    BlinkTriangle = 5,
    BlinkSawTooth = 6,
    Pulse = 7,
    PatternOnce = 8,
    PatternThereAndBack = 10,
    TurnedOffset = 11,
    Zoom = 12,
    AngleOffset = 13,
    OpacityOffset = 14,
    Wave = 17,
    MovieSpeed = 18,
    MovieSeek = 19,
    MovieSound = 20,
    FirstFilter = 21, // hue turned, hue set, blur, invert
    LastFilter = 24,
    EndEffects = 25,
    LevelFilter = 26,
    EndFilters = 27,
};

// Scripts give -200 to 200 a channel.
int32_t PackEffectColour(int red, int green, int blue) {
    // Maps the range to 0 to 200 with 100 as neutral: -200 gives 0, 0 gives 100. Whole-number
    // halving makes 51 and 50 the same.
    return PackColour(red / 2 + 100, green / 2 + 100, blue / 2 + 100);
}

void SetMovieSpeed(Picture& p, int percent) {
    p.movieSpeed = std::max(percent, 0);
    p.moviePlaying = percent > 0;
    // 0 percent or less pauses the movie and leaves the playing speed unset.
    if (!p.moviePlaying) {
        ReRuv::PauseGraphMovie(p.graph);
        return;
    }
    ReRuv::SetGraphMoviePlaySpeed(p.graph, percent * 0.01);
    ReRuv::PlayGraphMovie(p.graph, 1);
}

} // namespace

void Picture::ApplyEffect(int kind, int a, int b, int c, int frames) {
    // Effects count every update as one frame, even when it stands for several.
    if (frames >= 2) frames /= Game().values.frameFactor;

    PictureEffects& e = effects;
    switch (kind) {
    case Flash: e.flash = {PackEffectColour(a, b, c), frames, frames}; break;
    case Wave: e.wave = {PackEffectColour(a, b, c), frames, frames}; break;
    case Colour: e.colour.MoveTo(ColourChannels(PackEffectColour(a, b, c)), frames); break;
    case Offset: e.offset.MoveTo({a, b}, frames); break;
    case Swing: {
        // At least 1, so that the period is never 0. 30 frames give a half-period of 30 and a
        // timer starting at 60.
        const int halfPeriod = std::max(frames, 1);
        e.swing = {a, b, c, halfPeriod, 2 * halfPeriod};
        break;
    }
    case ZoomAboutPoint: {
        // Has to be read before `MoveTo` changes the values. At 100 percent the point has no
        // visible effect, so the zoom starts at the new point instead of sliding there from the
        // old one.
        const bool wasNeutral = e.zoomPoint.Now(2) == 100;
        e.zoomPoint.MoveTo({a, b, c}, frames);
        if (wasNeutral) e.zoomPoint.start[0] = a, e.zoomPoint.start[1] = b;
        break;
    }
    case BlinkTriangle:
    case BlinkSawTooth: e.blink = {PackEffectColour(a, b, c), frames, 0, kind - BlinkTriangle}; break;
    case Pulse: e.pulse = {a, b, 2 * frames, frames, c}; break;
    case PatternOnce:
    case PatternOnce + 1:
    // The mode follows from the number: 8 gives 0, once; 9 gives 1, loop; 10 gives 2, there and
    // back.
    case PatternThereAndBack: e.pattern = {a, b, frames, frames, kind - PatternOnce, a}; break;
    case TurnedOffset: e.turnedOffset.MoveTo({a, b}, frames); break;
    case Zoom: e.zoom.MoveTo({a, b}, frames); break;
    case AngleOffset: e.angle.MoveTo({a}, frames); break;
    case OpacityOffset: e.opacity.MoveTo({a}, frames); break;
    case MovieSpeed: SetMovieSpeed(*this, a); break;
    case MovieSeek:
        ReRuv::SeekGraphMovie(graph, a);
        moviePosition = a;
        break;
    case MovieSound:
        ReRuv::SetGraphMovieVolume(MovieVolume(a), graph);
        movieVolume = a;
        break;
    // Filters are not part of `effects`, so they outlast this and need `EndFilters`.
    case EndEffects: effects = {}; break;
    case EndFilters: ClearEffectImage(*this); break;
    default:
        // Kinds 21 to 24 become records 0 to 3 and 26 becomes 5, the numbers `RunFilter` switches
        // on. Renumbering one side breaks the other, and saved records too.
        if ((kind >= FirstFilter && kind <= LastFilter) || kind == LevelFilter)
            ApplyEffectRecord(*this, {kind - FirstFilter, a, b, c, frames});
    }
}

} // namespace Tarnel
