/*
 * Implements seeking for a stream that plays one segment, made of a start, a stop and a rate. The
 * segment is kept in media time, and positions are converted from and to the caller's chosen
 * format at the border. Changes build a new segment from the present one, store it under
 * `segmentLock` and then report it through `SegmentChanged`.
 */
#include "library/mediagraph/base/SegmentSeeking.h"

namespace ReRuv {
namespace {

constexpr uint32_t Capabilities = AM_SEEKING_CanSeekAbsolute | AM_SEEKING_CanGetCurrentPos |
                                  AM_SEEKING_CanGetStopPos | AM_SEEKING_CanGetDuration;
constexpr double SlowestRate = 1e-6, FastestRate = 1e6;

} // namespace

HRESULT SegmentSeeking::GetCapabilities(uint32_t& capabilities) {
    capabilities = Capabilities;
    return S_OK;
}

HRESULT SegmentSeeking::CheckCapabilities(uint32_t& capabilities) {
    // `capabilities` keeps only the supported part of what was asked. If that removes a flag, the
    // result is `S_FALSE`.
    const uint32_t asked = std::exchange(capabilities, capabilities & Capabilities);
    return capabilities == asked ? S_OK : S_FALSE;
}

HRESULT SegmentSeeking::IsFormatSupported(TimeFormat format) {
    // Frames are supported only if `Convert` can handle them, which a trial with position 0 shows.
    return format == TIME_FORMAT_MEDIA_TIME || (format == TIME_FORMAT_FRAME && Convert(0, format)) ? S_OK
                                                                                                   : S_FALSE;
}

HRESULT SegmentSeeking::QueryPreferredFormat(TimeFormat& format) {
    format = TIME_FORMAT_MEDIA_TIME;
    return S_OK;
}

HRESULT SegmentSeeking::GetTimeFormat(TimeFormat& format) {
    format = timeFormat;
    return S_OK;
}

HRESULT SegmentSeeking::SetTimeFormat(TimeFormat format) {
    // `S_FALSE` is a success code too, so the test must compare with `S_OK`.
    if (IsFormatSupported(format) != S_OK) return E_INVALIDARG;
    timeFormat = format;
    return S_OK;
}

HRESULT SegmentSeeking::ConvertTimeFormat(int64_t& target, TimeFormat targetFormat, int64_t source,
                                          TimeFormat sourceFormat) {
    if (targetFormat == TIME_FORMAT_CURRENT) targetFormat = timeFormat;
    if (sourceFormat == TIME_FORMAT_CURRENT) sourceFormat = timeFormat;
    // `Convert` is told only the target format. Equal formats skip it, so they work even where it
    // has no answer.
    const std::optional<int64_t> converted =
        targetFormat == sourceFormat ? source : Convert(source, targetFormat);
    if (!converted) return E_INVALIDARG;
    target = *converted;
    return S_OK;
}

HRESULT SegmentSeeking::Report(REFERENCE_TIME time, int64_t& position) {
    return ConvertTimeFormat(position, TIME_FORMAT_CURRENT, time, TIME_FORMAT_MEDIA_TIME);
}

HRESULT SegmentSeeking::SetPositions(int64_t current, Positioning setCurrent, int64_t stop,
                                     Positioning setStop) {
    D_CBasePin::Segment next = PlayedSegment();
    // Playback goes on from where it is now, so a call that changes only the stop doesn't jump
    // back to the old start.
    next.start = CurrentTime();
    const auto take = [&](int64_t position, Positioning set, REFERENCE_TIME& time) {
        // Other kinds of positioning leave the time alone, and so does a failed conversion.
        // Negative positions count as 0: -50 becomes the beginning.
        if (set == AM_SEEKING_AbsolutePositioning)
            ConvertTimeFormat(time, TIME_FORMAT_MEDIA_TIME, std::max<int64_t>(position, 0),
                              TIME_FORMAT_CURRENT);
    };
    take(current, setCurrent, next.start);
    take(stop, setStop, next.stop);
    return Change(next);
}

HRESULT SegmentSeeking::GetPositions(int64_t& current, int64_t& stop) {
    GetCurrentPosition(current);
    return GetStopPosition(stop);
}

HRESULT SegmentSeeking::GetAvailable(int64_t& earliest, int64_t& latest) {
    earliest = 0;
    return GetDuration(latest);
}

HRESULT SegmentSeeking::SetRate(double rate) {
    // Written as a negated range so that NaN is refused as well, because comparisons with it are
    // false.
    if (!(rate >= SlowestRate && rate <= FastestRate)) return E_INVALIDARG;
    const D_CBasePin::Segment played = PlayedSegment();
    // An unchanged rate doesn't disturb playback. A new one continues from the current time to the
    // old stop.
    return rate == played.rate ? S_OK : Change({CurrentTime(), played.stop, rate});
}

HRESULT SegmentSeeking::GetRate(double& rate) {
    rate = PlayedSegment().rate;
    return S_OK;
}

D_CBasePin::Segment SegmentSeeking::PlayedSegment() {
    const std::lock_guard guard(segmentLock);
    return playedSegment;
}

HRESULT SegmentSeeking::Change(const D_CBasePin::Segment& next) {
    {
        // The lock ends before `SegmentChanged`, so that the code it runs can call
        // `PlayedSegment`, which takes the same lock.
        const std::lock_guard guard(segmentLock);
        playedSegment = next;
    }
    return SegmentChanged();
}

} // namespace ReRuv
