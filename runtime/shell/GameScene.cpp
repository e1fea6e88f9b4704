/*
 * Runs one frame of the game and draws it. UpdateAndDrawFrame applies a first map transfer or a
 * pending reset after a load, lets Update advance map, scripts, player, windows and pictures, and
 * then draws unless the caller or a prepared transition forbids it. Update returns false when
 * scripts ended the game or a load replaced it, and the rest of that frame is dropped. Draw paints
 * the live map or a captured image, then the overlays. Map layers and windows belong to the scene;
 * the other records are shared through Game().
 */
#include "runtime/shell/GameScene.h"

#include "library/core/Time.h"
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Masks.h"
#include "library/graphics/Screen.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/Session.h"
#include "runtime/data/BasicData.h"
#include "runtime/input/MouseConfinement.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/ScriptState.h"
#include "runtime/interpreter/download/Download.h"
#include "runtime/map/CharacterSprite.h"
#include "runtime/map/GameMap.h"
#include "runtime/map/GamePlayer.h"
#include "runtime/map/MapView.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenTransition.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/saves/SaveFiles.h"
#include "runtime/shell/DrawOrder.h"
#include "runtime/shell/GameReload.h"
#include "runtime/shell/ShellState.h"
#include "runtime/shell/WindowTitle.h"
#include "runtime/testplay/DebugWindow.h"

#include <algorithm>

