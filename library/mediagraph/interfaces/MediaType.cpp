/*
 * Builds, copies and compares media types. The builders store a format structure as raw bytes,
 * which `AM_MEDIA_TYPE::Format` reads back. Comparisons check those bytes together with the
 * format's identifier, and a null identifier can stand for a part still to be negotiated.
 */
#include "library/mediagraph/interfaces/MediaType.h"

namespace ReRuv {
namespace {

// Copies the structure's memory as it stands, so `Block` must be plain data without pointers or
// padding.
template <class Block>
std::vector<uint8_t> BytesOf(const Block& block) {
    const auto* bytes = reinterpret_cast<const uint8_t*>(&block);
    return {bytes, bytes + sizeof block};
}

bool SameFormat(const AM_MEDIA_TYPE& a, const AM_MEDIA_TYPE& b) {
    return a.formattype == b.formattype && a.format == b.format;
}

} // namespace

AM_MEDIA_TYPE MediaType_ForSound(int channels, int sampleRate) {
    // Two channels at 44100 Hz give a `blockAlign` of 4 and 176400 bytes per second.
    const WAVEFORMATEX wave{.channels = uint16_t(channels),
                            .sampleRate = uint32_t(sampleRate),
                            .bytesPerSecond = uint32_t(sampleRate * channels * 2),
                            .blockAlign = uint16_t(channels * 2),
                            .bitsPerSample = 16};
    return {.majortype = MEDIATYPE_Audio,
            .subtype = MEDIASUBTYPE_PCM,
            .sampleSize = wave.blockAlign,
            .formattype = FORMAT_WaveFormatEx,
            .format = BytesOf(wave)};
}

AM_MEDIA_TYPE MediaType_ForVideo(const GUID& subtype, int width, int height) {
    return {.majortype = MEDIATYPE_Video,
            .subtype = subtype,
            .formattype = FORMAT_VideoInfo,
            .format = BytesOf(VIDEOINFOHEADER{width, height})};
}

void MediaType_Init(AM_MEDIA_TYPE& type) { type = {}; }

void MediaType_FreeContents(AM_MEDIA_TYPE& type) {
    type.format.clear();
    type.attached = nullptr;
}

HRESULT MediaType_Copy(AM_MEDIA_TYPE& to, const AM_MEDIA_TYPE& from) try {
    to = from;
    return S_OK;
} catch (const std::bad_alloc&) {
    // The assignment may have stopped halfway, with new identifiers beside the old format block.
    MediaType_FreeContents(to);
    return E_OUTOFMEMORY;
}

std::optional<AM_MEDIA_TYPE> MediaType_NewCopy(const AM_MEDIA_TYPE& from) {
    AM_MEDIA_TYPE copy;
    if (Failed(MediaType_Copy(copy, from))) return std::nullopt;
    // Moves the block into the result, so no further allocation can fail here.
    return copy;
}

// Sample size, flags and the attached object don't count.
bool MediaType_Equals(const AM_MEDIA_TYPE& a, const AM_MEDIA_TYPE& b) {
    return a.majortype == b.majortype && a.subtype == b.subtype && SameFormat(a, b);
}

bool MediaType_IsPartial(const AM_MEDIA_TYPE& type) {
    return type.majortype == GUID_NULL || type.formattype == GUID_NULL;
}

bool MediaType_MatchesPartial(const AM_MEDIA_TYPE& full, const AM_MEDIA_TYPE& partial) {
    // The block counts only if `partial` names a format: `MEDIATYPE_Audio` alone matches sound of
    // any rate.
    return (partial.majortype == GUID_NULL || partial.majortype == full.majortype) &&
           (partial.subtype == GUID_NULL || partial.subtype == full.subtype) &&
           (partial.formattype == GUID_NULL || SameFormat(full, partial));
}

} // namespace ReRuv
