// The basic types of the media graph's interfaces: times, identifiers and results.
#pragma once

#include "library/core/Unknown.h"

#include <array>

namespace ReRuv {

using REFERENCE_TIME = int64_t; // in steps of 100 nanoseconds
inline constexpr REFERENCE_TIME OneMillisecond = 10'000, OneSecond = 1000 * OneMillisecond;

struct GUID {
    uint64_t high = 0, low = 0;
    bool operator==(const GUID&) const = default;
};
inline constexpr GUID GUID_NULL;

// For identifiers that never leave this program.
constexpr GUID PrivateGuid(uint64_t number) { return {0x5265'5275'7600'0000, number}; }

inline constexpr HRESULT VFW_S_NO_MORE_ITEMS = 2;
inline constexpr HRESULT VFW_S_STATE_INTERMEDIATE = 3;
inline constexpr HRESULT VFW_S_NO_STOP_TIME = 4;

// Errors of connections.
inline constexpr HRESULT VFW_E_ALREADY_CONNECTED = -100;
inline constexpr HRESULT VFW_E_NOT_CONNECTED = -101;
inline constexpr HRESULT VFW_E_INVALID_DIRECTION = -102;
inline constexpr HRESULT VFW_E_TYPE_NOT_ACCEPTED = -103;
inline constexpr HRESULT VFW_E_NO_ACCEPTABLE_TYPES = -104;
inline constexpr HRESULT VFW_E_INVALIDMEDIATYPE = -105;
inline constexpr HRESULT VFW_E_ENUM_OUT_OF_SYNC = -106;
inline constexpr HRESULT VFW_E_NOT_FOUND = -107;
inline constexpr HRESULT VFW_E_NOT_IN_GRAPH = -108;
inline constexpr HRESULT VFW_E_CANNOT_RENDER = -109;

// Errors of states and times.
inline constexpr HRESULT VFW_E_NOT_STOPPED = -120;
inline constexpr HRESULT VFW_E_WRONG_STATE = -121;
inline constexpr HRESULT VFW_E_STATE_CHANGED = -122;
inline constexpr HRESULT VFW_E_RUNTIME_ERROR = -123;
inline constexpr HRESULT VFW_E_NO_CLOCK = -124;
inline constexpr HRESULT VFW_E_TIMEOUT = -125;

// Errors of allocators and samples.
inline constexpr HRESULT VFW_E_NO_ALLOCATOR = -140;
inline constexpr HRESULT VFW_E_BADALIGN = -141;
inline constexpr HRESULT VFW_E_SIZENOTSET = -142;
inline constexpr HRESULT VFW_E_ALREADY_COMMITTED = -143;
inline constexpr HRESULT VFW_E_NOT_COMMITTED = -144;
inline constexpr HRESULT VFW_E_BUFFERS_OUTSTANDING = -145;
inline constexpr HRESULT VFW_E_BUFFER_OVERFLOW = -146;
inline constexpr HRESULT VFW_E_SAMPLE_TIME_NOT_SET = -147;
inline constexpr HRESULT VFW_E_MEDIA_TIME_NOT_SET = -148;
inline constexpr HRESULT VFW_E_SAMPLE_REJECTED = -149;
inline constexpr HRESULT VFW_E_START_TIME_AFTER_END = -150;

// Errors of calls by name.
inline constexpr HRESULT TYPE_E_ELEMENTNOTFOUND = -160;
inline constexpr HRESULT DISP_E_UNKNOWNINTERFACE = -161;

// Errors of the system keep their number.
constexpr HRESULT SystemError(int number) { return HRESULT(0x8007'0000 | uint32_t(number & 0xFFFF)); }
inline constexpr HRESULT FileNotFoundError = SystemError(2), ModuleNotFoundError = SystemError(126);

} // namespace ReRuv
