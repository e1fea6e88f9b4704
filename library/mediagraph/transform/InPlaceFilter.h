// A transform filter that works on the received sample itself and passes it on. Both pins have the same type,
// which the neighbouring filters choose, and the same allocator if possible. Otherwise each sample is copied
// first.
#pragma once

#include "library/mediagraph/transform/TransformFilter.h"

namespace ReRuv {

class D_CTransInPlaceFilter;

class D_CTransInPlaceInputPin : public D_CTransformInputPin {
public:
    explicit D_CTransInPlaceInputPin(D_CTransInPlaceFilter& owner);

    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) override;
    HRESULT GetAllocator(Ref<D_IMemAllocator>& preferred) override;
    HRESULT NotifyAllocator(D_IMemAllocator& chosen, bool readOnly) override;
    HRESULT GetAllocatorRequirements(ALLOCATOR_PROPERTIES& requirements) override;

protected:
    D_CTransInPlaceFilter& inPlace;

private:
    HRESULT GiveOutputItsOwnAllocator(D_IMemAllocator& upstream);
};

class D_CTransInPlaceOutputPin : public D_CTransformOutputPin {
public:
    explicit D_CTransInPlaceOutputPin(D_CTransformFilter& owner) : D_CTransformOutputPin(owner, "Output") {}

    HRESULT AcceptsMediaType(const AM_MEDIA_TYPE& type) override;
    HRESULT EnumMediaTypes(Ref<D_IEnumMediaTypes>& types) override;
    HRESULT FinishConnection(D_IPin& other) override;
};

class D_CTransInPlaceFilter : public D_CTransformFilter {
public:
    D_CTransInPlaceFilter(const GUID& ownClassId, bool changesData, D_IUnknown* outerObject = nullptr);

    // Each filter implements this and `AcceptsInput`. The sample is passed on only after `S_OK`.
    virtual HRESULT TransformInPlace(D_IMediaSample& sample) = 0;

    HRESULT ProcessInput(D_IMediaSample& sample) override;
    HRESULT PinConnected(PIN_DIRECTION direction, D_IPin& peer) override;
    HRESULT ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& requested) override;
    HRESULT AcceptsConversion(const AM_MEDIA_TYPE&, const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT ProposeOutputType(int, AM_MEDIA_TYPE&) override { return E_UNEXPECTED; }
    HRESULT TransformSample(D_IMediaSample&, D_IMediaSample&) override { return E_UNEXPECTED; }

    const bool modifiesData; // if true, read-only samples are copied first

private:
    HRESULT ReconnectPin(D_IPin& pin, const AM_MEDIA_TYPE& type);
    Ref<D_IMediaSample> CopySample(D_IMediaSample& sample); // null on failure
};

} // namespace ReRuv
