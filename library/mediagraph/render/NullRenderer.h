// Accepts any stream and discards its data.
#pragma once

#include "library/mediagraph/render/BaseRenderer.h"

namespace ReRuv {

class NullRenderer : public D_CBaseRenderer {
public:
    NullRenderer() : D_CBaseRenderer({0xC1F400A4'3F08'11D3, 0x9F0B'006008039E37}) {}

protected:
    HRESULT TestInputType(const AM_MEDIA_TYPE&) override { return S_OK; }
    HRESULT PresentSample(D_IMediaSample&) override { return S_OK; }
};

} // namespace ReRuv
