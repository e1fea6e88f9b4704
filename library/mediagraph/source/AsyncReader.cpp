/*
 * Connects a byte source to the filter that pulls from it, and translates between media samples
 * and read requests. Samples carry byte positions in their time fields, one second for each byte;
 * `DecodeRequest` turns these into a position and a buffer, and the worker does the reading. A
 * connection holds only if the peer asks for the reader interface while connecting, which
 * `askedForReader` remembers from `ValidatePeer` to `FinishConnection`.
 */
#include "library/mediagraph/source/AsyncReader.h"

#include "library/mediagraph/base/Allocator.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr GUID AsyncReaderClass{0xC553F2C0'1529'11D0, 0xB4D1'00805F6CBBEA};

// A reader that owns its source. The source is the first base class, so it is created first and destroyed
// last.
class FileReader final : private D_CFileStream, public D_CAsyncReader {
public:
    // The media type names no subtype, so `AcceptsMediaType` leaves the choice to the peer.
    explicit FileReader(std::unique_ptr<FileStream> opened)
        : D_CFileStream(std::move(opened)), D_CAsyncReader(*this, {.majortype = MEDIATYPE_Stream}) {}
};

} // namespace

D_CAsyncOutputPin::D_CAsyncOutputPin(D_CAsyncReader& owner, D_CAsyncStream& byteSource)
    : D_CBasePin(owner, "Output", PINDIR_OUTPUT), reader(owner), source(byteSource) {}

HRESULT D_CAsyncOutputPin::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (!Offer<D_IAsyncReader>(*this, id, out)) return D_CBasePin::NonDelegatingQueryInterface(id, out);
    // `FinishConnection` refuses the peer if this wasn't set since `ValidatePeer`.
    askedForReader = true;
    return S_OK;
}

HRESULT D_CAsyncOutputPin::Connect(D_IPin& receiver, const AM_MEDIA_TYPE* type) {
    // Goes through the filter, so that a derived reader can override how its output connects.
    // `ConnectOutput` then names the base class's `Connect` explicitly; a plain call would come
    // back here without end.
    return reader.ConnectOutput(receiver, type);
}

HRESULT D_CAsyncOutputPin::ProposeMediaType(int index, AM_MEDIA_TYPE& type) {
    // There is just one type to propose, at index 0. A higher index ends the enumeration, and a
    // negative one is an error.
    if (index != 0) return index < 0 ? E_INVALIDARG : VFW_S_NO_MORE_ITEMS;
    return MediaType_Copy(type, reader.mediaType);
}

HRESULT D_CAsyncOutputPin::ValidatePeer(D_IPin& other) {
    // Forgets queries from before this attempt, which would otherwise let an unsuitable peer
    // connect.
    askedForReader = false;
    return D_CBasePin::ValidatePeer(other);
}

HRESULT D_CAsyncOutputPin::AcceptsMediaType(const AM_MEDIA_TYPE& type) {
    const AM_MEDIA_TYPE& own = reader.mediaType;
    return type.majortype == own.majortype && (own.subtype == GUID_NULL || type.subtype == own.subtype)
               ? S_OK
               : S_FALSE;
}

HRESULT D_CAsyncOutputPin::ReleaseConnection() {
    askedForReader = false;
    return S_OK;
}

HRESULT D_CAsyncOutputPin::RequestAllocator(D_IMemAllocator& preferred, ALLOCATOR_PROPERTIES& properties,
                                            Ref<D_IMemAllocator>& actual) {
    const int32_t alignment = source.ReadAlignment();
    // A stricter request stays if it is a multiple: with a source alignment of 512, 1,024 is kept,
    // while 0 or 16 becomes 512.
    if (properties.alignment == 0 || properties.alignment % alignment != 0) properties.alignment = alignment;
    const auto take = [&](const Ref<D_IMemAllocator>& candidate) {
        ALLOCATOR_PROPERTIES granted;
        if (const HRESULT result = candidate->SetProperties(properties, granted); Failed(result))
            return result;
        // An allocator may grant something other than what was asked, so the result is checked
        // too.
        if (granted.alignment % alignment != 0) return VFW_E_BADALIGN;
        actual = candidate;
        return S_OK;
    };
    // The peer's allocator comes first; a new one is made only if that one fails. `actual` is set
    // only on success.
    return Succeeded(take(&preferred)) ? S_OK : take(NewMemAllocator());
}

