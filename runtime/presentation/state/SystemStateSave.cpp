/*
 * Writes the system state to a save and reads it back. Both directions run through the one
 * template `Exchange`, which gets `WrittenFields` or `ReadFields`, so the order of its calls is
 * the layout of the save and can't differ between the two. Moving, dropping or retyping a field
 * there breaks existing saves. `Save` and `Load` add only what differs: replaced sound numbers on
 * the way out, kept frame settings on the way in.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/data/SaveFields.h"
#include "runtime/presentation/sound/SoundManager.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// Sounds named by file use the spare entries at the end of their list, which a save can't count on.
int32_t SavedSoundNumber(int32_t number, int kind) {
    // With 40 as the first spare entry, 43 is saved as -3, while 39 and the -1 for no sound stay
    // as they are.
    return number >= Game().sound.spareSounds[kind].first ? NamedByFile : number;
}

// The filters are interleaved, not saved one after the other: first both hue kinds, then targets
// and frames left of both, then starts and totals of both. Merging the loops would change the
// layout.
template <class Fields, class Filters>
void ExchangeFilters(Fields& fields, Filters& filters) {
    for (auto& filter : filters) fields(137, filter.hueKind);
    for (auto& [hueKind, colour, blur] : filters)
        fields(137, colour.target, blur.target, colour.left, blur.left);
    for (auto& [hueKind, colour, blur] : filters)
        fields(137, colour.start, blur.start, colour.total, blur.total);
}

// `bgm` and `bgs` stand in for the numbers of the sounds that play.
template <class Fields, class State, class Number>
void Exchange(Fields& fields, State& s, Number& bgm, Number& bgs) {
    // Makes the function that `List` applies to each text, with the version already filled in.
    auto text32 = [&fields](int since) {
        return [&fields, since](auto& text) { fields.Text32(since, text); };
    };

    // The first argument is the version since which the fields exist. A new field needs its own
    // version and must not slip in among older ones.
    fields(0, s.reservedBytes, s.playTimeSeconds, s.reservedInt, bgm, bgs, s.drawRate, s.frameSkipLevel);
    fields(0, s.scriptValue0, s.messageWindowX, s.messageWindowY, s.choiceWindowX, s.choiceWindowY);
    fields(0, s.decideSoundEffect, s.cursorSoundEffect, s.cancelSoundEffect, s.choiceStartCursor);
    fields(0, s.toneCurrent, s.toneTarget, s.toneStart, s.toneRemaining, s.toneDuration);
    fields(0, s.flashColor, s.flashRemaining, s.flashDuration, s.defaultFontSize);
    fields(0, s.panoramaSetting, s.panoramaScrollX, s.panoramaScrollY);
    fields(0, s.fogSetting, s.fogScrollX, s.fogScrollY, s.fogBlend, s.fogOpacity);
    fields(0, s.moveDuringEvent, s.partyShadow, s.keyRepeatDelay, s.keyRepeatInterval);
    fields(0, s.signX, s.signYOffset, s.textEntryX, s.textEntryY);
    fields(0, s.defaultTypingSpeed, s.pictureTypingSpeed, s.windowOpenDelay, s.choiceFrameMode);
    fields.OldBytes(96, 4);
    fields(0, s.viewLocked);
    fields(98, s.shadowOffset, s.mouseOperation);
    fields(100, s.transitionKind, s.transitionTime, s.transitionWaits);
    fields.List(100, s.storedPartyImages, 5, text32(100));
    fields.List(100, s.followerShadows, 4, [&fields](auto& member) { fields(100, member); });
    fields(100, s.cursorBlendMode, s.panoramaOffset, s.fogOffset, s.confirmRepeats, s.cancelRepeats);
    for (size_t i = 0; i < s.buttonKeys.size(); ++i) fields(101, s.buttonKeys[i], s.buttonPadBits[i]);
    fields(102, s.followerDistance);
    fields(103, s.messagePrefix, s.messageSuffix);
    fields(104, s.scriptValue28);
    fields(106, s.bgmVolume, s.bgsVolume, s.seVolume);
    fields(108, s.currentBgmFile, s.bgmPlayValues, s.currentBgsFile, s.bgsPlayValues);
    fields(109, s.panoramaFile, s.fogFile, s.mouseCursorShown);
    fields(110, s.followersFollow);
    fields(119, s.reservedTexts);
    fields(121, s.scriptValue49);
    fields(122, s.textEntryFontType);
    fields(124, s.scriptValue50);
    fields(126, s.rubySize);
    fields(128, s.tileDrawMode);
    fields(129, s.picturesUnsmoothed, s.textThickness);
    fields(130, s.smoothTiles);
    fields(131, s.savesOmitTiles);
    fields(132, s.characterPercentX, s.characterPercentY, s.cameraOffsetX, s.cameraOffsetY);
    fields(134, s.hatGivesDirections);
    fields(136, s.stickGivesDirections);
    fields(137, s.widensRowsWhenZoomed, s.filterActive);
    ExchangeFilters(fields, s.filters);
    fields(138, s.tilesMasked, s.choiceMarginX, s.choiceMarginY, s.languageSetting);
    fields.Text32(138, s.windowTitleText);
    fields.List(138, s.fontSlotNames, 5, text32(138));
}

} // namespace

void SystemState::Save(SaveWriter& writer) const {
    WrittenFields fields(writer);
    // Copies are passed, so the running game keeps its real numbers. `Load` passes the members
    // themselves, to be filled.
    const int32_t bgm = SavedSoundNumber(currentBgm, 0), bgs = SavedSoundNumber(currentBgs, 1);
    Exchange(fields, *this, bgm, bgs);
}

void SystemState::Load(SaveReader& reader) {
    // The player's own choice of frames to leave out outlasts a load.
    float keptRate = drawRate;
    // `Exchange` overwrites both values, so they are set aside before it and put back after it.
    int32_t keptLevel = frameSkipLevel;

    ReadFields fields(reader);
    Exchange(fields, *this, currentBgm, currentBgs);

    drawRate = keptRate;
    frameSkipLevel = keptLevel;
    // The list comes from the save and may have another length, but there have to be
    // `FontSlotCount` slots.
    fontSlotNames.resize(FontSlotCount);
}

} // namespace Tarnel
