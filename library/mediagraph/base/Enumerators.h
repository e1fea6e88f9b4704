// Enumerators of a filter's pins and of the types that a pin prefers. When a version number shows that the
// list has changed, they return `VFW_E_ENUM_OUT_OF_SYNC` until `Reset`. Only `D_CEnumPins::Next` starts over
// by itself, and skips the pins that it has already returned.
#pragma once

#include "library/mediagraph/base/BasePin.h"
#include "library/mediagraph/base/ObjectList.h"

namespace ReRuv {

class D_CEnumPins final : public SelfCounted<D_IEnumPins> {
public:
    explicit D_CEnumPins(D_CBaseFilter& walked) : filter(&walked) { Restart(); }

    HRESULT Next(std::span<Ref<D_IPin>> pins, uint32_t* fetched) override;
    HRESULT Skip(uint32_t count) override;
    HRESULT Reset() override;
    HRESULT Clone(Ref<D_IEnumPins>& copy) override;

private:
    bool IsOutOfSync() const { return walk.version != filter->PinListVersion(); }
    void Restart();

    const Ref<D_CBaseFilter> filter;
    struct {
        int position = 0, pinCount = 0, version = 0;
        ObjectList<const D_CBasePin*> returned;
    } walk;
};

class D_CEnumMediaTypes final : public SelfCounted<D_IEnumMediaTypes> {
public:
    explicit D_CEnumMediaTypes(D_CBasePin& walked, int start = 0)
        : pin(&walked), position(start), version(walked.MediaTypeVersion()) {}

    HRESULT Next(std::span<AM_MEDIA_TYPE> types, uint32_t* fetched) override;
    HRESULT Skip(uint32_t count) override;
    HRESULT Reset() override;
    HRESULT Clone(Ref<D_IEnumMediaTypes>& copy) override;

private:
    bool IsOutOfSync() const { return version != pin->MediaTypeVersion(); }

    const Ref<D_CBasePin> pin;
    int position, version;
};

// All pins of a filter that have this direction.
std::vector<Ref<D_IPin>> PinsOf(D_IBaseFilter& filter, PIN_DIRECTION direction);
Ref<D_IPin> FindPinByDirection(D_IBaseFilter& filter, PIN_DIRECTION direction); // the first one or null

} // namespace ReRuv
