/*
 * Answers position calls for filters that don't know positions themselves. A renderer's variant
 * remembers the times of the sample on show, in media time, and has the connected pin convert them
 * to the current format. `GetCurrentPosition` tries that knowledge first and asks the pin only if
 * there is none.
 */
#include "library/mediagraph/base/PositionPassThrough.h"

namespace ReRuv {

HRESULT DispatchTypeInfo::GetTypeInfo(uint32_t index, Ref<D_ITypeInfo>& info) {
    info = nullptr;
    return index == 0 ? ModuleNotFoundError : TYPE_E_ELEMENTNOTFOUND;
}

HRESULT DispatchTypeInfo::GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids) {
    Ref<D_ITypeInfo> info;
    const HRESULT result = GetTypeInfo(0, info);
    return info ? info->GetIDsOfNames(names, ids) : result;
}

HRESULT D_CMediaPosition::GetTypeInfo(uint32_t index, Ref<D_ITypeInfo>& info) {
    return DispatchTypeInfo::GetTypeInfo(index, info);
}

HRESULT D_CMediaPosition::GetIDsOfNames(std::span<const std::string_view> names, std::span<int32_t> ids) {
    return DispatchTypeInfo::GetIDsOfNames(names, ids);
}

HRESULT D_CMediaPosition::Invoke(int32_t id, InterfaceId mustBeEmpty, DispatchCall& call) {
    if (!mustBeEmpty.empty()) return DISP_E_UNKNOWNINTERFACE;
    Ref<D_ITypeInfo> info;
    const HRESULT result = GetTypeInfo(0, info);
    // Without type information the caller gets the error of `GetTypeInfo`.
    return info ? info->Invoke(*this, id, call) : result;
}

HRESULT D_CPosPassThru::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    // The base class comes last, since it offers only `D_IUnknown` and clears `out` for other ids.
    return Offer<Seeking, Position>(*this, id, out) ? S_OK : D_CUnknown::NonDelegatingQueryInterface(id, out);
}

HRESULT D_CPosPassThru::GetCurrentPosition(int64_t& current) {
    if (Succeeded(CurrentMediaTime(current, nullptr))) return S_OK;
    return Upstream(&Seeking::GetCurrentPosition, current);
}

std::optional<D_CRendererPosPassThru::Times> D_CRendererPosPassThru::RegisteredTimes() {
    const ScopedCritSec guard(timeLock);
    return times;
}

void D_CRendererPosPassThru::Store(std::optional<Times> newTimes) {
    const ScopedCritSec guard(timeLock);
    times = newTimes;
}

HRESULT D_CRendererPosPassThru::RegisterMediaTime(D_IMediaSample& sample) {
    Times shown;
    // A missing stop time is a success code, so such a sample is stored too. One without any time
    // leaves the earlier times in place.
    if (const HRESULT result = sample.GetTime(shown.start, shown.stop); Failed(result)) return result;
    Store(shown);
    return S_OK;
}

void D_CRendererPosPassThru::ResetMediaTime() { Store(std::nullopt); }

HRESULT D_CRendererPosPassThru::EndOfStream() {
    // Without a registered sample there is no position to move to the end.
    if (!RegisteredTimes()) return E_FAIL;
    int64_t stop = 0;
    const HRESULT result = GetStopPosition(stop);
    if (Failed(result)) return result;
    // The stored times are in media time, whatever the current format. If no filter can convert the value, it
    // stays as it is.
    ConvertTimeFormat(stop, TIME_FORMAT_MEDIA_TIME, stop, TIME_FORMAT_CURRENT);
    // Start and stop are equal because nothing is left to show after the stop position.
    Store(Times{stop, stop});
    return result;
}

HRESULT D_CRendererPosPassThru::CurrentMediaTime(int64_t& start, int64_t* stop) {
    // Works on a copy, so `timeLock` isn't held while the conversions call another filter.
    const std::optional<Times> shown = RegisteredTimes();
    if (!shown) return E_FAIL;
    const HRESULT result =
        ConvertTimeFormat(start, TIME_FORMAT_CURRENT, shown->start, TIME_FORMAT_MEDIA_TIME);
    // If only the second conversion fails, `start` has already been written.
    if (Failed(result) || !stop) return result;
    return ConvertTimeFormat(*stop, TIME_FORMAT_CURRENT, shown->stop, TIME_FORMAT_MEDIA_TIME);
}

std::unique_ptr<D_CPosPassThru> CreateSeekingPassThru(D_IUnknown* owner, bool forRenderer, D_IPin& input) {
    if (forRenderer) return std::make_unique<D_CRendererPosPassThru>(owner, input);
    return std::make_unique<D_CPosPassThru>(owner, input);
}

} // namespace ReRuv
