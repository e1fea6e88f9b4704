// Turns a sound stream into the bytes of a WAVE file, for a filter downstream that writes files. The times of
// its output samples are byte positions in the file. The header contains the length, so it is written when
// the graph stops, through the `D_IStream` of the next filter's pin.
#pragma once

#include "library/mediagraph/transform/TransformFilter.h"

namespace ReRuv {

class D_CWavDestFilter final : public D_CTransformFilter {
public:
    explicit D_CWavDestFilter(D_IUnknown* outerObject = nullptr);

    HRESULT AcceptsInput(const AM_MEDIA_TYPE& type) override;
    HRESULT AcceptsConversion(const AM_MEDIA_TYPE&, const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT ProposeOutputType(int index, AM_MEDIA_TYPE& type) override;
    HRESULT ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& requested) override;
    HRESULT StreamingStarts() override;
    HRESULT ProcessInput(D_IMediaSample& sample) override;
    HRESULT TransformSample(D_IMediaSample& from, D_IMediaSample& to) override;
    HRESULT StreamingStops() override;

private:
    std::vector<uint8_t> Header() const;

    uint32_t headerBytes = 0, dataBytes = 0;
};

std::unique_ptr<D_CBaseFilter> CreateWavDestFilter();

// An entry for a list of known filters: a description, and a function that creates the filter.
struct FilterFactoryEntry {
    AMOVIESETUP_FILTER setup;
    std::unique_ptr<D_CBaseFilter> (*create)();
};
inline constexpr FilterFactoryEntry WavDestFactoryEntry{
    {.classId = {0x3C78B8E2'6C4D'11D1, 0xADE2'0000F8754B99}, .name = "WAV Dest", .merit = 0x200000},
    CreateWavDestFilter};

} // namespace ReRuv
