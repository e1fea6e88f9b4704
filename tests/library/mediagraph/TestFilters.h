// A source and a sink that the test controls, on a clock that only the test moves.
#pragma once

#include "library/mediagraph/FilterGraph.h"
#include "library/mediagraph/render/NullRenderer.h"
#include "platform/system/Clock.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <future>
#include <thread>

namespace ReRuv {

using Bytes = std::vector<uint8_t>;

// Waits for something that another thread will do. False when it hasn't happened after half a minute.
template <class Condition>
bool Eventually(Condition condition) {
    // Measured on the real clock, because the one that the tests move may stand still here.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

// Gives the call 30 real milliseconds to return. A true answer means that it hasn't come back yet,
// not that it never would.
inline bool StaysBlocked(std::future<HRESULT>& call) {
    return call.wait_for(std::chrono::milliseconds(30)) == std::future_status::timeout;
}

class TestSource : public D_CBaseFilter {
public:
    // Mono sound at 8000 Hz unless the test offers something else.
    explicit TestSource(std::vector<AM_MEDIA_TYPE> offered = {MediaType_ForSound(1, 8000)})
        : D_CBaseFilter(GUID_NULL) {
        pin.types = std::move(offered);
    }

    int PinCount() override { return 1; }
    D_CBasePin* PinAt(int) override { return &pin; }
    int PinListVersion() override { return version; }

    // Times in milliseconds.
    HRESULT Push(const Bytes& data, int start = 0, int stop = 0, std::optional<AM_MEDIA_TYPE> newType = {}) {
        Ref<D_IMediaSample> sample;
        // Fails while the allocator isn't committed, that is, before the graph is paused or run.
        if (const HRESULT result = pin.AcquireOutputSample(sample); Failed(result)) return result;
        // The data must fit the buffer: at least 1000 bytes are asked for on connecting, but a
        // test may put in a smaller allocator.
        std::ranges::copy(data, sample->GetPointer());
        sample->SetActualDataLength(int32_t(data.size()));
        // The default times of 0 make a sample due as soon as the graph runs.
        sample->SetTime(start * OneMillisecond, stop * OneMillisecond);
        sample->SetMediaType(std::move(newType));
        return pin.PushSample(*sample);
    }
    // Pushes a single byte of 1. The future of `std::async` waits in its destructor, so a test has
    // to free the push, by time, flush or stop, before it lets the future go.
    std::future<HRESULT> PushAside(int start, int stop) {
        return std::async(std::launch::async, [=, this] { return Push({1}, start, stop); });
    }

    struct Pin : D_CBaseOutputPin {
        using D_CBaseOutputPin::D_CBaseOutputPin;
        HRESULT ProposeMediaType(int index, AM_MEDIA_TYPE& type) override {
            // The cast turns a negative index into a huge one, so it ends the list as well.
            if (size_t(index) >= types.size()) return VFW_S_NO_MORE_ITEMS;
            type = types[size_t(index)];
            return S_OK;
        }
        HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override {
            return std::ranges::any_of(types, [&](const auto& own) { return MediaType_Equals(own, type); })
                       ? S_OK
                       : S_FALSE;
        }
        HRESULT ChooseBufferSize(D_IMemAllocator& candidate, ALLOCATOR_PROPERTIES& requested) override {
            // Smaller wishes are raised to one buffer of 1000 bytes, larger ones are kept.
            requested.count = std::max(requested.count, 1);
            requested.size = std::max(requested.size, 1000);
            return candidate.SetProperties(requested, requested);
        }
        HRESULT Notify(D_IBaseFilter&, Quality quality) override {
            // Atomic, as the message can come from a pushing thread while the test reads. 0 means
            // that none has come.
            lastProportion = quality.proportion;
            return S_OK;
        }
        std::vector<AM_MEDIA_TYPE> types;
        std::atomic<int> lastProportion = 0;
    } pin{*this, "Out"};
    int version = 1;
};

class TestSink : public NullRenderer {
public:
    D_CBaseInputPin& Pin() { return input; }
    // Returns a copy made under the renderer's lock, because samples may arrive on another thread.
    Bytes Received() {
        const ScopedCritSec guard(rendererLock);
        return received;
    }

    GUID refusedType;
    // For comparing addresses only; the buffer may have gone back to its allocator.
    const uint8_t* lastBuffer = nullptr;

private:
    HRESULT TestInputType(const AM_MEDIA_TYPE& type) override {
        return type.majortype == refusedType ? S_FALSE : S_OK;
    }
    HRESULT PresentSample(D_IMediaSample& sample) override {
        received.insert(received.end(), sample.Data().begin(), sample.Data().end());
        lastBuffer = sample.GetPointer();
        return S_OK;
    }

    Bytes received;
};

// Filters are made with `Add`, so that they outlive the graph.
class GraphRun : public testing::Test, Platform::ClockSource {
protected:
    // The members, the graph among them, are made before this body runs and thus before the clock
    // is replaced.
    GraphRun() { Platform::SetClockSource(this); }
    void TearDown() override { graph = nullptr; } // its timers must end before the real clock is back
    ~GraphRun() override {
        filters.clear();
        Platform::SetClockSource(nullptr);
        // By now the graph, the filters and the members of derived fixtures are gone, so an object
        // that is left means a reference was never released.
        EXPECT_EQ(D_CBaseObject::ObjectCount(), 0);
    }

    template <class Filter, class... Arguments>
    Filter& Add(Arguments&&... arguments) {
        // The filter lives on the heap, so the returned reference stays valid when the vector
        // grows.
        filters.push_back(std::make_unique<Filter>(std::forward<Arguments>(arguments)...));
        EXPECT_EQ(graph->AddFilter(*filters.back(), "Filter"), S_OK);
        return static_cast<Filter&>(*filters.back());
    }

    Ref<D_IMediaControl> Control() { return Query<D_IMediaControl>(*graph); }
    // The clock counts nanoseconds and the graph units of 100, so stream time 0 is the present
    // moment.
    HRESULT RunNow() { return Query<D_IMediaFilter>(*graph)->Run(now / 100); } // without waiting for data
    EventCode Outcome(uint32_t milliseconds = 30'000) {
        return Query<D_IMediaEvent>(*graph)->WaitForCompletion(milliseconds);
    }
    void Pass(int milliseconds) {
        // Widened before multiplying, since 3000 milliseconds in nanoseconds are already too many
        // for an int. The timers must then be told to look at the moved clock.
        Sleep(milliseconds * int64_t(1'000'000));
        Platform::CheckTimers();
    }

    std::atomic<int64_t> now = 1'000'000'000;
    std::vector<std::unique_ptr<D_CBaseFilter>> filters;
    Ref<D_IGraphBuilder> graph = CreateFilterGraph();

private:
    int64_t Nanoseconds() override { return now; }
    // Doesn't wait: whoever sleeps moves the clock on by that much and continues.
    void Sleep(int64_t nanoseconds) override { now += nanoseconds; }
    int64_t SecondsSince1970() override { return 0; }
};

} // namespace ReRuv
