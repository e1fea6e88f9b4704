// Describes the data that flows between two pins: its kind, its encoding and a format block with the details.
// A media type is a value, and each copy has a format block of its own.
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

// The format block of `FORMAT_WaveFormatEx`, laid out as in a WAVE file.
struct [[gnu::packed]] WAVEFORMATEX {
    static constexpr uint16_t Pcm = 1;
    uint16_t formatTag = Pcm, channels = 0;
    uint32_t sampleRate = 0, bytesPerSecond = 0;
    uint16_t blockAlign = 0, bitsPerSample = 0;
    uint16_t extraBytes = 0; // number of bytes that follow this block
};
static_assert(sizeof(WAVEFORMATEX) == 18);

// The format block of `FORMAT_VideoInfo`. With 8 bits per pixel, up to 256 colours follow, each as the bytes
// blue, green, red and unused.
struct VIDEOINFOHEADER {
    int32_t width = 0;
    int32_t height = 0; // above 0, RGB pictures begin with the bottom row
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

using OwnedMediaType = AM_MEDIA_TYPE; // for types that an object stores

AM_MEDIA_TYPE MediaType_ForSound(int channels, int sampleRate); // PCM of 16 bits
AM_MEDIA_TYPE MediaType_ForVideo(const GUID& subtype, int width, int height);

void MediaType_Init(AM_MEDIA_TYPE& type);         // resets all fields
void MediaType_FreeContents(AM_MEDIA_TYPE& type); // the format block and the attached object

// Copies that report a lack of memory, because a format block can have any size.
// After `E_OUTOFMEMORY`, `to` has no format block.
HRESULT MediaType_Copy(AM_MEDIA_TYPE& to, const AM_MEDIA_TYPE& from);
std::optional<AM_MEDIA_TYPE> MediaType_NewCopy(const AM_MEDIA_TYPE& from); // nothing without memory

bool MediaType_Equals(const AM_MEDIA_TYPE& a, const AM_MEDIA_TYPE& b); // compares identifiers and block
bool MediaType_IsPartial(const AM_MEDIA_TYPE& type);                   // has no major type or no format type
// `GUID_NULL` in `partial` matches everything.
bool MediaType_MatchesPartial(const AM_MEDIA_TYPE& full, const AM_MEDIA_TYPE& partial);

} // namespace ReRuv
