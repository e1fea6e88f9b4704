// The position and speed of a stream. The graph asks its renderers, which pass the calls upstream.
#pragma once

#include "library/mediagraph/interfaces/Basics.h"

#include <any>
#include <span>

namespace ReRuv {

enum TimeFormat { TIME_FORMAT_CURRENT, TIME_FORMAT_MEDIA_TIME, TIME_FORMAT_FRAME };
enum Positioning { AM_SEEKING_NoPositioning, AM_SEEKING_AbsolutePositioning };

inline constexpr uint32_t AM_SEEKING_CanSeekAbsolute = 1, AM_SEEKING_CanGetCurrentPos = 2,
                          AM_SEEKING_CanGetStopPos = 4, AM_SEEKING_CanGetDuration = 8;

// Positions are given in the current time format.
struct D_IMediaSeeking : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IMediaSeeking";
    virtual HRESULT GetCapabilities(uint32_t& capabilities) = 0;
    virtual HRESULT CheckCapabilities(uint32_t& capabilities) = 0; // removes those that are missing
    virtual HRESULT IsFormatSupported(TimeFormat format) = 0;
    virtual HRESULT QueryPreferredFormat(TimeFormat& format) = 0;
    virtual HRESULT GetTimeFormat(TimeFormat& format) = 0;
    virtual HRESULT IsUsingTimeFormat(TimeFormat format) = 0;
    virtual HRESULT SetTimeFormat(TimeFormat format) = 0;
    virtual HRESULT GetDuration(int64_t& duration) = 0;
    virtual HRESULT GetStopPosition(int64_t& stop) = 0;
    virtual HRESULT GetCurrentPosition(int64_t& current) = 0;
    virtual HRESULT ConvertTimeFormat(int64_t& target, TimeFormat targetFormat, int64_t source,
                                      TimeFormat sourceFormat) = 0;
    virtual HRESULT SetPositions(int64_t current, Positioning setCurrent, int64_t stop,
                                 Positioning setStop) = 0;
    virtual HRESULT GetPositions(int64_t& current, int64_t& stop) = 0;
    virtual HRESULT GetAvailable(int64_t& earliest, int64_t& latest) = 0;
    virtual HRESULT SetRate(double rate) = 0;
    virtual HRESULT GetRate(double& rate) = 0;
    virtual HRESULT GetPreroll(int64_t& preroll) = 0;
};

// Calls of functions by name. A type library says which names an interface has.
struct DispatchCall {
    uint16_t flags = 0;
    std::span<const std::any> parameters;
    std::any result;
};

struct D_ITypeInfo : virtual D_IUnknown {
    static constexpr InterfaceId Id = "ITypeInfo";
    virtual HRESULT GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids) = 0;
    virtual HRESULT Invoke(D_IUnknown& instance, int32_t id, DispatchCall& call) = 0;
};

struct D_IDispatch : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IDispatch";
    virtual uint32_t GetTypeInfoCount() = 0;
    virtual HRESULT GetTypeInfo(uint32_t index, Ref<D_ITypeInfo>& info) = 0;
    virtual HRESULT GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids) = 0;
    virtual HRESULT Invoke(int32_t id, InterfaceId mustBeEmpty, DispatchCall& call) = 0;
};

// Like `D_IMediaSeeking`, but with times in seconds.
struct D_IMediaPosition : D_IDispatch {
    static constexpr InterfaceId Id = "IMediaPosition";
    virtual HRESULT get_Duration(double& seconds) = 0;
    virtual HRESULT put_CurrentPosition(double seconds) = 0;
    virtual HRESULT get_CurrentPosition(double& seconds) = 0;
    virtual HRESULT get_StopTime(double& seconds) = 0;
    virtual HRESULT put_StopTime(double seconds) = 0;
    virtual HRESULT get_PrerollTime(double& seconds) = 0;
    virtual HRESULT put_PrerollTime(double seconds) = 0;
    virtual HRESULT put_Rate(double rate) = 0;
    virtual HRESULT get_Rate(double& rate) = 0;
    virtual HRESULT CanSeekForward(bool& can) = 0;
    virtual HRESULT CanSeekBackward(bool& can) = 0;
};

} // namespace ReRuv
