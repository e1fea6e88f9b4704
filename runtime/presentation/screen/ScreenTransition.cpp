/*
 * Blends from a capture of the old screen to the new one, either as a plain cross-fade or along a
 * blend image. LoadTransitionImage chooses image and duration, PrepareTransition captures the old
 * screen, and StartTransition copies the choice into the running transition. DrawTransition then
 * draws the old screen over the new one until the time set by UpdateTimers runs out. A still view
 * is kept apart from this, with its pixels in a soft image for rebuilding.
 */
#include "runtime/presentation/screen/ScreenTransition.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/data/Database.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

namespace {

constexpr int BlendEdge = 64; // softness of the edge between the two screens

void CaptureWholeScreen(int graph) {
    ReRuv::CaptureScreenToGraph(0, 0, Game().values.screenWidth, Game().values.screenHeight, graph);
}

} // namespace

void ScreenTransition::Reset() {
    for (const int graph : {image, blendImage, transitionCapture, stillViewCapture})
        ReRuv::DeleteGraphHandle(graph);
    ReRuv::DeleteSoftImage(stillViewPixels);
    *this = {};
}

void ScreenTransition::CreateCaptureGraphs() {
    for (int* capture : {&transitionCapture, &stillViewCapture}) {
        ReRuv::DeleteGraphHandle(*capture);
        *capture = ReRuv::MakeGraphOfSize(Game().values.screenWidth, Game().values.screenHeight, false);
    }
}

void ScreenTransition::LoadTransitionImage(int number, int frames, bool waits) {
    // An image that the transition still uses is left alone; StartTransition or EndTransition
    // deletes it once it differs from the chosen one.
    if (image > 0 && image != blendImage) ReRuv::DeleteGraphHandle(image);
    image = 0;

    // ChosenAgain keeps name, duration and wait flag, and only loads the same file again.
    if (number != ChosenAgain) {
        // A negative number gives no name, and without a name the transition is a cross-fade.
        std::string file =
            number < 0 ? "" : Game().systemDatabase.ReadDatabaseString(TransitionImagesType, number, 0);
        bool named = !file.empty() && file != "<<ERROR>>";
        const std::optional<ReadablePath> path = named ? DataPath(file) : std::nullopt;
        imageName = path ? path->Text() : "";
        duration = frames;
        waitFlag = waits;
    }
    if (!imageName.empty()) image = ReRuv::LoadBlendGraphFile(imageName);
}

void ScreenTransition::PrepareTransition() {
    prepared = true;
    CaptureWholeScreen(transitionCapture);
}

void ScreenTransition::StartTransition() {
    // The same handle may be in both fields, and then it is still needed.
    if (blendImage != image) ReRuv::DeleteGraphHandle(blendImage);
    prepared = false;
    active = true;
    crossFade = imageName.empty();
    blendImage = image;
    // Copied, so that choosing another duration later doesn't disturb the running transition.
    timer = remaining = total = duration;
}

void ScreenTransition::EndTransition() {
    active = startPending = false;
    if (blendImage != image) ReRuv::DeleteGraphHandle(blendImage);
    blendImage = -1;
}

void ScreenTransition::DrawTransition() {
    if (!active) return;
    if (remaining >= 0 && total > 0) return DrawOldScreen();
    // A pending start takes the place of the end: the screen is captured afresh and the time
    // starts over with the same total.
    if (!startPending) return EndTransition();

    startPending = prepared = false;
    CaptureWholeScreen(transitionCapture);
    timer = remaining = total;
}

void ScreenTransition::DrawOldScreen() const {
    // DrawTransition calls this only with a total above 0. With 20 of 30 left the share is 170:
    // the cross-fade uses it as opacity, the blend image gets 255 - 170 = 85 as its progress.
    const int oldShare = remaining * 255 / total;
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, crossFade ? oldShare : 255);
    if (crossFade)
        ReRuv::DrawGraphAt(0, 0, transitionCapture, false);
    else
        ReRuv::DrawBlendedGraphAt(0, 0, transitionCapture, false, blendImage, 255 - oldShare, BlendEdge);
}

void ScreenTransition::CaptureStillView() {
    const int width = Game().values.screenWidth, height = Game().values.screenHeight;
    CaptureWholeScreen(stillViewCapture);
    ReRuv::DeleteSoftImage(stillViewPixels);
    // The pixels are kept beside the graph so that RestoreStillView can make it again.
    stillViewPixels = ReRuv::MakeSoftImage(width, height);
    ReRuv::CaptureDrawTargetToSoftImage(0, 0, width, height, stillViewPixels);
}

void ScreenTransition::RestoreStillView() {
    const int restored = ReRuv::CreateGraphFromSoftImage(stillViewPixels);
    // If no graph could be made, the present one stays.
    if (restored != -1) ReRuv::DeleteGraphHandle(std::exchange(stillViewCapture, restored));
}

void ScreenTransition::DrawCapture() const {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::DrawGraphAt(0, 0, stillViewCapture, false);
}

void ScreenTransition::UpdateTimers() {
    const int step = Game().values.frameFactor;
    // The floor keeps the counters from falling without end while no transition runs; below 0
    // already counts as over.
    timer = std::max(timer - step, -10);
    remaining = std::max(timer - step, -10);
}

} // namespace Tarnel
