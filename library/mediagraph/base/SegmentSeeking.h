// Implements seeking for the graph and for the output pins of decoders. Both play one segment of a stream at
// a time. This class keeps the segment and the time format; the derived class reacts to changes.
#pragma once

#include "library/mediagraph/base/BasePin.h"
#include "library/mediagraph/interfaces/Seeking.h"

namespace ReRuv {

class SegmentSeeking : public D_IMediaSeeking {
public:
    HRESULT GetCapabilities(uint32_t& capabilities) override;
    HRESULT CheckCapabilities(uint32_t& capabilities) override;
    HRESULT IsFormatSupported(TimeFormat format) override;
    HRESULT QueryPreferredFormat(TimeFormat& format) override;
    HRESULT GetTimeFormat(TimeFormat& format) override;
    HRESULT IsUsingTimeFormat(TimeFormat format) override { return format == timeFormat ? S_OK : S_FALSE; }
    HRESULT SetTimeFormat(TimeFormat format) override;
    HRESULT GetDuration(int64_t& duration) override { return Report(Duration(), duration); }
    HRESULT GetStopPosition(int64_t& stop) override { return Report(StopTime(), stop); }
    HRESULT GetCurrentPosition(int64_t& current) override { return Report(CurrentTime(), current); }
    HRESULT ConvertTimeFormat(int64_t& target, TimeFormat targetFormat, int64_t source,
                              TimeFormat sourceFormat) override;
    HRESULT SetPositions(int64_t current, Positioning setCurrent, int64_t stop, Positioning setStop) override;
    HRESULT GetPositions(int64_t& current, int64_t& stop) override;
    HRESULT GetAvailable(int64_t& earliest, int64_t& latest) override;
    HRESULT SetRate(double rate) override; // forwards only
    HRESULT GetRate(double& rate) override;
    HRESULT GetPreroll(int64_t& preroll) override { return Report(0, preroll); }

protected:
    virtual REFERENCE_TIME Duration() = 0;
    virtual REFERENCE_TIME CurrentTime() { return PlayedSegment().start; }
    // Converts media time to frames, or back. Nothing for a stream without frames.
    virtual std::optional<int64_t> Convert(int64_t value, TimeFormat target) = 0;
    virtual HRESULT SegmentChanged() = 0; // plays the new segment from its start; called without a lock

    D_CBasePin::Segment PlayedSegment();
    REFERENCE_TIME StopTime() { return std::min(PlayedSegment().stop, Duration()); }

private:
    HRESULT Report(REFERENCE_TIME time, int64_t& position);
    HRESULT Change(const D_CBasePin::Segment& next);

    std::mutex segmentLock;
    D_CBasePin::Segment playedSegment;
    std::atomic<TimeFormat> timeFormat = TIME_FORMAT_MEDIA_TIME;
};

} // namespace ReRuv
