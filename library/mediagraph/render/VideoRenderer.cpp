/*
 * Plans when a video frame is drawn and measures how well that went. `DecideDrawTime` turns the
 * sample's times into a decision, and `planned` keeps it until the draw callbacks record its
 * lateness and sleep for the throttle. The measured draw time goes back into `pacing` and so
 * affects later decisions. The getters work out their figures on request, under `filterLock`.
 */
#include "library/mediagraph/render/VideoRenderer.h"

#include "library/mediagraph/base/GraphTime.h"
#include "platform/system/Clock.h"

#include <algorithm>

namespace ReRuv {

HRESULT D_CBaseVideoRenderer::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (Offer<D_IQualProp, D_IQualityControl>(*this, id, out)) return S_OK;
    return D_CBaseRenderer::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CBaseVideoRenderer::JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) {
    // Tested before the base call, because the test needs the graph that the filter is leaving.
    if (graph && !newGraph) NotifyEvent(EC_WINDOW_DESTROYED);
    return D_CBaseRenderer::JoinFilterGraph(newGraph, newName);
}

// Sets the pause after each frame. It grows as `proportion` falls: none at 1000, 25 ms at 500, 200 ms at 0.
HRESULT D_CBaseVideoRenderer::Notify(D_IBaseFilter&, Quality quality) {
    // Negative proportions count as 0, which keeps the divisor at 167 or more. For 500 the result
    // is 388,880,000 / 667 - 330,000 = 253,028 steps, which `SleepForThrottle` cuts to 25 ms.
    throttle =
        quality.proportion >= 1000 ? 0 : 388'880'000 / (std::max(quality.proportion, 0) + 167) - 330'000;
    return S_OK;
}

HRESULT D_CBaseVideoRenderer::SetSink(D_IQualityControl* sink) {
    const ScopedCritSec guard(filterLock);
    qualitySink = sink;
    return S_OK;
}

void D_CBaseVideoRenderer::ResetTimingStats() {
    pacing = {};
    planned = {};
    statistics = {};
    framesDropped = throttle = 0;
    streamingStart = streamingEnd = SystemTime();
}

HRESULT D_CBaseVideoRenderer::StreamingBegins() {
    ResetTimingStats();
    return S_OK;
}

HRESULT D_CBaseVideoRenderer::StreamingEnds() {
    // Fixes the end, so that the average frame rate doesn't keep falling after streaming has
    // stopped.
    streamingEnd = SystemTime();
    return S_OK;
}

bool D_CBaseVideoRenderer::PlanSample(D_IMediaSample& sample) {
    const bool isPlanned = D_CBaseRenderer::PlanSample(sample);
    if (!isPlanned) ++framesDropped;
    return isPlanned;
}

HRESULT D_CBaseVideoRenderer::DecideDrawTime(D_IMediaSample& sample, REFERENCE_TIME& start,
                                             REFERENCE_TIME& stop) {
    // Both times move by the same lead, which keeps the duration. A start below the lead stays as
    // it is, so it can't become negative here.
    if (start >= FramePacing::DrawLead) {
        start -= FramePacing::DrawLead;
        stop -= FramePacing::DrawLead;
    }
    FramePacing::Frame frame{.start = start, .stop = stop, .isDiscontinuity = sample.IsDiscontinuity()};
    CurrentStreamTime(frame.now);
    // The report goes out before the decision, because its answer is part of the input of
    // `Decide`.
    frame.qualityAccepted = ReportQuality(pacing.QualityOf(frame)) == S_OK;

    const FramePacing::Decision decision = pacing.Decide(frame);
    // A dropped frame leaves `planned` untouched. Otherwise `S_OK` means to draw at once, and
    // `S_FALSE` to wait for `start`.
    if (decision.when == FramePacing::Decision::Drop) return E_FAIL;
    planned = decision;
    start = decision.start;
    return decision.when == FramePacing::Decision::Now ? S_OK : S_FALSE;
}

HRESULT D_CBaseVideoRenderer::ReportQuality(const Quality& quality) {
    // A sink that was set through `SetSink` wins; the connected pin is asked only while there is
    // none.
    if (!qualitySink && input.IsConnected()) qualitySink = Query<D_IQualityControl>(*input.ConnectedTo());
    return qualitySink ? qualitySink->Notify(*this, quality) : S_FALSE;
}

void D_CBaseVideoRenderer::DrawBegins(D_IMediaSample&) {
    statistics.RecordLateness(planned.lateness, planned.interval);
    drawStart = SystemTime();
}

void D_CBaseVideoRenderer::DrawEnds(D_IMediaSample&) {
    // Cuts the draw time to whole milliseconds: 123,456 steps become 120,000.
    pacing.NoteDrawTime(int32_t((SystemTime() - drawStart) / OneMillisecond * OneMillisecond));
    SleepForThrottle();
}

void D_CBaseVideoRenderer::NoteDirectDraw(D_IMediaSample&) {
    // `DrawBegins` sets no start time for such a frame, so `pacing` gets a note instead of a draw
    // time.
    pacing.NoteDirectDraw();
    statistics.RecordLateness(planned.lateness, planned.interval);
    SleepForThrottle();
}

void D_CBaseVideoRenderer::SleepForThrottle() const {
    Platform::SleepNanoseconds(throttle / OneMillisecond * 1'000'000);
}

int32_t D_CBaseVideoRenderer::get_FramesDroppedInRenderer() {
    const ScopedCritSec guard(filterLock);
    return framesDropped;
}

int32_t D_CBaseVideoRenderer::get_FramesDrawn() {
    const ScopedCritSec guard(filterLock);
    return statistics.FramesDrawn();
}

int32_t D_CBaseVideoRenderer::get_AvgFrameRate() {
    const ScopedCritSec guard(filterLock);
    const int64_t elapsed = ((streaming ? SystemTime() : streamingEnd) - streamingStart) / OneMillisecond;
    // Frames per 100 seconds, rounded to the nearest: 300 frames in 10,010 ms give (30,000,000 +
    // 5,005) / 10,010 = 2,997, or 29.97 per second.
    return elapsed > 0 ? int32_t((int64_t(100'000) * statistics.FramesDrawn() + elapsed / 2) / elapsed) : 0;
}

int32_t D_CBaseVideoRenderer::get_Jitter() {
    const ScopedCritSec guard(filterLock);
    return clock ? statistics.IntervalDeviation() : 0;
}

int32_t D_CBaseVideoRenderer::get_AvgSyncOffset() {
    const ScopedCritSec guard(filterLock);
    return clock ? statistics.AverageLateness() : 0;
}

int32_t D_CBaseVideoRenderer::get_DevSyncOffset() {
    const ScopedCritSec guard(filterLock);
    return clock ? statistics.LatenessDeviation() : 0;
}

} // namespace ReRuv
