// Only the first filter of a stream knows its positions. The others implement the seeking interfaces with
// this class, which passes each call to the pin that is connected to their input. The result is `E_NOTIMPL`
// if that pin can't seek.
#pragma once

#include "library/mediagraph/base/ObjectBase.h"
#include "library/mediagraph/interfaces/Filters.h"
#include "library/mediagraph/interfaces/Samples.h"
#include "library/mediagraph/interfaces/Seeking.h"

#include <memory>

namespace ReRuv {

// A type library of the system would know the names of an interface's functions. This system has none, so
// both calls fail.
struct DispatchTypeInfo {
    // `info` is null after each call. Index 0 reports a missing module, and other indices report a
    // missing element.
    static HRESULT GetTypeInfo(uint32_t index, Ref<D_ITypeInfo>& info);
    static HRESULT GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids);
};

// Implements just the dispatch part of the interface, which calls functions by name or number. The
// positions themselves are left to derived classes.
class D_CMediaPosition : public D_CUnknown, public D_IMediaPosition {
public:
    using D_CUnknown::D_CUnknown;

    // One description is announced, so 0 is the only valid index, even though asking for it fails.
    uint32_t GetTypeInfoCount() override { return 1; }
    HRESULT GetTypeInfo(uint32_t index, Ref<D_ITypeInfo>& info) override;
    HRESULT GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids) override;
    // Asks the virtual `GetTypeInfo`, so a derived class that supplies a description makes this
    // work. `GetIDsOfNames` uses the static `DispatchTypeInfo` instead and would need its own
    // override.
    HRESULT Invoke(int32_t id, InterfaceId mustBeEmpty, DispatchCall& call) override;
};

// Stores no positions and looks up the connected pin anew for each call, so a new connection takes
// effect at once. Derived classes add their own knowledge through `CurrentMediaTime`.
class D_CPosPassThru : public D_CMediaPosition, public D_IMediaSeeking {
    using Seeking = D_IMediaSeeking;
    using Position = D_IMediaPosition;

public:
    // `input` is kept as a plain reference without a count, so the pin must outlive this object.
    // `owner` becomes the outer object of `D_CUnknown` and may be null.
    D_CPosPassThru(D_IUnknown* owner, D_IPin& input) : D_CMediaPosition(owner), servedPin(input) {}

    // Static, so that an owner can test an id before it has created this object. The ids must
    // match those that `NonDelegatingQueryInterface` offers.
    static bool Serves(InterfaceId id) { return id == Seeking::Id || id == Position::Id; }
    // An owner must call this version, because the plain `QueryInterface` passes the call back to
    // the owner.
    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;

    // The filter's own position, if it knows it, in the current time format.
    virtual HRESULT CurrentMediaTime(int64_t& /*start*/, int64_t* /*stop*/) { return E_FAIL; }

    HRESULT GetCapabilities(uint32_t& all) override { return Upstream(&Seeking::GetCapabilities, all); }
    HRESULT CheckCapabilities(uint32_t& some) override { return Upstream(&Seeking::CheckCapabilities, some); }
    HRESULT IsFormatSupported(TimeFormat format) override {
        return Upstream(&Seeking::IsFormatSupported, format);
    }
    HRESULT QueryPreferredFormat(TimeFormat& format) override {
        return Upstream(&Seeking::QueryPreferredFormat, format);
    }
    HRESULT GetTimeFormat(TimeFormat& format) override { return Upstream(&Seeking::GetTimeFormat, format); }
    HRESULT IsUsingTimeFormat(TimeFormat format) override {
        return Upstream(&Seeking::IsUsingTimeFormat, format);
    }
    HRESULT SetTimeFormat(TimeFormat format) override { return Upstream(&Seeking::SetTimeFormat, format); }
    HRESULT GetDuration(int64_t& duration) override { return Upstream(&Seeking::GetDuration, duration); }
    HRESULT GetStopPosition(int64_t& stop) override { return Upstream(&Seeking::GetStopPosition, stop); }
    // Unlike its neighbours, it first tries `CurrentMediaTime`.
    HRESULT GetCurrentPosition(int64_t& current) override;
    // `TIME_FORMAT_CURRENT` is passed on unresolved, since the connected pin keeps the current
    // format.
    HRESULT ConvertTimeFormat(int64_t& target, TimeFormat to, int64_t source, TimeFormat from) override {
        return Upstream(&Seeking::ConvertTimeFormat, target, to, source, from);
    }
    HRESULT SetPositions(int64_t current, Positioning setCurrent, int64_t stop,
                         Positioning setStop) override {
        return Upstream(&Seeking::SetPositions, current, setCurrent, stop, setStop);
    }
    // Goes straight to the pin, so in a renderer `current` may differ from `GetCurrentPosition`,
    // which prefers the sample on show.
    HRESULT GetPositions(int64_t& current, int64_t& stop) override {
        return Upstream(&Seeking::GetPositions, current, stop);
    }
    HRESULT GetAvailable(int64_t& earliest, int64_t& latest) override {
        return Upstream(&Seeking::GetAvailable, earliest, latest);
    }
    // At rate 0 the stream would stand still, so it is refused before the pin sees it. Judging
    // other rates, negative ones included, is left to the pin.
    HRESULT SetRate(double rate) override {
        return rate == 0 ? E_INVALIDARG : Upstream(&Seeking::SetRate, rate);
    }
    HRESULT GetRate(double& rate) override { return Upstream(&Seeking::GetRate, rate); }
    HRESULT GetPreroll(int64_t& preroll) override { return Upstream(&Seeking::GetPreroll, preroll); }

