#include "runtime/base/GameGlobals.h"
#include "runtime/data/SaveFields.h"
#include "runtime/presentation/state/SystemState.h"
#include "runtime/presentation/state/WindowTransitionState.h"

namespace Tarnel {

namespace {

constexpr int NamedByFile = -3;

// Sounds named by file use the spare entries at the end of their list, which a save can't count on.
int32_t SavedSoundNumber(int32_t number, int kind) {
    return number >= Game().windows.spareSounds[kind].first ? NamedByFile : number;
}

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
    auto text32 = [&fields](int since) {
        return [&fields, since](auto& text) { fields.Text32(since, text); };
    };

    fields(0, s.reservedByteA, s.reservedByteB, s.playTimeSeconds, s.reservedInt, bgm, bgs, s.drawRate,
           s.frameSkipLevel);
    fields(0, s.systemValue0, s.messageWindowX, s.messageWindowY, s.choiceWindowX, s.choiceWindowY);
    fields(0, s.decideSoundEffect, s.cursorSoundEffect, s.cancelSoundEffect, s.choiceStartCursor);
    fields(0, s.toneCurrent, s.toneTarget, s.toneStart, s.toneRemaining, s.toneDuration);
    fields(0, s.flashColor, s.flashRemaining, s.flashDuration, s.defaultFontSize);
    fields(0, s.panoramaSetting, s.panoramaScrollX, s.panoramaScrollY);
    fields(0, s.fogSetting, s.fogScrollX, s.fogScrollY, s.fogBlend, s.fogOpacity);
    fields(0, s.moveDuringEvent, s.partyValue, s.keyRepeatDelay, s.keyRepeatInterval);
    fields(0, s.signX, s.signYOffset, s.textEntryX, s.textEntryY);
    fields(0, s.defaultTypingSpeed, s.textValue11, s.windowOpenDelay, s.choiceFrameMode);
    fields.OldBytes(96, 4);
    fields(0, s.cameraValue);
    fields(98, s.shadowOffset, s.mouseOperation);
    fields(100, s.transitionKind, s.transitionTime, s.transitionFlag);
    fields.List(100, s.partyNames, 5, text32(100));
    fields.List(100, s.partyMembers, 4, [&fields](auto& member) { fields(100, member); });
    fields(100, s.cursorBlendMode, s.panoramaOffset, s.fogOffset, s.keyInputValue59, s.keyInputValue60);
    fields(101, s.keyCodeA, s.padBitA, s.keyCodeB, s.padBitB, s.keyCodeC, s.padBitC);
    fields(102, s.followerValue);
    fields(103, s.systemStringA, s.systemStringB);
    fields(104, s.systemValue28);
    fields(106, s.bgmVolume, s.bgsVolume, s.seVolume);
    fields(108, s.currentBgmFile, s.bgmPlayValues, s.currentBgsFile, s.bgsPlayValues);
    fields(109, s.panoramaFile, s.fogFile, s.mouseCursorShown);
    fields(110, s.partyFlag);
    fields(119, s.systemStringC, s.systemStringE, s.systemStringD);
    fields(121, s.characterValue49);
    fields(122, s.keyInputColorValue);
    fields(124, s.moveRouteValue50);
    fields(126, s.rubySize);
    fields(128, s.tileDrawMode);
    fields(129, s.pictureValue123, s.textThickness);
    fields(130, s.tileValue122);
    fields(131, s.mapSaveValue127);
    fields(132, s.characterPercentX, s.characterPercentY, s.cameraOffsetX, s.cameraOffsetY);
    fields(134, s.inputFlagA);
    fields(136, s.inputFlagB);
    fields(137, s.drawOrderValue, s.filterActive);
    ExchangeFilters(fields, s.filters);
    fields(138, s.tileEffectValue, s.choiceMarginA, s.choiceMarginB, s.languageSetting);
    fields.Text32(138, s.windowTitleText);
    fields.List(138, s.fontSlotNames, 5, text32(138));
}

} // namespace

void SystemState::Save(SaveWriter& writer) const {
    WrittenFields fields(writer);
    const int32_t bgm = SavedSoundNumber(currentBgm, 0), bgs = SavedSoundNumber(currentBgs, 1);
    Exchange(fields, *this, bgm, bgs);
}

void SystemState::Load(SaveReader& reader) {
    // The player's own choice of frames to leave out outlasts a load.
    float keptRate = drawRate;
    int32_t keptLevel = frameSkipLevel;

    ReadFields fields(reader);
    Exchange(fields, *this, currentBgm, currentBgs);

    drawRate = keptRate;
    frameSkipLevel = keptLevel;
    fontSlotNames.resize(FontSlotCount);
}

} // namespace Tarnel
