// How data travels through a graph. An allocator owns a few buffers and lends them out as samples. A sample
// returns to it when its last reference is released. Filters push samples downstream, or pull bytes from a
// reader.
#pragma once

#include "library/mediagraph/interfaces/MediaType.h"

#include <span>

namespace ReRuv {

inline constexpr uint32_t AM_SAMPLE_SPLICEPOINT = 0x1; // a sync point: needs no earlier sample
inline constexpr uint32_t AM_SAMPLE_PREROLL = 0x2;
inline constexpr uint32_t AM_SAMPLE_DATADISCONTINUITY = 0x4;
inline constexpr uint32_t AM_SAMPLE_TYPECHANGED = 0x8;
inline constexpr uint32_t AM_SAMPLE_TIMEVALID = 0x10;
inline constexpr uint32_t AM_SAMPLE_STOPVALID = 0x100;
inline constexpr uint32_t AM_STREAM_MEDIA = 0; // the stream of ordinary samples

// Calls may use only the first bytes of this record, so the order of its fields matters.
struct AM_SAMPLE2_PROPERTIES {
    uint32_t size = 0; // number of valid bytes in this record
    uint32_t typeSpecificFlags = 0;
    uint32_t sampleFlags = 0;
    int32_t actualLength = 0;
    REFERENCE_TIME start = 0, stop = 0;
    uint32_t streamId = 0;
    const AM_MEDIA_TYPE* mediaType = nullptr; // the new type, with `AM_SAMPLE_TYPECHANGED`
    uint8_t* buffer = nullptr;
    int32_t bufferSize = 0;
};

struct D_IMediaSample : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMediaSample";
    virtual uint8_t* GetPointer() = 0;
    virtual int32_t GetSize() = 0;
    virtual HRESULT GetTime(REFERENCE_TIME& start, REFERENCE_TIME& stop) = 0; // from the segment's start
    virtual void SetTime(std::optional<REFERENCE_TIME> start, std::optional<REFERENCE_TIME> stop) = 0;
    virtual bool IsSyncPoint() = 0;
    virtual void SetSyncPoint(bool on) = 0;
    virtual bool IsPreroll() = 0;
    virtual void SetPreroll(bool on) = 0;
    virtual int32_t GetActualDataLength() = 0;
    virtual HRESULT SetActualDataLength(int32_t length) = 0;
    virtual std::optional<AM_MEDIA_TYPE> GetMediaType() = 0; // only where the type changes
    virtual void SetMediaType(std::optional<AM_MEDIA_TYPE> type) = 0;
    virtual bool IsDiscontinuity() = 0;
    virtual void SetDiscontinuity(bool on) = 0;
    virtual HRESULT GetMediaTime(int64_t& start, int64_t& stop) = 0; // in frames or bytes
    virtual void SetMediaTime(std::optional<int64_t> start, int64_t stop) = 0;

    std::span<uint8_t> Buffer() { return {GetPointer(), size_t(GetSize())}; }
    std::span<const uint8_t> Data() { return {GetPointer(), size_t(GetActualDataLength())}; }
};

struct D_IMediaSample2 : D_IMediaSample {
    static constexpr InterfaceId Id = "IMediaSample2";
    virtual HRESULT GetProperties(uint32_t size, AM_SAMPLE2_PROPERTIES& properties) = 0;
    virtual HRESULT SetProperties(uint32_t size, const AM_SAMPLE2_PROPERTIES& properties) = 0;
};

struct ALLOCATOR_PROPERTIES {
    int32_t count = 0, size = 0, alignment = 0;
    int32_t prefix = 0; // bytes in front of each buffer
    bool operator==(const ALLOCATOR_PROPERTIES&) const = default;
};

inline constexpr uint32_t AM_GBF_PREVFRAMESKIPPED = 1, AM_GBF_NOTASYNCPOINT = 2, AM_GBF_NOWAIT = 4;

// Describes the sample that a filter is about to fill.
struct BufferRequest {
    std::optional<REFERENCE_TIME> start, stop;
    uint32_t flags = 0;
};

struct D_IMemAllocator : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMemAllocator";
    virtual HRESULT SetProperties(const ALLOCATOR_PROPERTIES& requested, ALLOCATOR_PROPERTIES& granted) = 0;
    virtual ALLOCATOR_PROPERTIES GetProperties() = 0;
    virtual HRESULT Commit() = 0;   // from now on samples can be taken
    virtual HRESULT Decommit() = 0; // ends this; calls that wait for a sample fail
    virtual HRESULT GetBuffer(Ref<D_IMediaSample>& sample, const BufferRequest& request) = 0; // waits for one
    virtual void ReleaseBuffer(D_IMediaSample& sample) = 0; // called by the sample
};

struct D_IMemAllocatorNotifyCallbackTemp : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMemAllocatorNotifyCallbackTemp";
    virtual void NotifyRelease() = 0; // a sample came back
};

struct D_IMemAllocatorCallbackTemp : D_IMemAllocator {
    static constexpr InterfaceId Id = "IMemAllocatorCallbackTemp";
    virtual void SetNotify(Ref<D_IMemAllocatorNotifyCallbackTemp> callback) = 0;
    virtual int32_t GetFreeCount() = 0;
};

// An input pin that samples are pushed into.
struct D_IMemInputPin : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMemInputPin";
    virtual HRESULT GetAllocator(Ref<D_IMemAllocator>& allocator) = 0; // the one that the pin prefers
    virtual HRESULT NotifyAllocator(D_IMemAllocator& allocator, bool readOnly) = 0; // the one that is used
    virtual HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES& requirements) = 0;
    virtual HRESULT Receive(D_IMediaSample& sample) = 0; // anything but `S_OK`: send no more
    virtual HRESULT ReceiveMultiple(std::span<D_IMediaSample* const> samples, int32_t& processed) = 0;
    virtual bool ReceiveCanBlock() = 0;
};

// An output pin from which bytes are pulled. The times of a sample say which bytes it wants: their positions
// multiplied by `OneSecond`. A short synchronous read returns `S_FALSE`.
struct D_IAsyncReader : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IAsyncReader";
    virtual HRESULT RequestAllocator(D_IMemAllocator& preferred, ALLOCATOR_PROPERTIES& properties,
                                     Ref<D_IMemAllocator>& actual) = 0;
    virtual HRESULT Request(D_IMediaSample& sample, uintptr_t cookie) = 0;
    virtual HRESULT WaitForNext(uint32_t milliseconds, Ref<D_IMediaSample>& sample, uintptr_t& cookie) = 0;
    virtual HRESULT SyncReadAligned(D_IMediaSample& sample) = 0;
    virtual HRESULT SyncRead(int64_t position, std::span<uint8_t> buffer) = 0;
    virtual int64_t Length(int64_t* available = nullptr) = 0;
    virtual HRESULT BeginFlush() = 0;
    virtual HRESULT EndFlush() = 0;
};

// Offered by an input pin that writes a file, so that the filter upstream can rewrite earlier parts of the
// file.
struct D_IStream : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IStream";
    virtual HRESULT Seek(int64_t position) = 0; // from the start
    virtual HRESULT Write(std::span<const uint8_t> bytes) = 0;
};

} // namespace ReRuv
