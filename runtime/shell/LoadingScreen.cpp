/*
 * Loads the background and the gauge that the basic data names, draws them as whole frames while
 * the game starts, and frees them. Both live in `shellState`, where a graph of -1 stands for a
 * picture that isn't there; the drawing code tests for it. LoadLoadingImages has to run first,
 * because it fills both. A frame is built from the bottom up: background, gauge, then black over
 * both for a fade.
 */
#include "runtime/shell/LoadingScreen.h"

#include "library/core/Time.h"
#include "library/font/TextCalls.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "library/graphics/Screen.h"
#include "library/graphics/ScreenColor.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/base/TextConversion.h"
#include "runtime/data/BasicData.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/input/ModalScreen.h"
#include "runtime/shell/ShellState.h"

namespace Tarnel {
namespace {

constexpr int BackgroundText = 9, GaugeText = 10; // texts of the basic data
constexpr int GaugeXWord = 19, GaugeYWord = 20, FadeByte = 33;
enum FadeBits { FadesIn = 1, FadesOut = 2 };
constexpr std::string_view LightTag = "<LIGHT>"; // in the gauge's file name: draw with additive blending

// Returns a message when the file is missing, else an empty text.
std::string Load(LoadingImage& image, const std::string& file, std::string_view shownName) {
    // No name means no picture: the graph stays -1 and nothing is reported.
    if (file.empty()) return {};
    const std::optional<ReadablePath> path = DataPath(file);
    // A path that DataPath doesn't give counts like a file that fails to load.
    image.graph = path ? ReRuv::LoadImageFileToGraph(*path) : -1;
    if (image.graph == -1)
        return ReRuv::FormatText(GetMessageText("%s が見つかりません"), shownName) + "\r\n\r\n";
    ReRuv::QueryGraphSize(image.graph, &image.width, &image.height);
    return {};
}

void Free(LoadingImage& image) {
    if (image.graph != -1) ReRuv::DeleteGraphHandle(image.graph);
    // The graph goes back to -1, so a second call deletes nothing and the drawing code skips the
    // picture.
    image = {};
}

void DrawGauge(const LoadingImage& gauge, int progress) {
    const BasicInfoData& data = Game().basicData;
    const int scale = Game().values.screenScale;
    const int x = data.Word(GaugeXWord), y = data.Word(GaugeYWord);
    const bool isLight = data.Text(GaugeText).find(LightTag) != std::string::npos;
    // The gauge is cut off at the right: at 50 percent, one that is 200 pixels wide shows its left
    // 100. Above 100 percent it stays full, so it doesn't grow during the fade-out.
    const int width = std::min(progress, 100) * gauge.width / 100;
    ReRuv::SetBlendModeAndParam(isLight ? ReRuv::BlendAdd : ReRuv::BlendAlpha, 255);
    ReRuv::DrawGraphRegionStretched(x * scale, y * scale, (x + width) * scale, (y + gauge.height) * scale, 0,
                                    0, width, gauge.height, gauge.graph, true);
}

} // namespace

void LoadLoadingImages() {
    const BasicInfoData& data = Game().basicData;
    const std::string& gaugeFile = data.Text(GaugeText);
    // The tag is cut out of the name to load, while the message shows the name as the settings
    // have it.
    const std::string missing =
        Load(Game().shellState.loadingBackground, data.Text(BackgroundText), data.Text(BackgroundText)) +
        Load(Game().shellState.loadingGauge, ReplaceAll(gaugeFile, LightTag, ""), gaugeFile);
    if (missing.empty()) return;
    ReRuv::SetDefaultFontSize(14);
    ReRuv::DrawTextDefaultFont(10, 120, missing, ReRuv::GetScreenColorValue(255, 255, 255));
    ReRuv::FlipScreen();
    ReRuv::WaitMilliseconds(1500);
}

void FreeLoadingImages() {
    Free(Game().shellState.loadingBackground);
    Free(Game().shellState.loadingGauge);
}

void DrawLoadingScreen(int progress) {
    const int scale = Game().values.screenScale, fades = Game().basicData.Byte(FadeByte);
    const LoadingImage &background = Game().shellState.loadingBackground,
                       &gauge = Game().shellState.loadingGauge;
    ReRuv::ClearDrawTarget();
    // DarkenScreen leaves the blend mode at BlendNone, so each frame sets it again.
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, 255);
    if (background.graph != -1)
        ReRuv::DrawGraphStretched(0, 0, background.width * scale, background.height * scale, background.graph,
                                  true);
    if (gauge.graph != -1 && progress >= 0) DrawGauge(gauge, progress);
    // The black gets denser with the distance from the range 0 to 100: -40 gives an opacity of
    // 102, 160 gives 153.
    if (progress < 0 && (fades & FadesIn)) DarkenScreen(-255 * progress / 100);
    if (progress > 100 && (fades & FadesOut)) DarkenScreen((progress - 100) * 255 / 100);
    ReRuv::FlipScreen();
}

void MoveLoadingGauge(int progress) {
    if (Game().shellState.loadingGauge.graph != -1) DrawLoadingScreen(progress);
}

void FadeLoadingScreen(std::initializer_list<int> steps) {
    // One picture is enough for a fade, unlike in MoveLoadingGauge, which needs the gauge.
    if (Game().shellState.loadingBackground.graph == -1 && Game().shellState.loadingGauge.graph == -1) return;
    for (const int step : steps) {
        DrawLoadingScreen(step);
        ReRuv::WaitMilliseconds(16);
    }
}

} // namespace Tarnel
