/*
 * Copies each sound sample and stamps the copy with the range of bytes that it takes in the file,
 * leaving room for the header at the start. `dataBytes` is the running length: it is reset when
 * streaming starts, advanced by `TransformSample`, put back by `ProcessInput` if the sample isn't
 * delivered, and used for the final header when streaming stops. The header must have the same
 * size at the start and at the stop.
 */
#include "library/mediagraph/transform/WavWriter.h"

#include "library/mediagraph/base/MediaSample.h"
#include "library/sound/WaveFile.h"

namespace ReRuv {
namespace {

// Limits the output to a WAVE byte stream. The check has to be here, because the filter's own
// `AcceptsConversion` accepts every pair of types.
class D_CWavDestOutputPin final : public D_CTransformOutputPin {
public:
    using D_CTransformOutputPin::D_CTransformOutputPin;

    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override {
        return type.majortype == MEDIATYPE_Stream && type.subtype == MEDIASUBTYPE_WAVE ? S_OK : S_FALSE;
    }
};

} // namespace

D_CWavDestFilter::D_CWavDestFilter(D_IUnknown* outerObject)
    : D_CTransformFilter(WavDestFactoryEntry.setup.classId, outerObject) {
    input = std::make_unique<D_CTransformInputPin>(*this, "In");
    output = std::make_unique<D_CWavDestOutputPin>(*this, "Out");
}

HRESULT D_CWavDestFilter::AcceptsInput(const AM_MEDIA_TYPE& type) {
    return type.formattype == FORMAT_WaveFormatEx ? S_OK : S_FALSE;
}

HRESULT D_CWavDestFilter::ProposeOutputType(int index, AM_MEDIA_TYPE& type) {
    if (index != 0) return VFW_S_NO_MORE_ITEMS;
    type.majortype = MEDIATYPE_Stream;
    type.subtype = MEDIASUBTYPE_WAVE;
    return S_OK;
}

HRESULT D_CWavDestFilter::ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& requested) {
    if (!input->IsConnected()) return E_UNEXPECTED;
    Ref<D_IMemAllocator> upstream;
    if (const HRESULT result = input->GetAllocator(upstream); Failed(result)) return result;
    // An output sample is a copy of one input sample, so one buffer as large as those upstream is
    // enough.
    requested.count = requested.alignment = 1;
    requested.size = upstream->GetProperties().size;
    ALLOCATOR_PROPERTIES granted;
    if (const HRESULT result = allocator.SetProperties(requested, granted); Failed(result)) return result;
    // An allocator can succeed and still grant less than was requested.
    return granted.count >= 1 && granted.size >= requested.size ? S_OK : E_FAIL;
}

std::vector<uint8_t> D_CWavDestFilter::Header() const {
    return WaveFileHeader(input->ConnectionType().format, dataBytes);
}

HRESULT D_CWavDestFilter::StreamingStarts() {
    dataBytes = 0;
    // `Header` reads `dataBytes`, so that is reset first.
    headerBytes = uint32_t(Header().size());
    return S_OK;
}

// A sample that isn't delivered takes no space in the file.
HRESULT D_CWavDestFilter::ProcessInput(D_IMediaSample& sample) {
    // The sample has already been counted when its delivery fails. Without putting the count back,
    // the next sample would leave a gap.
    const uint32_t before = dataBytes;
    const HRESULT result = D_CTransformFilter::ProcessInput(sample);
    if (result != S_OK) dataBytes = before;
    return result;
}

HRESULT D_CWavDestFilter::TransformSample(D_IMediaSample& from, D_IMediaSample& to) {
    if (const HRESULT result = CopySampleData(from, to); Failed(result)) return result;
    to.SetMediaType(from.GetMediaType());
    // With a header of 44 bytes and 1000 bytes of data so far, a sample of 500 bytes gets the
    // times 1044 to 1544, and `dataBytes` becomes 1500. The sum has 64 bits, so it can't wrap
    // before it is compared with the limit.
    const int64_t start = int64_t(headerBytes) + dataBytes, stop = start + to.GetActualDataLength();
    if (stop > UINT32_MAX) return E_FAIL;
    dataBytes = uint32_t(stop - headerBytes);
    to.SetTime(start, stop);
    return S_OK;
}

HRESULT D_CWavDestFilter::StreamingStops() {
    if (!output->IsConnected()) return E_FAIL;
    const Ref<D_IStream> file = Query<D_IStream>(*output->ConnectedTo());
    if (!file) return E_NOINTERFACE;
    // Position 0 is the room that the samples left free.
    const HRESULT result = file->Seek(0);
    return Failed(result) ? result : file->Write(Header());
}

std::unique_ptr<D_CBaseFilter> CreateWavDestFilter() { return std::make_unique<D_CWavDestFilter>(); }

} // namespace ReRuv
