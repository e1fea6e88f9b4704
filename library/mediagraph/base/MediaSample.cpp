/*
 * Keeps the state of one buffer in a single properties record, `own`, which the separate setters
 * and `SetProperties` both change. The media type and the media times live beside it, and `own`
 * only points to the type. When the last reference goes, the sample clears what belonged to its
 * data and returns to its allocator, or deletes itself if the allocator is gone.
 */
#include "library/mediagraph/base/MediaSample.h"

#include <algorithm>

namespace ReRuv {
namespace {

using Properties = AM_SAMPLE2_PROPERTIES;

constexpr uint32_t SettableFlags = 0x1DF;

// Whether the first `length` bytes of a record contain the whole field.
template <class Field>
bool Covers(size_t length, const Properties& record, const Field& field) {
    // Compares the end of the field with `length`: with 8 bytes, a 4-byte field at offset 4 is
    // covered, but one at offset 8 is not.
    return reinterpret_cast<const char*>(&field + 1) - reinterpret_cast<const char*>(&record) <=
           ptrdiff_t(length);
}

} // namespace

// `memory` is declared before `own`, so `memory.get()` already sees the moved pointer. A new
// sample counts as full.
D_CMediaSample::D_CMediaSample(D_IMemAllocator& maker, std::shared_ptr<uint8_t> bytes, int32_t size)
    : allocator(&maker),
      memory(std::move(bytes)), own{.actualLength = size, .buffer = memory.get(), .bufferSize = size} {}

HRESULT D_CMediaSample::QueryInterface(InterfaceId id, void*& out) {
    return Offer<D_IMediaSample, D_IMediaSample2, D_IUnknown>(*this, id, out) ? S_OK : E_NOINTERFACE;
}

uint32_t D_CMediaSample::Release() {
    if (const uint32_t left = --references) return left;
    // Clears what the next user must not inherit. The start and stop values stay, but without
    // their flags they don't count.
    SetMediaType(std::nullopt);
    mediaStart.reset();
    own.sampleFlags = own.typeSpecificFlags = own.streamId = 0;
    if (allocator)
        allocator->ReleaseBuffer(*this);
    else
        delete this;
    return 0;
}

HRESULT D_CMediaSample::GetTime(REFERENCE_TIME& start, REFERENCE_TIME& stop) {
    if (!(own.sampleFlags & (AM_SAMPLE_TIMEVALID | AM_SAMPLE_STOPVALID))) return VFW_E_SAMPLE_TIME_NOT_SET;
    const bool hasStop = own.sampleFlags & AM_SAMPLE_STOPVALID;
    start = own.start;
    // A sample with only a start gets the shortest possible stop: start 500 gives stop 501 and
    // `VFW_S_NO_STOP_TIME`.
    stop = hasStop ? own.stop : own.start + 1;
    return hasStop ? S_OK : VFW_S_NO_STOP_TIME;
}

// A stop without a start is ignored. Values that aren't given stay in `own`, but their flags go
// off.
void D_CMediaSample::SetTime(std::optional<REFERENCE_TIME> start, std::optional<REFERENCE_TIME> stop) {
    SetFlag(AM_SAMPLE_TIMEVALID, start.has_value());
    SetFlag(AM_SAMPLE_STOPVALID, start && stop);
    if (start) own.start = *start;
    if (start && stop) own.stop = *stop;
}

HRESULT D_CMediaSample::SetActualDataLength(int32_t length) {
    if (!Fits(length)) return VFW_E_BUFFER_OVERFLOW;
    own.actualLength = length;
    return S_OK;
}

void D_CMediaSample::SetMediaType(std::optional<AM_MEDIA_TYPE> type) {
    mediaType = std::move(type);
    // The record must point to the sample's own copy, and the flag must agree with it, so all
    // three change together here.
    own.mediaType = mediaType ? &*mediaType : nullptr;
    SetFlag(AM_SAMPLE_TYPECHANGED, mediaType.has_value());
}

HRESULT D_CMediaSample::GetMediaTime(int64_t& start, int64_t& stop) {
    if (!mediaStart) return VFW_E_MEDIA_TIME_NOT_SET;
    start = *mediaStart;
    stop = start + mediaLength;
    return S_OK;
}

void D_CMediaSample::SetMediaTime(std::optional<int64_t> start, int64_t stop) {
    mediaStart = start;
    // Only the distance from the start is kept: 1000 to 1250 is stored as 1000 and 250.
    if (start) mediaLength = int32_t(stop - *start);
}

HRESULT D_CMediaSample::GetProperties(uint32_t size, Properties& properties) {
    Properties all = own;
    // A caller with a shorter record gets only its first `size` bytes, and the `size` field says
    // how many were filled. The copied `mediaType` pointer leads into this sample, so it ends with
    // the sample's current type.
    all.size = std::min<uint32_t>(size, sizeof all);
    std::memcpy(static_cast<void*>(&properties), &all, all.size);
    return S_OK;
}

// Looks only at fields that the given length covers and changes nothing, so that `SetProperties`
// can refuse a record as a whole.
HRESULT D_CMediaSample::CheckProperties(size_t length, const Properties& given) const {
    const auto covers = [&](const auto& field) { return Covers(length, given, field); };
    if (covers(given.sampleFlags)) {
        // Whoever switches the time on must also supply it, so the record has to reach to the end
        // of `stop`.
        const bool getsTime = given.sampleFlags & ~own.sampleFlags & AM_SAMPLE_TIMEVALID;
        if (given.sampleFlags & ~SettableFlags || (getsTime && !covers(given.stop))) return E_INVALIDARG;
    }
    if (covers(given.actualLength) && !Fits(given.actualLength)) return E_INVALIDARG;
    // The buffer can't be exchanged: only null or the present address is accepted.
    if (covers(given.buffer) && given.buffer && given.buffer != own.buffer) return E_INVALIDARG;
    if (covers(given.bufferSize)) {
        const bool isOtherSize = given.bufferSize != 0 && given.bufferSize != own.bufferSize;
        if (isOtherSize || given.bufferSize < given.actualLength) return E_INVALIDARG;
    }
    if (covers(given.mediaType) && given.sampleFlags & AM_SAMPLE_TYPECHANGED && !given.mediaType)
        return E_POINTER;
    return S_OK;
}

HRESULT D_CMediaSample::SetProperties(uint32_t size, const Properties& given) {
    if (size < sizeof given.size) return S_OK;
    if (size > sizeof given || given.size > sizeof given) return E_INVALIDARG;
    const size_t length = std::min(size, given.size);
    if (const HRESULT result = CheckProperties(length, given); Failed(result)) return result;
    // The type is copied before the first write to `own`, so running out of memory leaves the
    // sample as it was.
    std::optional<AM_MEDIA_TYPE> newType;
    if (Covers(length, given, given.mediaType) && given.sampleFlags & AM_SAMPLE_TYPECHANGED) {
        newType = MediaType_NewCopy(*given.mediaType);
        if (!newType) return E_OUTOFMEMORY;
    }

    const auto take = [&](auto field) {
        if (Covers(length, given, given.*field)) own.*field = given.*field;
    };
    take(&Properties::typeSpecificFlags);
    take(&Properties::sampleFlags);
    take(&Properties::actualLength);
    take(&Properties::start);
    take(&Properties::stop);
    take(&Properties::streamId);
    if (newType) SetMediaType(std::move(newType));
    // The flags just taken may contradict the stored type. A record without
    // `AM_SAMPLE_TYPECHANGED` doesn't remove a type, so the flag is set again from what the sample
    // really holds.
    SetFlag(AM_SAMPLE_TYPECHANGED, mediaType.has_value());
    return S_OK;
}

HRESULT CopySampleData(D_IMediaSample& from, D_IMediaSample& to) {
    // Setting the length first makes the target check its capacity before any byte is written.
    if (const HRESULT result = to.SetActualDataLength(from.GetActualDataLength()); Failed(result))
        return result;
    std::ranges::copy(from.Data(), to.GetPointer());
    CopyMediaTime(from, to);
    return S_OK;
}

void CopyMediaTime(D_IMediaSample& from, D_IMediaSample& to) {
    // If the source has no media times, the target keeps its own.
    if (int64_t start = 0, stop = 0; from.GetMediaTime(start, stop) == S_OK) to.SetMediaTime(start, stop);
}

} // namespace ReRuv
