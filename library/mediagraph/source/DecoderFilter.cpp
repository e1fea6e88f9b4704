/*
 * Turns the bytes pulled from a connected reader into timed samples of pictures and sound.
 * Connecting the input opens the streams, and each one found gets its own output pin. Activating
 * that pin starts a thread that decodes piece after piece, drops what lies before the played
 * segment and pushes the rest. A seek meanwhile flushes, joins that thread and starts another,
 * because two threads must never use one stream together.
 */
#include "library/mediagraph/source/DecoderFilter.h"

#include "library/core/Math.h"
#include "library/mediagraph/base/SegmentSeeking.h"
#include "library/mediagraph/base/StreamingPins.h"

#include <algorithm>
#include <thread>

namespace ReRuv {
namespace {

class DecodedPin final : public D_CBaseOutputPin, public SegmentSeeking {
public:
    DecodedPin(D_CBaseFilter& owner, std::string_view pinName, std::unique_ptr<DecodedStream> decoded)
        : D_CBaseOutputPin(owner, pinName), stream(std::move(decoded)) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override {
        return Offer<D_IMediaSeeking>(*this, id, out)
                   ? S_OK
                   : D_CBaseOutputPin::NonDelegatingQueryInterface(id, out);
    }

    HRESULT ProposeMediaType(int index, AM_MEDIA_TYPE& type) override {
        if (index != 0) return VFW_S_NO_MORE_ITEMS;
        type = stream->type;
        return S_OK;
    }

    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override {
        return MediaType_Equals(type, stream->type) ? S_OK : S_FALSE;
    }

    HRESULT ChooseBufferSize(D_IMemAllocator& candidate, ALLOCATOR_PROPERTIES& requested) override {
        requested.count = std::max(requested.count, 1);
        requested.size = std::max(requested.size, stream->sampleSize);
        ALLOCATOR_PROPERTIES granted;
        const HRESULT result = candidate.SetProperties(requested, granted);
        // The allocator may succeed and still grant less; buffers too small for the largest piece
        // must fail before `Fill` uses them.
        return Failed(result) || granted.size >= stream->sampleSize ? result : E_FAIL;
    }

    HRESULT Activate() override {
        const HRESULT result = D_CBaseOutputPin::Activate();
        if (Succeeded(result)) StartThread();
        return result;
    }

    // Ends the thread. The filters downstream have stopped already, so they don't block it any more.
    HRESULT Deactivate() override {
        const HRESULT result = D_CBaseOutputPin::Deactivate();
        // Assigning an empty `jthread` requests a stop and joins the old thread.
        thread = {};
        return result;
    }

private:
    REFERENCE_TIME Duration() override { return stream->duration; }

    std::optional<int64_t> Convert(int64_t value, TimeFormat target) override {
        // Sound has no frames to convert. Adding 0.5 rounds to the nearest frame: with a frame
        // time of 400000, the time 1000000 gives 2.5 + 0.5, so frame 3.
        if (stream->frameTime == 0) return std::nullopt;
        const double converted = target == TIME_FORMAT_FRAME ? double(value) / stream->frameTime
                                                             : double(value) * stream->frameTime;
        return DoubleToInt64(converted + 0.5);
    }

    HRESULT SegmentChanged() override {
        const ScopedCritSec guard(pinLock);
        // A finished thread is still joinable, so a seek after the end plays again. Without a
        // thread, the next `Activate` picks up the new segment.
        if (!thread.joinable()) return S_OK;
        // Flushing first frees a thread that is blocked downstream, which the join would otherwise
        // wait for. The flush ends after the join, so no old sample can follow it.
        PushBeginFlush();
        thread = {};
        PushEndFlush();
        StartThread();
        return S_OK;
    }

    void StartThread() {
        const Segment played = PlayedSegment();
        PushNewSegment(played.start, played.stop, played.rate);
        thread = std::jthread([this, played](std::stop_token stop) { Stream(played, stop); });
    }

