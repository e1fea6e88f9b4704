// The base class of video renderers. It paces the frames, reports to the filters upstream how well it keeps
// up, and keeps statistics. A quality report to the renderer itself slows it down.
#pragma once

#include "library/mediagraph/render/BaseRenderer.h"
#include "library/mediagraph/render/FramePacing.h"

namespace ReRuv {

class D_CBaseVideoRenderer : public D_CBaseRenderer, public D_IQualProp, public D_IQualityControl {
public:
    using D_CBaseRenderer::D_CBaseRenderer;

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;
    HRESULT JoinFilterGraph(D_IFilterGraph* newGraph, std::string_view newName) override;

    HRESULT Notify(D_IBaseFilter& sender, Quality quality) override;
    HRESULT SetSink(D_IQualityControl* sink) override;

    int32_t get_FramesDroppedInRenderer() override;
    int32_t get_FramesDrawn() override;
    int32_t get_AvgFrameRate() override;
    int32_t get_Jitter() override;
    int32_t get_AvgSyncOffset() override;
    int32_t get_DevSyncOffset() override;

protected:
    HRESULT StreamingBegins() override;
    HRESULT StreamingEnds() override;
    bool PlanSample(D_IMediaSample& sample) override;
    HRESULT DecideDrawTime(D_IMediaSample& sample, REFERENCE_TIME& start, REFERENCE_TIME& stop) override;
    void DrawBegins(D_IMediaSample& sample) override;
    void DrawEnds(D_IMediaSample& sample) override;

    virtual void ResetTimingStats();
    virtual HRESULT ReportQuality(const Quality& quality); // `S_OK`: the receiver reacts
    virtual void NoteDirectDraw(D_IMediaSample& sample);   // for a frame that is drawn by other means

private:
    void SleepForThrottle() const;

    FramePacing pacing;
    FramePacing::Decision planned; // for the frame that is drawn next
    FrameStatistics statistics;
    int32_t framesDropped = 0;
    REFERENCE_TIME drawStart = 0, streamingStart = 0, streamingEnd = 0; // system times
    std::atomic<int32_t> throttle = 0; // pause after each frame, in steps of 100 ns
};

} // namespace ReRuv
