/*
 * Keeps the state that later draws use, stored in the shared front end record. The setters that
 * change how or where pixels land follow one path: bring the value into range or refuse it, return
 * early if nothing changes, draw a waiting model under the old values, store the new ones, then
 * tell the back end which group of settings to read again. That order matters, because the waiting
 * model reads the settings only when it is flushed. The transparent colour and the deletable flag
 * concern images and graphs made later, so they are stored without a flush or a notice.
 */
#include "library/graphics/DrawSettings.h"

#include "library/graphics/FrontEnd.h"
#include "library/graphics/d3d9/Renderer.h"
#include "library/image/LoadChain.h"

#include <algorithm>

namespace ReRuv {
namespace {

uint32_t PackColor(int red, int green, int blue) {
    // Clamping keeps a value from spilling into its neighbour's bits: (300, 128, -5) packs to
    // 0xFF8000.
    const auto channel = [](int value) { return uint32_t(std::clamp(value, 0, 255)); };
    return channel(red) << 16 | channel(green) << 8 | channel(blue);
}

// A deferred model reads the settings when it is drawn, so it must be drawn before they change. Batched
// vertices already contain theirs.
void DrawWaitingModel() {
    if (D3D9::Renderer* renderer = D3D9::ActiveRenderer()) renderer->FlushPendingModelDraw();
}

} // namespace

const DrawSettings& GetDrawSettings() { return Front().settings; }

int ResetDrawSettings() {
    FrontEnd& front = Front();
    // An open masked draw must end while the old draw area still holds.
    FinishMaskedDraw();
    DrawSettings fresh;
    fresh.target = front.settings.target;
    fresh.targetSize = front.settings.targetSize;
    fresh.transparentColor = front.settings.transparentColor;
    fresh.area = {0, 0, fresh.targetSize.width, fresh.targetSize.height};
    // The pipeline settings go back to their defaults too, before the draw settings are
    // overwritten.
    BeginPipelineChange() = {};
    front.settings = fresh;
    return front.ChangeSettings(AllSettings);
}

int SetBlendModeAndParam(int mode, int param) {
    DrawSettings& settings = Front().settings;
    // Clamped before the comparison, so 300 after 255 counts as no change and costs no flush.
    param = std::clamp(param, 0, 255);
    if (settings.blendMode == mode && settings.blendParam == param) return 0;
    DrawWaitingModel();
    settings.blendMode = mode;
    settings.blendParam = param;
    return Front().ChangeSettings(BlendSettings);
}

void GetBlendModeAndParam(int* mode, int* param) {
    if (mode) *mode = Front().settings.blendMode;
    if (param) *param = Front().settings.blendParam;
}

int SetBrightColor(int red, int green, int blue) {
    const uint32_t bright = PackColor(red, green, blue);
    if (Front().settings.bright == bright) return 0;
    DrawWaitingModel();
    Front().settings.bright = bright;
    return Front().ChangeSettings(BlendSettings);
}

int SetDrawFilterMode(int mode) {
    if (mode < 0 || mode > 2) return -1;
    if (Front().settings.filterMode == mode) return 0;
    DrawWaitingModel();
    Front().settings.filterMode = mode;
    return Front().ChangeSettings(SamplingSettings);
}

int SetDrawAreaRect(int left, int top, int right, int bottom) {
    DrawSettings& settings = Front().settings;
    // Compared after the cut: on a 640 x 480 target, (-10, 0, 700, 480) equals the full area and
    // returns early if that is already set.
    const IntRect area =
        ClipRect({left, top, right, bottom}, {0, 0, settings.targetSize.width, settings.targetSize.height});
    if (settings.area == area) return 0;
    FinishMaskedDraw();
    DrawWaitingModel();
    settings.area = area;
    return Front().ChangeSettings(AreaSettings);
}

IntRect GetDrawArea() { return Front().settings.area; }

int SetBlendGraph(int graph, int border, int range) {
    DrawSettings& settings = Front().settings;
    // Tested before anything is stored, so a refused handle leaves the old blend graph in force.
    // -1 needs no lookup.
    if (graph != -1 && !FindGraph(graph)) return -1;
    border = std::clamp(border, 0, 255);
    range = std::clamp(range, 0, 255);
    if (settings.blendGraph == graph && settings.blendBorder == border && settings.blendRange == range)
        return 0;
    DrawWaitingModel();
    settings.blendGraph = graph;
    settings.blendBorder = border;
    settings.blendRange = range;
    return Front().ChangeSettings(BlendSettings);
}

int SetTransparentColor(int red, int green, int blue) {
    Front().settings.transparentColor = PackColor(red, green, blue);
    SetDefaultLoadTransparentColor(Front().settings.transparentColor);
    return 0;
}

void GetTransparentColor(int* red, int* green, int* blue) {
    const uint32_t color = Front().settings.transparentColor;
    // The shift binds tighter than the mask, so 0xFF8000 gives red 255.
    if (red) *red = int(color >> 16 & 0xFF);
    if (green) *green = int(color >> 8 & 0xFF);
    if (blue) *blue = int(color & 0xFF);
}

int SetNewGraphsDeletableFlag(bool deletable) {
    Front().settings.newGraphsDeletable = deletable;
    return 0;
}

bool GetNewGraphsDeletableFlag() { return Front().settings.newGraphsDeletable; }

} // namespace ReRuv