    void Stream(const Segment& played, const std::stop_token& stop) {
        // The first run from 0 needs no seek. Later runs seek even to 0, because an earlier thread
        // has moved the stream.
        if (std::exchange(hasMoved, true) || played.start > 0) stream->Seek(played.start);
        for (bool isFirst = true; !stop.stop_requested();) {
            const std::optional<DecodedStream::Piece> piece = stream->DecodeNext();
            if (!piece || piece->start >= played.stop) break;
            // `Seek` may land early, so pieces that end by the segment's start are dropped;
            // `isFirst` stays true for the first one delivered.
            if (piece->stop <= played.start) continue;
            if (Deliver(*piece, played, std::exchange(isFirst, false)) != S_OK) return;
        }
        PushEndOfStream();
    }

    HRESULT Deliver(const DecodedStream::Piece& piece, const Segment& played, bool isFirst) {
        // Sample times count from the segment's start, scaled by the rate: with a start of
        // 10000000 and a rate of 2, file time 14000000 becomes 2000000. Pieces that begin earlier
        // get 0.
        const auto streamTime = [&](REFERENCE_TIME time) {
            constexpr double Never = double(INT64_MAX / 4);
            return REFERENCE_TIME(std::clamp(double(time - played.start) / played.rate, 0.0, Never));
        };
        Ref<D_IMediaSample> sample;
        if (const HRESULT result = AcquireOutputSample(sample); Failed(result)) return result;
        stream->Fill(*sample);
        sample->SetTime(streamTime(piece.start), streamTime(piece.stop));
        sample->SetSyncPoint(true);
        sample->SetDiscontinuity(isFirst);
        return PushSample(*sample);
    }

    const std::unique_ptr<DecodedStream> stream;
    bool hasMoved = false; // the stream may have left the start of the file
    std::jthread thread;   // runs while the filter is not stopped
};

class DecoderFilter final : public D_CBaseFilter {
public:
    explicit DecoderFilter(PictureForm form) : D_CBaseFilter(PrivateGuid(100)), pictureForm(form) {}

    // Pins are only added, so their number also serves as the version.
    int PinListVersion() override { return PinCount(); }
    int PinCount() override { return 1 + int(outputs.size()); }
    D_CBasePin* PinAt(int index) override {
        if (index == 0) return &input;
        return index > 0 && index < PinCount() ? outputs[size_t(index - 1)].get() : nullptr;
    }

private:
    class PullingPin final : public D_CBasePin {
    public:
        explicit PullingPin(DecoderFilter& owner) : D_CBasePin(owner, "In", PINDIR_INPUT), decoder(owner) {}

        HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override {
            return type.majortype == MEDIATYPE_Stream ? S_OK : S_FALSE;
        }
        HRESULT FinishConnection(D_IPin& other) override {
            return decoder.OpenStreams(Query<D_IAsyncReader>(other));
        }
        // The outputs outlive the connection, so `OpenStreams` refuses a second one.
        HRESULT ReleaseConnection() override { return S_OK; }

        // This pin pulls its data, so nothing is pushed into it.
        HRESULT EndOfStream() override { return E_UNEXPECTED; }
        HRESULT BeginFlush() override { return E_UNEXPECTED; }
        HRESULT EndFlush() override { return E_UNEXPECTED; }

    private:
        DecoderFilter& decoder;
    };

    HRESULT OpenStreams(const Ref<D_IAsyncReader>& file) {
        if (!file || !outputs.empty()) return E_FAIL;
        if (input.ConnectionType().subtype == MEDIASUBTYPE_MPEG1Audio) {
            AddOutput("Sound", OpenMpegAudioStream(*file));
        } else {
            AddOutput("Pictures", OpenPictureStream(file, pictureForm));
            AddOutput("Sound", OpenSoundStream(file));
        }
        return outputs.empty() ? VFW_E_TYPE_NOT_ACCEPTED : S_OK;
    }

    void AddOutput(std::string_view pinName, std::unique_ptr<DecodedStream> stream) {
        // A null stream means that the file lacks it, and no pin appears.
        if (stream) outputs.push_back(std::make_unique<DecodedPin>(*this, pinName, std::move(stream)));
    }

    const PictureForm pictureForm;
    PullingPin input{*this};
    std::vector<std::unique_ptr<DecodedPin>> outputs;
};

} // namespace

Ref<D_CBaseFilter> CreateDecoderFilter(PictureForm form) { return MakeCounted<DecoderFilter>(form); }

} // namespace ReRuv
