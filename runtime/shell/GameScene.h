// The running game: the order in which one frame updates everything, and the order in which it is drawn.
#pragma once

#include "runtime/map/BackgroundLayer.h"
#include "runtime/map/TileMapRenderer.h"
#include "runtime/presentation/message/ChoiceWindow.h"
#include "runtime/presentation/message/MessageWindow.h"

namespace Tarnel {

class Game_Scene {
public:
    bool UpdateAndDrawFrame(bool draw); // true when the frame was drawn

    void RefreshDrawSnapshots(); // rebuilds the map layers for another map or game
    void ReloadWindowImages();   // after the game's data has changed

private:
    void ApplyMapTransfer();
    void ResetAfterLoad();

    bool Update();
    void UpdateBackgroundScroll();

    void Draw();
    void DrawCharactersInRowOrder(); // the whole live map, from the panorama to the fog
    void DrawOverlays();

    TileMapRenderer tiles;
    BackgroundLayer panorama{BackgroundKind::Panorama}, fog{BackgroundKind::Fog};
    MessageWindow messageWindow;
    ChoiceWindow choiceWindow;
};

} // namespace Tarnel
