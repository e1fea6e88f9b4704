#include "library/mediagraph/base/Enumerators.h"

namespace ReRuv {
namespace {

HRESULT BeginFetch(size_t wanted, uint32_t* fetched) {
    if (fetched) *fetched = 0;
    return fetched || wanted <= 1 ? S_OK : E_INVALIDARG;
}

HRESULT EndFetch(uint32_t count, size_t wanted, uint32_t* fetched) {
    if (fetched) *fetched = count;
    return count == wanted ? S_OK : S_FALSE;
}

} // namespace

void D_CEnumPins::Restart() {
    walk.version = filter->PinListVersion();
    walk.pinCount = filter->PinCount();
    walk.position = 0;
}

HRESULT D_CEnumPins::Next(std::span<Ref<D_IPin>> pins, uint32_t* fetched) {
    if (const HRESULT result = BeginFetch(pins.size(), fetched); Failed(result)) return result;
    if (IsOutOfSync()) Restart();
    if (pins.empty()) return S_FALSE;

    uint32_t count = 0;
    while (count < pins.size() && walk.position < walk.pinCount) {
        D_CBasePin* pin = filter->PinAt(walk.position++);
        if (!pin) return VFW_E_ENUM_OUT_OF_SYNC;
        if (walk.returned.Contains(pin)) continue;
        walk.returned.Append(pin);
        pins[count++] = pin;
    }
    return EndFetch(count, pins.size(), fetched);
}

HRESULT D_CEnumPins::Skip(uint32_t count) {
    if (IsOutOfSync()) return VFW_E_ENUM_OUT_OF_SYNC;
    if (count > uint32_t(walk.pinCount - walk.position)) return S_FALSE;
    walk.position += int(count);
    return S_OK;
}

HRESULT D_CEnumPins::Reset() {
    Restart();
    walk.returned.Clear();
    return S_OK;
}

HRESULT D_CEnumPins::Clone(Ref<D_IEnumPins>& copy) {
    copy = nullptr;
    if (IsOutOfSync()) return VFW_E_ENUM_OUT_OF_SYNC;
    const Ref<D_CEnumPins> made = MakeSelfCounted<D_CEnumPins>(*filter);
    made->walk = walk;
    copy = made;
    return S_OK;
}

HRESULT D_CEnumMediaTypes::Next(std::span<AM_MEDIA_TYPE> types, uint32_t* fetched) {
    if (IsOutOfSync()) return VFW_E_ENUM_OUT_OF_SYNC;
    if (const HRESULT result = BeginFetch(types.size(), fetched); Failed(result)) return result;

    uint32_t count = 0;
    while (count < types.size()) {
        AM_MEDIA_TYPE type;
        if (pin->ProposeMediaType(position++, type) != S_OK) break;
        types[count++] = std::move(type);
    }
    return EndFetch(count, types.size(), fetched);
}

HRESULT D_CEnumMediaTypes::Skip(uint32_t count) {
    if (count == 0) return S_OK;
    if (IsOutOfSync()) return VFW_E_ENUM_OUT_OF_SYNC;
    position += int(count);
    AM_MEDIA_TYPE last;
    return pin->ProposeMediaType(position - 1, last) == S_OK ? S_OK : S_FALSE;
}

HRESULT D_CEnumMediaTypes::Reset() {
    position = 0;
    version = pin->MediaTypeVersion();
    return S_OK;
}

HRESULT D_CEnumMediaTypes::Clone(Ref<D_IEnumMediaTypes>& copy) {
    copy = nullptr;
    if (IsOutOfSync()) return VFW_E_ENUM_OUT_OF_SYNC;
    copy = MakeSelfCounted<D_CEnumMediaTypes>(*pin, position);
    return S_OK;
}

std::vector<Ref<D_IPin>> PinsOf(D_IBaseFilter& filter, PIN_DIRECTION direction) {
    std::vector<Ref<D_IPin>> found;
    const Ref<D_IEnumPins> pins = filter.EnumPins();
    for (Ref<D_IPin> pin; pins->NextOne(pin);)
        if (pin->QueryDirection() == direction) found.push_back(pin);
    return found;
}

Ref<D_IPin> FindPinByDirection(D_IBaseFilter& filter, PIN_DIRECTION direction) {
    const std::vector<Ref<D_IPin>> pins = PinsOf(filter, direction);
    return pins.empty() ? nullptr : pins.front();
}

} // namespace ReRuv
