// A transform filter that works on the sample that it receives and passes that one on. Both sides have one
// type, which the neighbours choose, and where it can be one allocator too; else each sample is copied first.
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

    // What each filter must say, beside `AcceptsInput`. Only after `S_OK` does the sample go on.
    virtual HRESULT TransformInPlace(D_IMediaSample& sample) = 0;

    HRESULT ProcessInput(D_IMediaSample& sample) override;
    HRESULT PinConnected(PIN_DIRECTION direction, D_IPin& peer) override;
    HRESULT ChooseOutputBuffers(D_IMemAllocator& allocator, ALLOCATOR_PROPERTIES& requested) override;
    HRESULT AcceptsConversion(const AM_MEDIA_TYPE&, const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT ProposeOutputType(int, AM_MEDIA_TYPE&) override { return E_UNEXPECTED; }
    HRESULT TransformSample(D_IMediaSample&, D_IMediaSample&) override { return E_UNEXPECTED; }

    const bool modifiesData; // then it can't work in read-only samples

private:
    HRESULT ReconnectPin(D_IPin& pin, const AM_MEDIA_TYPE& type);
    Ref<D_IMediaSample> CopySample(D_IMediaSample& sample); // none on failure
};

} // namespace ReRuv
