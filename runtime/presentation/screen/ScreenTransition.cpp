// Transitions between two screens, and the still view of the map.
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/GraphPixels.h"
#include "library/graphics/Graphs.h"
#include "library/window/ActiveWait.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/data/Database.h"
#include "runtime/presentation/state/WindowTransitionState.h"

#include <algorithm>

namespace Tarnel {

namespace {

constexpr int BlendEdge = 64; // softness of the edge between the two screens

void CaptureWholeScreen(int graph) {
    ReRuv::CaptureScreenToGraph(0, 0, Game().values.screenWidth, Game().values.screenHeight, graph);
}

} // namespace

void WindowTransitionState::CreateCaptureGraphs() {
    for (int* capture : {&transitionCapture, &stillViewCapture}) {
        ReRuv::DeleteGraphHandle(*capture);
        *capture = ReRuv::MakeGraphOfSize(Game().values.screenWidth, Game().values.screenHeight, false);
    }
}

void WindowTransitionState::LoadTransitionImage(int number, int duration, bool waitFlag) {
    if (transition.image > 0 && transition.image != transition.blendImage)
        ReRuv::DeleteGraphHandle(transition.image);
    transition.image = 0;

    if (number != -2) {
        std::string file =
            number < 0 ? "" : Game().systemDatabase.ReadDatabaseString(TransitionImagesType, number, 0);
        bool named = !file.empty() && file != "<<ERROR>>";
        transition.imageName = named ? Game().values.dataFolderPath + file : "";
        transition.duration = duration;
        transition.waitFlag = waitFlag;
    }
    if (!transition.imageName.empty()) transition.image = ReRuv::LoadBlendGraphFile(transition.imageName);
}

void WindowTransitionState::PrepareTransition() {
    transition.prepared = true;
    CaptureWholeScreen(transitionCapture);
}

void WindowTransitionState::StartTransition() {
    if (transition.blendImage != transition.image) ReRuv::DeleteGraphHandle(transition.blendImage);
    transition.prepared = false;
    transition.active = true;
    transition.crossFade = transition.imageName.empty();
    transition.blendImage = transition.image;
    transition.timer = transition.remaining = transition.total = transition.duration;
}

void WindowTransitionState::EndTransition() {
    transition.active = false;
    if (transition.blendImage != transition.image) ReRuv::DeleteGraphHandle(transition.blendImage);
    transition.blendImage = -1;
}

void WindowTransitionState::DrawTransition() {
    if (!transition.active) return;
    if (transition.remaining < 0 || transition.total <= 0) return EndTransition();

    const int oldShare = transition.remaining * 255 / transition.total;
    ReRuv::SetBrightColor(255, 255, 255);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendAlpha, transition.crossFade ? oldShare : 255);
    if (transition.crossFade)
        ReRuv::DrawGraphAt(0, 0, transitionCapture, false);
    else
        ReRuv::DrawBlendedGraphAt(0, 0, transitionCapture, false, transition.blendImage, 255 - oldShare,
                                  BlendEdge);
}

void WindowTransitionState::CaptureStillView() { CaptureWholeScreen(stillViewCapture); }

void WindowTransitionState::DrawCapture() const {
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    ReRuv::DrawGraphAt(0, 0, stillViewCapture, false);
}

void WindowTransitionState::UpdateTimers() {
    const int step = Game().values.frameFactor;
    transition.timer = std::max(transition.timer - step, -10);
    transition.remaining = std::max(transition.timer - step, -10);
    images.BeginFrame();
    if (ReRuv::IsMainWindowActive()) ConfineMouse(-1);
}

} // namespace Tarnel
