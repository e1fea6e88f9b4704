// The two filters over the screen: one for the map layer, one for the whole picture.
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/filter/GraphFilter.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// Brings a hue into -180 to 179 when it is added, into 0 to 359 when it is set.
int WrapHue(int hue, int hueKind) {
    const int lowest = hueKind == 0 ? -180 : 0;
    // The remainder of a negative number is negative in C++, hence the second round. An added hue
    // of 190 becomes -170, and a set hue of -30 becomes 330.
    return ((hue - lowest) % 360 + 360) % 360 + lowest;
}

void ApplyColour(const ScreenFilter& filter, int graph) {
    const int hue = filter.colour.Now(0), saturation = filter.colour.Now(1),
              brightness = filter.colour.Now(2);
    // Zeros change nothing only when the hue is added. When it is set, 0 is a hue like the others
    // and must be applied.
    if (filter.hueKind == 0 && hue == 0 && saturation == 0 && brightness == 0) return;
    ReRuv::ApplyGraphFilter(graph, ReRuv::GraphFilterType::Hsb, filter.hueKind, WrapHue(hue, filter.hueKind),
                            saturation, brightness);
}

void ApplyBlur(const EasedValues<1>& blur, int graph) {
    constexpr int WideFrom = 800, StrongestEased = 1600; // hundredths
    int strength = EasedValue(blur.target[0] * 100, blur.start[0] * 100, blur.left, blur.total);
    // Only a blur with a total above 0 is capped, at 16 units. The cap depends on the total and
    // not on the frames left.
    if (blur.total > 0) strength = std::min(strength, StrongestEased);
    // A blur of 8 gives 800 and still uses the narrow setting; 9 gives 900 and the wide one.
    if (strength > 0)
        ReRuv::ApplyGraphFilter(graph, ReRuv::GraphFilterType::Gauss, strength > WideFrom ? 16 : 8, strength);
}

} // namespace

void ScreenImages::EnsureFilterScreen() {
    if (filterScreen != -1) return;
    filterScreen = ReRuv::MakeRenderTargetGraph(Game().values.screenWidth, Game().values.screenHeight, false);
}

void ScreenImages::ApplyScreenFilter(FilterPass pass) {
    const SystemState& state = Game().state;
    if (state.filterActive) EnsureFilterScreen();
    if (pass == FilterPass::ChooseTarget) {
        ReRuv::SetDrawTarget(state.filterActive ? filterScreen : int(ReRuv::BackScreen));
        return;
    }
    if (!state.filterActive) return;

    // The first entry belongs to the map layer, the second to the whole picture.
    const ScreenFilter& filter = state.filters[pass == FilterPass::WholePicture];
    ApplyColour(filter, filterScreen);
    ApplyBlur(filter.blur, filterScreen);
    // The map layer is filtered in place and the target stays set, so what is drawn next lies
    // unfiltered over it until the last pass.
    if (pass == FilterPass::MapLayer) return;
    ReRuv::SetDrawTarget(ReRuv::BackScreen);
    // Blend mode and brightness left over from earlier draws would otherwise change the copy.
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::DrawGraphAt(0, 0, filterScreen, false);
}

void SystemState::SetScreenFilter(int type, int a, int b, int c, int frames) {
    if (type == -1) {
        filterActive = 0;
        filters = {};
        return;
    }
    filterActive = 1;
    const int kind = type % 5; // 1, 2: colour, 3: blur; types from 6 on are for the whole picture
    // Also keeps the index below within the two filters: 4, 5 and negative types end here.
    if (type < 1 || type > 8 || kind < 1 || kind > 3) return;

    ScreenFilter& filter = filters[type / 5];
    if (kind == 3) return filter.blur.MoveTo({a}, frames);
    filter.colour.MoveTo({a, b, c}, frames);
    // Type 7 has kind 2 and index 1: it sets the hue for the whole picture. Type 6, with kind 1,
    // adds to it.
    filter.hueKind = kind - 1;
}

} // namespace Tarnel
