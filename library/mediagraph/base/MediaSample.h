// One buffer of an allocator, with the times and flags of its data.
#pragma once

#include "library/mediagraph/interfaces/Samples.h"

#include <memory>

namespace ReRuv {

class D_CMediaSample : public D_IMediaSample2 {
public:
    // `bytes` keeps the memory of the buffer alive.
    D_CMediaSample(D_IMemAllocator& maker, std::shared_ptr<uint8_t> bytes, int32_t size);

    // For an allocator that is destroyed while the sample is in use. The sample then ends with its last
    // reference.
    static void Abandon(std::unique_ptr<D_CMediaSample> sample) { sample.release()->allocator = nullptr; }

    HRESULT QueryInterface(InterfaceId id, void*& out) override;
    uint32_t AddRef() override { return ++references; }
    uint32_t Release() override;

    uint8_t* GetPointer() override { return own.buffer; }
    int32_t GetSize() override { return own.bufferSize; }
    HRESULT GetTime(REFERENCE_TIME& start, REFERENCE_TIME& stop) override;
    void SetTime(std::optional<REFERENCE_TIME> start, std::optional<REFERENCE_TIME> stop) override;
    bool IsSyncPoint() override { return own.sampleFlags & AM_SAMPLE_SPLICEPOINT; }
    void SetSyncPoint(bool on) override { SetFlag(AM_SAMPLE_SPLICEPOINT, on); }
    bool IsPreroll() override { return own.sampleFlags & AM_SAMPLE_PREROLL; }
    void SetPreroll(bool on) override { SetFlag(AM_SAMPLE_PREROLL, on); }
    int32_t GetActualDataLength() override { return own.actualLength; }
    HRESULT SetActualDataLength(int32_t length) override;
    std::optional<AM_MEDIA_TYPE> GetMediaType() override { return mediaType; }
    void SetMediaType(std::optional<AM_MEDIA_TYPE> type) override;
    bool IsDiscontinuity() override { return own.sampleFlags & AM_SAMPLE_DATADISCONTINUITY; }
    void SetDiscontinuity(bool on) override { SetFlag(AM_SAMPLE_DATADISCONTINUITY, on); }
    HRESULT GetMediaTime(int64_t& start, int64_t& stop) override;
    void SetMediaTime(std::optional<int64_t> start, int64_t stop) override;

    HRESULT GetProperties(uint32_t size, AM_SAMPLE2_PROPERTIES& properties) override;
    HRESULT SetProperties(uint32_t size, const AM_SAMPLE2_PROPERTIES& properties) override;

private:
    void SetFlag(uint32_t flag, bool on) {
        own.sampleFlags = on ? own.sampleFlags | flag : own.sampleFlags & ~flag;
    }
    bool Fits(int32_t length) const { return length >= 0 && length <= own.bufferSize; }
    HRESULT CheckProperties(size_t length, const AM_SAMPLE2_PROPERTIES& properties) const;

    D_IMemAllocator* allocator; // not counted, because a committed allocator holds itself
    const std::shared_ptr<uint8_t> memory;
    AM_SAMPLE2_PROPERTIES own;
    std::optional<AM_MEDIA_TYPE> mediaType;
    std::optional<int64_t> mediaStart;
    int32_t mediaLength = 0;
    std::atomic<uint32_t> references = 0;
};

// Copies the data, its length and the media times. `VFW_E_BUFFER_OVERFLOW` when the data doesn't fit.
HRESULT CopySampleData(D_IMediaSample& from, D_IMediaSample& to);
void CopyMediaTime(D_IMediaSample& from, D_IMediaSample& to);

} // namespace ReRuv
