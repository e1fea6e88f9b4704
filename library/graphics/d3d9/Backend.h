// The hardware back end. It passes each call of the front end to the part of the renderer that does the work.
#pragma once

#include "library/graphics/d3d9/MaskScreen.h"

namespace ReRuv::D3D9 {

// Most calls are passed on in one line, while state that outlives a call is kept in `renderer` and
// `maskScreen`. A derived back end can replace how the device is opened and closed and still use
// `Start`, `End` and `Restore` as they are.
class Backend : public GraphicsBackend {
public:
    explicit Backend(const FrontEndRecords& records);

    // It must stay declared before `maskScreen`, which is constructed from it and has to be
    // destroyed first.
    Renderer renderer;

    int Api() const override { return Direct3D9Api; }
    bool Start(const ScreenMode& mode) override;
    // Draws that still wait in the batch are discarded, not shown.
    void End() override { CloseDevice(); }
    bool ChangeScreen(const ScreenMode& mode) override;
    void Present(const IntRect& area, bool smooth, bool wait) override;
    void Upkeep(bool all) override;
    void Flush() override;
    BackendCaps Caps() const override;
    // The question goes straight to the card, so the device must be open.
    bool IsLost() override { return renderer.device->IsLost(); }
    bool Restore() override;

    std::unique_ptr<BackendImage> CreateImage(const GraphOriginalImage& image) override;
    bool TakesCompressed(const GraphOriginalImage& image, int kind) const override;
    IntSize TextureSize(const GraphOriginalImage& image) const override;
    bool IsMultiSampled(const GraphOriginalImage& image) const override;
    bool HasOwnDepthBuffer(const GraphOriginalImage& image) const override;
    bool Upload(GraphOriginalImage& to, IntPoint at, const BaseImage& image, const BaseImage* alphaImage,
                const IntRect& from) override;
    bool Read(const Surface& from, const IntRect& rect, BaseImage& out) override;
    bool Copy(const Surface& from, const IntRect& rect, GraphOriginalImage& to, IntPoint at) override;
    void Clear(const Surface& target, const IntRect& rect) override;
    bool Fill(GraphOriginalImage& image, const IntRect& rect, uint32_t argb) override;
    bool CopyMovieFrame(const MovieHandleRecord& movie, GraphOriginalImage& to) override;
    bool CreateObject(DeviceObject& object) override;
    bool UploadObject(DeviceObject& object, int first, int count) override;

    void SetTarget(const Surface& target) override { renderer.targets.SetDrawScreen(target); }
    bool SetExtraTarget(int slot, const Surface& target) override;
    void SettingsChanged(unsigned groups) override;

    void DrawAt(const GraphDraw& draw, PointF topLeft) override;
    void DrawStretched(const GraphDraw& draw, PointF first, PointF second) override;
    void DrawTurned(const GraphDraw& draw, const Turn& turn) override;
    void DrawQuad(const GraphDraw& draw, const std::array<PointF, 4>& corners) override;
    bool DrawQuadList(const GraphDraw& draw, std::span<const GraphQuad> quads) override;
    bool DrawVertices(const GraphDraw* draw, std::span<const Vertex2D> vertices, int primitive) override;
    void DrawBox(const IntRect& box, uint32_t color, bool filled) override;
    void DrawLine(IntPoint from, IntPoint to, uint32_t color) override;
    void DrawTriangle(const std::array<IntPoint, 3>& points, uint32_t color, bool filled) override;
    void FillQuadrangle(const std::array<PointF, 4>& points, uint32_t color) override;
    void DrawOval(const Oval& oval, uint32_t color) override;
    // Calls may nest, and each one that was counted needs its `EndSubtractBlendEmulation`. Several
    // draws inside one outer pair share a single emulation, which saves inverting the draw area
    // for each of them.
    void BeginSubtractBlendEmulation() final;
    void EndSubtractBlendEmulation() final;

    bool ResizeMask(IntSize oldSize) override { return maskScreen->CreateBuffers(oldSize); }
    void ReleaseMask() override { maskScreen->ReleaseBuffers(); }
    void FillMask() override { maskScreen->Fill(); }
    void UploadMask(const IntRect& rect) override { maskScreen->UploadPlaneRect(rect); }
    void BeginMask(const IntRect& rect) override { maskScreen->BeginDraw(rect); }
    void EndMask(const IntRect& rect) override { maskScreen->EndDraw(rect); }

protected:
    // `Start` and `Restore` call this. An override that creates further device objects should let
    // them go in `CloseDevice`.
    virtual bool OpenDevice(const ScreenMode& mode);
    // This must also work when `OpenDevice` has failed or the device is already closed, since
    // `Start` and `Restore` call it after a failure.
    virtual void CloseDevice();

    std::unique_ptr<MaskScreen> maskScreen;

private:
    // The body is in BackendDraws.cpp, so only the draws there can use it.
    template <class Draw>
    void Blended(const Draw& draw);
    bool EmulatesSubtract() const;
    void SetBrightColor();
    void SetAddColor();
    void ApplySpaceSettings(unsigned groups);

    // The number of open emulation pairs. The draw area is inverted when it leaves 0 and again
    // when it returns to 0.
    int subtractDepth = 0;
};

} // namespace ReRuv::D3D9