namespace Tarnel {
namespace {

constexpr int LastVersionWithScriptsFirst = 230; // up to this data version, scripts run before the player

enum DrawFilter { NearestFilter, SmoothFilter, FinestFilter };

int64_t NowUs() { return int64_t(ReRuv::GetSystemMicroseconds()); }

void RunScripts() {
    RunInterpreter(Game().interpreter);
    for (CommonEventRunner& runner : Scripts().runners) runner.RunFrame(); // scripts may add runners
}

// aboveAll wins: a character that also has passThrough set is still drawn above.
DrawLayer LayerOf(const Game_Character& character) {
    if (character.aboveAll) return DrawLayer::Above;
    return character.passThrough ? DrawLayer::Below : DrawLayer::Among;
}

// Lists the ordinary events, then the party, then the events above all. OrderDraws receives them
// in this order, along with layer and feet position. On a map that loops downwards a character can
// appear several times, once for each copy that CopiesDown names.
std::vector<DrawnCharacter> CharactersOnScreen() {
    const Game_Map& map = Game().map;
    const Game_Player& player = Game().player;
    const MapProjection projection = MapProjection::Now();
    std::vector<DrawnCharacter> characters;
    characters.reserve(map.events.size() + player.followers.size() + 1);

    const auto add = [&](const Game_Character& character, DrawItem item, DrawLayer layer, int feet) {
        const CharacterSheet sheet = ChipOf(character);
        characters.push_back({item, layer, feet, sheet.cellHeight});
        if (!map.loopY || sheet.cells == 0) return;
        const MapCopies copies = CopiesDown(projection, character, sheet);
        for (int64_t down = copies.first; down <= copies.last; down += copies.step) {
            item.down = int(down);
            // With copies from -640 to 640 in steps of 640, this adds -640 and 640; the 0 is the
            // entry already made above.
            if (down != 0)
                characters.push_back({item, layer, character.SortY() + item.down, sheet.cellHeight});
        }
    };
    const auto addEvents = [&](bool aboveAll) {
        for (size_t i = 0; i < map.events.size(); ++i) {
            const Game_Event& event = map.events[i];
            if (bool(event.aboveAll) == aboveAll)
                add(event, {DrawKind::Event, int(i)}, LayerOf(event), event.SortY());
        }
    };
    const auto addParty = [&](const Game_Character& member, DrawItem item) {
        // Followers take the player's layer, not their own, so the party stays together; a
        // negative sort position counts as 0.
        add(member, item, LayerOf(player), std::max(0, member.SortY()));
    };
    addEvents(false);
    // Counts down, for three followers 2, 1, 0, so that the first follower comes right before the
    // player in the list.
    for (size_t i = player.followers.size(); i-- > 0;)
        addParty(player.followers[i], {DrawKind::Follower, int(i)});
    addParty(player, {DrawKind::Player, 0});
    addEvents(true); // last, so that they cover the party
    return characters;
}

// The upper edge of the view in pixels of the map.
int CameraY() {
    const Game_Map& map = Game().map;
    const int chipSize = Game().values.chipSize, height = map.height * chipSize;
    if (height <= 0) return 0;
    // viewY counts quarter pixels. The remainder keeps its sign: with a height of 640, a viewY of
    // -400 gives -100, which the last branch below turns into 540.
    int y = map.viewY / 4 % height;
    if (Game().state.tileDrawMode == 1) {
        const int lowest = height - Game().values.screenHeight / Game().values.screenScale;
        // With a height of 640 and 480 visible pixels, lowest is 160, so 500 becomes -140. On a
        // map no taller than the screen, y is left as it is.
        if (lowest > 0 && y > lowest) y -= height;
    } else if (y < 0) {
        y += height;
    }
    return y;
}

MapSight SightOfMap(const TileMapRenderer& tiles) {
    const GameGlobals& game = Game();
    MapSight sight;
    sight.chipSize = game.values.chipSize;
    sight.screenHeight = game.values.screenHeight / game.values.screenScale;
    sight.mapHeight = game.map.height;
    sight.cameraY = CameraY();
    sight.zoom = game.map.zoom.percent;
    sight.topRow = tiles.TopRow();
    sight.rowsDown = tiles.RowsInSight();
    sight.wide = game.state.widensRowsWhenZoomed == 1 || game.state.tileDrawMode == 1;
    sight.loops = game.map.loopY != 0;
    return sight;
}

} // namespace

void Game_Scene::RefreshDrawSnapshots() {
    tiles = {};
    tiles.BuildTileClasses();
    panorama = BackgroundLayer(BackgroundKind::Panorama);
    fog = BackgroundLayer(BackgroundKind::Fog);
}

void Game_Scene::ReloadWindowImages() {
    messageWindow.LoadWindowImage();
    choiceWindow.LoadCursorImage();
    ReRuv::CreateMaskPlane();
    ReRuv::SetUseMaskPlane(false);
}

bool Game_Scene::UpdateAndDrawFrame(bool draw) {
    GameGlobals& game = Game();
    if (game.map.mapId == -1) ApplyMapTransfer();
    if (game.session.runState != RunGame) return false;
    if (game.values.sceneResetPending) ResetAfterLoad();
    // Asked again in case the reset has changed the run state.
    if (game.session.runState != RunGame) return false;

    const bool goesOn = Update();
    if (goesOn) FlushSaveSlotCache();
    // The entry holds a start time until here and the elapsed time afterwards: 9000 - 5000 gives
    // 4000 microseconds. It is set for frames that Update broke off, too.
    game.values.passTimeHistory[0] = NowUs() - game.values.passTimeHistory[0];
    if (!goesOn) return false;
    // A skipped drawing leaves tileTablesChanged set, so the next drawn frame still rebuilds the
    // tile classes.
    if (!draw || game.transition.prepared) return false;
    if (game.values.tileTablesChanged) {
        game.values.tileTablesChanged = false;
        tiles.BuildTileClasses();
    }
    Draw();
    return true;
}

// Moves the player to the planned place. The same map keeps its sounds, events and music; another
// map gets them anew, and the graphics and map layers are renewed after its first update.
void Game_Scene::ApplyMapTransfer() {
    GameGlobals& game = Game();
    MapTransfer& transfer = game.session.plans.transfer;
    transfer.pending = false;

    const bool otherMap = game.map.mapId != transfer.mapId;
    if (otherMap) {
        game.sound.ReleaseSounds(false);
        game.map.SetupEvents(transfer.mapId);
        // Setting up the events can end the game; player and view then stay as they were.
        if (game.session.runState == RunQuit) return;
        game.map.PlayMapMusic();
    }
    game.player.TransferTo(transfer.x, transfer.y);
    if (otherMap) PutViewOnPlayer(); // a locked view stays there from now on
    game.player.GatherFollowers();   // now, because the scripts that run next may save
    game.player.ResetAnimation();
    game.player.rememberedDirection = -1;
    game.map.refreshRequest = 1;
    UpdateMap();
    if (otherMap) {
        game.graphics.ReleaseAllGraphics();
        RefreshDrawSnapshots();
    }
    game.player.GatherFollowers();
}

// Closes the windows before the graphics are released, and loads the window images afterwards; in
// the other order the release could take away what was just loaded.
void Game_Scene::ResetAfterLoad() {
    choiceWindow.Close();
    messageWindow.Close();
    Game().graphics.ReleaseAllGraphics();
    RefreshDrawSnapshots();
    choiceWindow.LoadCursorImage();
    messageWindow.LoadWindowImage();
    FinishReload();
}

// False when the running game has ended or was replaced by another one.
bool Game_Scene::Update() {
    GameGlobals& game = Game();
    // Data version 230 runs scripts before the player, 231 after.
    const bool scriptsFirst = game.basicData.DataVersion() <= LastVersionWithScriptsFirst;

    UpdateMap();
    if (!scriptsFirst) {
        // For newer data the player's update is split: false, true before the scripts, then true,
        // false after them. Older data makes one call with true, true, so each flag is set once in
        // a full frame.
        UpdatePlayer(false, true);
        UpdateBackgroundScroll();
        game.download.Poll();
    }
    RunScripts();
    if (game.values.gameLoadedThisFrame || game.values.sceneResetPending ||
        game.session.runState == RunQuit) {
        // RunScripts has returned, so no script loses the records it works on.
        CommitLoad();
        return false;
    }
    UpdatePlayer(true, scriptsFirst);
    // A transfer ordered by this frame's scripts takes effect before the windows update and before
    // anything is drawn.
    if (game.session.plans.transfer.pending) ApplyMapTransfer();
    if (game.session.runState != RunGame) return false;
    choiceWindow.UpdateFrame();
    messageWindow.UpdateFrame();
    game.pictures.UpdatePictures();
    game.sound.UpdateFades();
    game.transition.UpdateTimers();
    game.screenImages.BeginFrame();
    game.mouseConfinement.Update();
    game.state.UpdateToneAndFlash();
    if (scriptsFirst) {
        UpdateBackgroundScroll();
        game.download.Poll();
    }
    return true;
}

void Game_Scene::UpdateBackgroundScroll() {
    panorama.UpdateScroll();
    fog.UpdateScroll();
}

void Game_Scene::Draw() {
    GameGlobals& game = Game();
    const int64_t start = NowUs();

    game.messageFonts.BeginFrame();
    game.screenImages.ApplyScreenFilter(FilterPass::ChooseTarget);
    ReRuv::ClearDrawTarget();
    ReRuv::SetDrawFilterMode(NearestFilter);
    game.state.ApplyScreenTone(ScreenTonePass::Darken);
    if (game.state.liveMapView)
        DrawCharactersInRowOrder();
    else
        game.transition.DrawCapture();
    game.state.ApplyScreenTone(ScreenTonePass::Lighten);
    game.state.ApplyScreenTone(ScreenTonePass::Neutral);
    ReRuv::SetDrawFilterMode(game.values.screenFilterMode);
    ReRuv::SetBlendModeAndParam(ReRuv::BlendNone, 255);
    game.screenImages.ApplyScreenFilter(FilterPass::MapLayer);
    // An image cached under this name shows an earlier capture, so it is dropped when a new one is
    // made.
    if (game.screenImages.CaptureScreen(ScreenCapture::Map))
        game.pictureImages.ReleaseCachedImage(MapCaptureName);

    DrawOverlays();
    UpdateWindowTitle();
    game.screenImages.ApplyScreenFilter(FilterPass::WholePicture);
    if (game.debugText.changed) RefreshDebugWindow();
    game.shellState.drawDurationUs = NowUs() - start;
}

// What lies over the map: pictures, windows, flash and a running transition.
void Game_Scene::DrawOverlays() {
    GameGlobals& game = Game();
    game.pictures.DrawPictureLayer(UnderWindows);
    // Full brightness again, so that a tint left by the pictures can't darken the windows.
    ReRuv::SetBrightColor(255, 255, 255);
    messageWindow.Draw();
    choiceWindow.Draw();
    game.pictures.DrawPictureLayer(OverWindows);
    ReRuv::SetDrawFilterMode(NearestFilter);
    game.state.DrawFlash();
    game.transition.DrawTransition();

    // Drawn after the transition, so that text entries stay visible over it.
    Scripts().DrawTextEntries();
}

void Game_Scene::DrawCharactersInRowOrder() {
    GameGlobals& game = Game();
    const SystemState& state = game.state;
    const bool smoothTiles = state.smoothTiles == 1;

    panorama.Draw();
    game.pictures.DrawPictureLayer(UnderTiles);
    state.ApplyScreenTone(ScreenTonePass::Darken);
    if (smoothTiles) ReRuv::SetDrawFilterMode(FinestFilter);
    tiles.BeginFrame();
    tiles.DrawTileLayers(LowerTiles);

    ReRuv::SetDrawFilterMode(game.values.screenFilterMode);
    game.pictures.DrawPictureLayer(UnderCharacters);
    ReRuv::SetDrawFilterMode(smoothTiles ? SmoothFilter : NearestFilter);
    const ScreenColour light = state.ApplyScreenTone(ScreenTonePass::Darken);

    for (const DrawItem& item : OrderDraws(CharactersOnScreen(), SightOfMap(tiles))) {
        // Set again for each item, so that a brightness changed by one sprite doesn't carry over
        // to the next.
        ReRuv::SetBrightColor(light[0], light[1], light[2]);
        switch (item.kind) {
        case DrawKind::Event:
            DrawCharacterSprite(game.map.events[size_t(item.index)], light, item.down);
            break;
        case DrawKind::Player: DrawCharacterSprite(game.player, light, item.down); break;
        case DrawKind::Follower:
            DrawCharacterSprite(game.player.followers[size_t(item.index)], light, item.down);
            break;
        // Here the index is a row of tiles, not a place in a list.
        case DrawKind::UpperTiles: tiles.DrawTileLayers(RowTiles, item.index); break;
        }
    }
    ReRuv::SetBrightColor(light[0], light[1], light[2]);
    tiles.DrawTileLayers(TopTiles);
    fog.Draw();
}

} // namespace Tarnel
