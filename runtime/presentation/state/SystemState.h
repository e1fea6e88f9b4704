// What a save keeps of the running game besides map, characters, variables and pictures: screen effects,
// layout of messages and choices, sounds that play, settings that scripts read and write as system variables.
// Plain data: the live record and every save slot hold one. Saves keep each member as wide as its type, so
// another type makes older saves unreadable. Handles and other things of the moment do not belong here.
#pragma once

#include "runtime/base/InterfaceSettings.h"
#include "runtime/presentation/state/EasedValues.h"

#include <string>
#include <vector>

namespace Tarnel {

class SaveReader;
class SaveWriter;

using ScreenColour = std::array<int, 3>; // red, green, blue

constexpr int FontSlotCount = 5; // four for messages, one for everything else

// Hue, saturation and brightness, and the blur, of one of the two screen filters.
struct ScreenFilter {
    int32_t hueKind = 0; // 0 turns the hue, 1 sets it
    EasedValues<3> colour;
    EasedValues<1> blur;
};

enum class ScreenTonePass { Darken, Lighten, Neutral };

struct SystemState : InterfaceSettings {
    int32_t frameSkipLevel = 0; // 0 to 2
    float drawRate = 1;         // follows that level; see `FrameTiming`
    int32_t playTimeSeconds = 0, playTimeRemainderMs = 0;
    int32_t measuredFps = 0; // frames counted in the last second
    int32_t drawnFps = 0;    // frames drawn in the last second
    int32_t lastSaveSlot = -1;
    int32_t isSavedState = 0;                 // 1 once it was written to a save or read from one
    int32_t languageSetting = -1;             // chosen by a script; -1: the game's own
    std::string windowTitleText;              // added to the title
    std::string messagePrefix, messageSuffix; // put before and after every message

    // No effect on the game: the first four are system variables in which scripts may keep a value, the
    // others hold their place in saves.
    int32_t scriptValue0 = 0, scriptValue28 = 0, scriptValue49 = 0, scriptValue50 = 0;
    std::array<std::string, 3> reservedTexts;
    std::array<uint8_t, 2> reservedBytes{};
    int32_t reservedInt = 0;

    // Sound. List numbers; -1 none, -3 a sound that was named by file.
    int32_t currentBgm = -1, currentBgs = -1;
    std::string currentBgmFile, currentBgsFile;
    std::array<int32_t, 3> bgmPlayValues{}, bgsPlayValues{}; // volume, tempo, extra value
    int32_t bgmVolume = 100, bgsVolume = 100, seVolume = 100;
    int32_t decideSoundEffect = -1, cursorSoundEffect = -1, cancelSoundEffect = -1;

    // Screen tone and flash, -255 to 255 a channel. Timers: -1 idle.
    std::array<int16_t, 3> toneCurrent{}, toneTarget{}, toneStart{};
    int16_t toneRemaining = -1, toneDuration = -1;
    std::array<int16_t, 3> flashColor{}; // 0 to 510: the given channel + 255
    int16_t flashRemaining = -1, flashDuration = -1;
    int32_t filterActive = 0;            // drawing goes through the filter screen
    std::array<ScreenFilter, 2> filters; // for the map layer, for the whole picture

    // Chosen transition; see ScreenTransition::LoadTransitionImage.
    int32_t transitionKind = -1, transitionTime = 20;
    uint8_t transitionWaits = 0;
    uint8_t liveMapView = 1; // 0: the still view stands in place of the map

    // Messages, in game pixels. -1: the usual place.
    int32_t messageWindowX = -1, messageWindowY = -1;
    int16_t signX = 320, signYOffset = 137; // the sign that asks for a key: middle, distance below the top
    int32_t rubySize = 10;
    int32_t textThickness = 5; // 1 to 10
    int32_t shadowOffset = 0;  // 0: no shadow
    int32_t defaultTypingSpeed = 120;
    int32_t pictureTypingSpeed = 1000000; // typing speed of text pictures, and of "\sp[0]"
    // Fonts that scripts asked for: their names, and 1 found, -1 missing, 0 none asked for.
    std::vector<std::string> fontSlotNames = std::vector<std::string>(FontSlotCount);
    std::vector<int32_t> fontSlotResults = std::vector<int32_t>(FontSlotCount);
    std::string defaultFontName; // the font in slot 4

    // Choices.
    int32_t choiceWindowX = -1, choiceWindowY = -1; // middle of the window, its top
    int32_t choiceStartCursor = 0;
    int32_t windowOpenDelay = 1;                    // frames
    uint8_t choiceFrameMode = 1;                    // 0 without frame
    int32_t cursorBlendMode = 0;                    // 0 to 3
    int32_t choiceMarginX = 14, choiceMarginY = 14; // -999 below data version 230
    int32_t mouseOperation = 0;                     // 1: the mouse closes messages and picks choices

    // Text entry.
    int16_t textEntryX = 150, textEntryY = 400;
    int32_t textEntryFontType = 1; // 0 to 3

    // Map and characters.
    uint8_t moveDuringEvent = 0; // the map goes on while the main interpreter runs an event
    int16_t partyShadow = 0;     // shadow number of the player, and of followers without their own
    int16_t followerDistance = 2;
    uint8_t followersFollow = 1;
    std::vector<int32_t> followerShadows = std::vector<int32_t>(5, -1);
    std::vector<std::string> storedPartyImages;
    int32_t viewLocked = 0; // not 0: the view does not follow the player
    int32_t cameraOffsetX = 0, cameraOffsetY = 0;
    int32_t characterPercentX = 100, characterPercentY = 100;
    int32_t widensRowsWhenZoomed = 1; // 1: more rows are drawn when zoomed out
    int32_t tileDrawMode = 0;         // 1: tiles with the game's own images
    int32_t smoothTiles = 0;
    int32_t tilesMasked = 0;
    int32_t savesOmitTiles = 0;
    int32_t picturesUnsmoothed = 0; // 1: pictures shown from now on are sampled without smoothing
    int32_t panoramaSetting = -1, panoramaScrollX = 0, panoramaScrollY = 0, panoramaOffset = 0;
    std::string panoramaFile;
    int32_t fogSetting = -1, fogScrollX = 0, fogScrollY = 0, fogBlend = 0, fogOpacity = 255, fogOffset = 0;
    std::string fogFile;

    // Defaults that depend on the screen, the tile size, "Game.ini" and the data version. Every new live
    // record needs them once those are known.
    void ResetScreenDefaults();

    void Save(SaveWriter& writer) const;
    void Load(SaveReader& reader); // what an older save lacks stays as it is
    void ApplyLoadedSettings();    // once a loaded record is the live one: language and mouse cursor

    // Start effects. Channels -255 to 255.
    void SetScreenToneTarget(int r, int g, int b, int frames);
    void StartScreenFlash(int r, int g, int b, int frames);
    // Types 1 and 2 change hue (turned or set), saturation and brightness of the map layer, 3 blurs it. Types
    // 6 to 8 do the same to the whole picture, -1 ends all filters.
    void SetScreenFilter(int type, int a, int b, int c, int frames);

    void UpdateToneAndFlash(); // once per updated frame, after everything else

    // Applies the screen tone around the map layer: through the draw settings, or with a box of light.
    // Returns the bright colour, which characters are drawn with.
    ScreenColour ApplyScreenTone(ScreenTonePass pass) const;
    void DrawFlash() const;
};

} // namespace Tarnel