// Makes a read request from the sample's times, and limits both to the end of the data.
HRESULT D_CAsyncOutputPin::DecodeRequest(D_IMediaSample& sample, AsyncReadRequest& request) {
    REFERENCE_TIME start = 0, stop = 0;
    if (const HRESULT result = sample.GetTime(start, stop); Failed(result)) return result;
    const int64_t position = start / OneSecond, alignment = source.ReadAlignment();
    // The end is rounded up to the alignment, so that the last block can still be read as an
    // aligned one. With 1,000 bytes and an alignment of 512 it is 1,024: a request from 512 to
    // 1,536 shrinks to 512 bytes, of which the read fills 488.
    const int64_t end = (source.ByteLength() + alignment - 1) / alignment * alignment;
    int64_t length = (stop - start) / OneSecond;
    if (position + length > end) {
        // A start beyond the end gives an empty request, not a negative length.
        length = std::max<int64_t>(end - position, 0);
        sample.SetTime(start, (position + length) * OneSecond);
    }
    // The length is negative if the sample stops before it starts. The check must precede `first`,
    // which requires that the buffer is large enough.
    if (length < 0 || length > sample.GetSize()) return VFW_E_BUFFER_OVERFLOW;
    request = {.position = position, .buffer = sample.Buffer().first(size_t(length)), .sample = &sample};
    return S_OK;
}

HRESULT D_CAsyncOutputPin::Request(D_IMediaSample& sample, uintptr_t cookie) {
    AsyncReadRequest request;
    if (const HRESULT result = DecodeRequest(sample, request); Failed(result)) return result;
    request.cookie = cookie;
    return worker.QueueRead(std::move(request));
}

HRESULT D_CAsyncOutputPin::WaitForNext(uint32_t milliseconds, Ref<D_IMediaSample>& sample,
                                       uintptr_t& cookie) {
    AsyncReadRequest request;
    const HRESULT result = worker.WaitForNext(milliseconds, request);
    // Handed back even on failure, so the caller can tell which request failed. If the wait itself
    // times out, the request is empty; a flushed request gives the same `VFW_E_TIMEOUT`, but with
    // its sample.
    sample = request.sample;
    cookie = request.cookie;
    if (Succeeded(result)) sample->SetActualDataLength(int32_t(request.buffer.size()));
    return result;
}

HRESULT D_CAsyncOutputPin::SyncReadAligned(D_IMediaSample& sample) {
    AsyncReadRequest request;
    if (const HRESULT result = DecodeRequest(sample, request); Failed(result)) return result;
    const HRESULT result = worker.SyncReadAligned(request);
    // Set after a failed read as well: a misaligned request has an empty buffer by now, so the
    // length becomes 0. A short read returns `S_FALSE` here, unlike in `WaitForNext`.
    sample.SetActualDataLength(int32_t(request.buffer.size()));
    return result;
}

D_CAsyncReader::D_CAsyncReader(D_CAsyncStream& source, AM_MEDIA_TYPE type, D_IUnknown* outerObject)
    : D_CBaseFilter(AsyncReaderClass, outerObject), mediaType(std::move(type)), output(*this, source) {}

std::unique_ptr<D_CMemReader> CreateMemReader(D_CMemStream& source, const AM_MEDIA_TYPE& type) {
    return std::make_unique<D_CMemReader>(source, type);
}

Ref<D_CAsyncReader> CreateFileReader(std::string_view path) {
    std::unique_ptr<FileStream> file = OpenFileStream(path);
    return file ? MakeCounted<FileReader>(std::move(file)) : nullptr;
}

} // namespace ReRuv