    HRESULT get_Duration(double& time) override { return Upstream(&Position::get_Duration, time); }
    HRESULT put_CurrentPosition(double time) override {
        return Upstream(&Position::put_CurrentPosition, time);
    }
    HRESULT get_CurrentPosition(double& time) override {
        return Upstream(&Position::get_CurrentPosition, time);
    }
    HRESULT get_StopTime(double& time) override { return Upstream(&Position::get_StopTime, time); }
    HRESULT put_StopTime(double time) override { return Upstream(&Position::put_StopTime, time); }
    HRESULT get_PrerollTime(double& time) override { return Upstream(&Position::get_PrerollTime, time); }
    HRESULT put_PrerollTime(double time) override { return Upstream(&Position::put_PrerollTime, time); }
    HRESULT put_Rate(double rate) override {
        return rate == 0 ? E_INVALIDARG : Upstream(&Position::put_Rate, rate);
    }
    HRESULT get_Rate(double& rate) override { return Upstream(&Position::get_Rate, rate); }
    HRESULT CanSeekForward(bool& can) override { return Upstream(&Position::CanSeekForward, can); }
    HRESULT CanSeekBackward(bool& can) override { return Upstream(&Position::CanSeekBackward, can); }

private:
    // The type of the function pointer decides which interface the peer is asked for:
    // `&Seeking::GetDuration` queries `D_IMediaSeeking`. Arguments are taken by reference, so the
    // peer writes results directly into the caller's variables. They have their own parameter pack
    // because their deduced types lack the references of the function's parameters.
    template <class Interface, class... Parameters, class... Arguments>
    HRESULT Upstream(HRESULT (Interface::*call)(Parameters...), Arguments&... arguments) {
        // Both references keep the peer alive during the call. An unconnected input ends like a
        // peer without the interface.
        const Ref<D_IPin> peer = servedPin.ConnectedTo();
        const Ref<Interface> upstream = peer ? Query<Interface>(*peer) : nullptr;
        return upstream ? (*upstream.*call)(arguments...) : E_NOTIMPL;
    }

    D_IPin& servedPin;
};

// For renderers: the current position is that of the sample on show.
class D_CRendererPosPassThru final : public D_CPosPassThru {
public:
    using D_CPosPassThru::D_CPosPassThru;

    // Meant for each sample as it is shown; its times replace the earlier ones.
    HRESULT RegisterMediaTime(D_IMediaSample& sample);
    // Afterwards the current position comes from the connected pin again, and `EndOfStream` fails
    // until another sample is registered.
    void ResetMediaTime();
    HRESULT EndOfStream(); // from now on the stop position is the current one
    // Fails while no times are registered. `stop` may be null if only the start is wanted.
    HRESULT CurrentMediaTime(int64_t& start, int64_t* stop) override;

private:
    struct Times {
        REFERENCE_TIME start = 0, stop = 0;
    };
    // Returns a copy, so that callers can go on without the lock.
    std::optional<Times> RegisteredTimes();
    void Store(std::optional<Times> newTimes);

    // Guards only `times`, as samples may be registered on one thread while another asks for the
    // position.
    D_CCritSec timeLock;
    std::optional<Times> times;
};

// The caller owns the result and deletes it through the pointer; references to it don't count.
std::unique_ptr<D_CPosPassThru> CreateSeekingPassThru(D_IUnknown* owner, bool forRenderer, D_IPin& input);

} // namespace ReRuv
