#include "library/mediagraph/FilterGraph.h"

#include "library/mediagraph/base/GraphTime.h"
#include "library/mediagraph/base/SegmentSeeking.h"
#include "library/mediagraph/manager/GraphEvents.h"
#include "library/mediagraph/manager/GraphWiring.h"
#include "library/mediagraph/render/BaseRenderer.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr REFERENCE_TIME StartLead = OneMillisecond; // lets all filters hear of a start before it is due
constexpr uint32_t LongestCue = 5000;                // milliseconds that a start waits for the first samples

class FilterGraph final : public D_CUnknown,
                          public D_IFilterGraph2,
                          public D_IMediaControl,
                          public D_IMediaFilter,
                          public SegmentSeeking,
                          public D_IMediaEvent,
                          public D_IMediaEventSink,
                          public D_IBasicAudio {
public:
    explicit FilterGraph(PictureForm form) : wiring(*this, form) {}

    ~FilterGraph() override {
        Stop();
        wiring.RemoveAll();
    }

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override {
        const bool isOffered =
            Offer<D_IFilterGraph, D_IGraphBuilder, D_IFilterGraph2, D_IMediaControl, D_IMediaFilter,
                  D_IMediaSeeking, D_IMediaEvent, D_IMediaEventSink, D_IBasicAudio>(*this, id, out);
        return isOffered ? S_OK : D_CUnknown::NonDelegatingQueryInterface(id, out);
    }

    HRESULT AddFilter(D_IBaseFilter& filter, std::string_view name) override {
        return wiring.Add(filter, name);
    }
    std::vector<Ref<D_IBaseFilter>> EnumFilters() override { return wiring.Filters(); }
    HRESULT Connect(D_IPin& output, D_IPin& input) override { return wiring.Connect(output, input); }
    HRESULT Disconnect(D_IPin& pin) override { return pin.Disconnect(); }
    HRESULT Reconnect(D_IPin& pin) override { return wiring.Reconnect(pin, nullptr); }
    HRESULT ReconnectEx(D_IPin& pin, const AM_MEDIA_TYPE* type) override {
        return wiring.Reconnect(pin, type);
    }
    HRESULT Render(D_IPin& output) override { return wiring.Render(output); }
    HRESULT RenderFile(std::string_view path) override { return wiring.RenderFile(path); }

    HRESULT Stop() override;
    HRESULT Pause() override;
    HRESULT Run() override;
    HRESULT Run(REFERENCE_TIME start) override;
    HRESULT GetState(uint32_t milliseconds, FILTER_STATE& current) override;
    HRESULT SetSyncSource(Ref<D_IReferenceClock> newClock) override;
    Ref<D_IReferenceClock> GetSyncSource() override { return clock; }
    GUID GetClassID() override { return {0xE436EBB3'524F'11CE, 0x9F53'0020AF0BA770}; }

    HRESULT Notify(EventCode code, HRESULT, D_IBaseFilter* sender) override {
        events.Notify(code, sender);
        return S_OK;
    }
    EventCode WaitForCompletion(uint32_t milliseconds) override {
        return events.WaitForCompletion(milliseconds);
    }

    HRESULT put_Volume(int volume) override;

private:
    REFERENCE_TIME Duration() override;
    REFERENCE_TIME CurrentTime() override;
    std::optional<int64_t> Convert(int64_t value, TimeFormat target) override;
    HRESULT SegmentChanged() override;

    REFERENCE_TIME ClockTime() const { return clock ? clock->GetTime() : 0; }
    REFERENCE_TIME StreamTime() const {
        return state == State_Running ? ClockTime() - streamStart : pausedAt;
    }
    void Rewind();

    // Calls all filters, downstream first, so that none sends to one that isn't ready. Returns the first
    // failure.
    template <class Call>
    HRESULT TellFilters(Call call) {
        HRESULT firstFailure = S_OK;
        for (const Ref<D_IBaseFilter>& filter : wiring.DownstreamFirst())
            if (const HRESULT result = call(*filter); Failed(result) && Succeeded(firstFailure))
                firstFailure = result;
        return firstFailure;
    }

    template <class Interface>
    std::vector<Ref<Interface>> OfRenderers() {
        std::vector<Ref<Interface>> found;
        for (const Ref<D_IBaseFilter>& renderer : wiring.Renderers())
            if (Ref<Interface> offered = Query<Interface>(*renderer)) found.push_back(std::move(offered));
        return found;
    }

    GraphWiring wiring;
    GraphEvents events;
    Ref<D_IReferenceClock> clock = CreateSystemClock();
    FILTER_STATE state = State_Stopped;
    REFERENCE_TIME streamStart = 0;       // clock time at which the stream began, while it runs
    REFERENCE_TIME pausedAt = -StartLead; // stream time while it doesn't run
};

void FilterGraph::Rewind() {
    pausedAt = -StartLead;
    events.Forget();
}

HRESULT FilterGraph::Stop() {
    const HRESULT result = TellFilters([](D_IBaseFilter& filter) { return filter.Stop(); });
    state = State_Stopped;
    Rewind();
    return result;
}

HRESULT FilterGraph::Pause() {
    if (state == State_Paused) return S_OK;
    if (state == State_Stopped)
        TellFilters([&](D_IBaseFilter& filter) { return filter.SetSyncSource(clock); });
    pausedAt = StreamTime();
    state = State_Paused;
    const HRESULT result = TellFilters([](D_IBaseFilter& filter) { return filter.Pause(); });
    if (Failed(result)) Stop();
    return result;
}

// The stream time starts only when the renderers have something to show.
HRESULT FilterGraph::Run() {
    if (state == State_Running) return S_OK;
    if (const HRESULT result = Pause(); Failed(result)) return result;
    FILTER_STATE cued;
    GetState(LongestCue, cued);
    return Run(ClockTime() - pausedAt);
}

HRESULT FilterGraph::Run(REFERENCE_TIME start) {
    if (state == State_Running) return S_OK;
    if (const HRESULT result = Pause(); Failed(result)) return result;
    events.Expect(wiring.Renderers());
    streamStart = start;
    state = State_Running;
    return TellFilters([&](D_IBaseFilter& filter) { return filter.Run(start); });
}

HRESULT FilterGraph::GetState(uint32_t milliseconds, FILTER_STATE& current) {
    HRESULT result = S_OK;
    for (const Ref<D_IBaseFilter>& filter : wiring.Filters())
        if (result == S_OK) result = filter->GetState(milliseconds, current);
    current = state;
    return result;
}

HRESULT FilterGraph::SetSyncSource(Ref<D_IReferenceClock> newClock) {
    if (state != State_Stopped) return VFW_E_NOT_STOPPED;
    clock = std::move(newClock);
    return S_OK;
}

HRESULT FilterGraph::put_Volume(int volume) {
    if (volume < Silence || volume > 0) return E_INVALIDARG;
    const std::vector<Ref<D_IBasicAudio>> sounds = OfRenderers<D_IBasicAudio>();
    for (const Ref<D_IBasicAudio>& sound : sounds) sound->put_Volume(volume);
    return sounds.empty() ? E_NOTIMPL : S_OK;
}

// The streams always use media time. The graph converts other time formats itself.
REFERENCE_TIME FilterGraph::Duration() {
    REFERENCE_TIME longest = 0;
    for (const Ref<D_IMediaSeeking>& stream : OfRenderers<D_IMediaSeeking>())
        if (REFERENCE_TIME duration = 0; Succeeded(stream->GetDuration(duration)))
            longest = std::max(longest, duration);
    return longest;
}

std::optional<int64_t> FilterGraph::Convert(int64_t value, TimeFormat target) {
    const TimeFormat source = target == TIME_FORMAT_FRAME ? TIME_FORMAT_MEDIA_TIME : TIME_FORMAT_FRAME;
    for (const Ref<D_IMediaSeeking>& stream : OfRenderers<D_IMediaSeeking>())
        if (int64_t converted = 0; Succeeded(stream->ConvertTimeFormat(converted, target, value, source)))
            return converted;
    return std::nullopt;
}

REFERENCE_TIME FilterGraph::CurrentTime() {
    const D_CBasePin::Segment played = PlayedSegment();
    const REFERENCE_TIME stop = StopTime();
    const double passed = double(std::max<REFERENCE_TIME>(StreamTime(), 0)) * played.rate;
    const double left = double(stop - played.start) - passed;
    // Renderers signal their end a little early. If the end comes much earlier, the file is shorter than it
    // claims.
    const bool isCutShort = events.WaitForCompletion(0) != EC_NONE &&
                            (!clock || left > 2 * D_CBaseRenderer::ShortestEndDelay * played.rate);
    return left <= 0 || isCutShort ? stop : played.start + REFERENCE_TIME(passed);
}

HRESULT FilterGraph::SegmentChanged() {
    const bool wasRunning = state == State_Running;
    if (wasRunning) Pause();
    const D_CBasePin::Segment played = PlayedSegment();
    for (const Ref<D_IMediaSeeking>& stream : OfRenderers<D_IMediaSeeking>()) {
        stream->SetRate(played.rate);
        stream->SetPositions(played.start, AM_SEEKING_AbsolutePositioning, played.stop,
                             AM_SEEKING_AbsolutePositioning);
    }
    Rewind();
    return wasRunning ? Run() : S_OK;
}

} // namespace

Ref<D_IGraphBuilder> CreateFilterGraph(PictureForm form) { return MakeCounted<FilterGraph>(form); }

} // namespace ReRuv
