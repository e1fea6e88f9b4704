// What flows between two pins: its kind, its encoding and a block that describes it in detail. A media type
// is a value: a copy has a format block of its own, and it frees what it holds.
#pragma once

#include "library/mediagraph/interfaces/Basics.h"

#include <cstring>
#include <optional>
#include <vector>

namespace ReRuv {

inline constexpr GUID MEDIATYPE_Stream{0xE436EB83'524F'11CE, 0x9F53'0020AF0BA770}; // the bytes of a file
inline constexpr GUID MEDIATYPE_Video = PrivateGuid(1);
inline constexpr GUID MEDIATYPE_Audio = PrivateGuid(2);

inline constexpr GUID MEDIASUBTYPE_MPEG1Audio{0xE436EB87'524F'11CE, 0x9F53'0020AF0BA770};
inline constexpr GUID MEDIASUBTYPE_WAVE = PrivateGuid(10);
inline constexpr GUID MEDIASUBTYPE_PCM = PrivateGuid(11);
inline constexpr GUID MEDIASUBTYPE_RGB8 = PrivateGuid(20);
inline constexpr GUID MEDIASUBTYPE_RGB555 = PrivateGuid(21);
inline constexpr GUID MEDIASUBTYPE_RGB565 = PrivateGuid(22);
inline constexpr GUID MEDIASUBTYPE_RGB24 = PrivateGuid(23);
inline constexpr GUID MEDIASUBTYPE_RGB32 = PrivateGuid(24);
inline constexpr GUID MEDIASUBTYPE_YV12 = PrivateGuid(30);
inline constexpr GUID MEDIASUBTYPE_NV12 = PrivateGuid(31);
inline constexpr GUID MEDIASUBTYPE_NV11 = PrivateGuid(32);
inline constexpr GUID MEDIASUBTYPE_YUY2 = PrivateGuid(33);
inline constexpr GUID MEDIASUBTYPE_UYVY = PrivateGuid(34);
inline constexpr GUID MEDIASUBTYPE_YVYU = PrivateGuid(35);

inline constexpr GUID FORMAT_WaveFormatEx{0x05589F81'C356'11CE, 0xBF01'00AA0055595A};
inline constexpr GUID FORMAT_VideoInfo = PrivateGuid(40);

// The block of `FORMAT_WaveFormatEx`, as it also stands in a WAVE file.
struct [[gnu::packed]] WAVEFORMATEX {
    static constexpr uint16_t Pcm = 1;
    uint16_t formatTag = Pcm, channels = 0;
    uint32_t sampleRate = 0, bytesPerSecond = 0;
    uint16_t blockAlign = 0, bitsPerSample = 0;
    uint16_t extraBytes = 0; // that follow
};
static_assert(sizeof(WAVEFORMATEX) == 18);

// The block of `FORMAT_VideoInfo`. For 8 bits a pixel up to 256 colours follow: blue, green, red, unused.
struct VIDEOINFOHEADER {
    int32_t width = 0;
    int32_t height = 0; // of RGB pictures: above 0 the rows come from the bottom
};

struct AM_MEDIA_TYPE {
    GUID majortype, subtype;
    bool fixedSizeSamples = true, temporalCompression = false;
    uint32_t sampleSize = 1;
    GUID formattype;
    Ref<D_IUnknown> attached;
    std::vector<uint8_t> format;

    // The start of the format block; nothing when it is too short.
    template <class Block>
    std::optional<Block> Format() const {
        if (format.size() < sizeof(Block)) return std::nullopt;
        Block block;
        std::memcpy(&block, format.data(), sizeof block);
        return block;
    }
};

using OwnedMediaType = AM_MEDIA_TYPE; // one that its holder keeps

AM_MEDIA_TYPE MediaType_ForSound(int channels, int sampleRate); // PCM of 16 bits
AM_MEDIA_TYPE MediaType_ForVideo(const GUID& subtype, int width, int height);

void MediaType_Init(AM_MEDIA_TYPE& type);         // as a new one
void MediaType_FreeContents(AM_MEDIA_TYPE& type); // the format block and the attached object

// Copies for calls that answer with a result: a format block is as large as its sender likes.
HRESULT MediaType_Copy(AM_MEDIA_TYPE& to, const AM_MEDIA_TYPE& from); // after `E_OUTOFMEMORY` it has no block
std::optional<AM_MEDIA_TYPE> MediaType_NewCopy(const AM_MEDIA_TYPE& from); // nothing then

bool MediaType_Equals(const AM_MEDIA_TYPE& a, const AM_MEDIA_TYPE& b); // the three identifiers and the block
bool MediaType_IsPartial(const AM_MEDIA_TYPE& type);                   // too little is said to connect with
bool MediaType_MatchesPartial(const AM_MEDIA_TYPE& full, const AM_MEDIA_TYPE& partial); // `GUID_NULL`: any

} // namespace ReRuv
