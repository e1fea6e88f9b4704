/*
 * Carries out script commands on ranges of pictures, and updates, draws and reloads the whole
 * list. The vector stays sorted by number, which the binary searches, the range loops and the
 * drawing bands rely on. Commands that show pictures first insert the missing ones in one go and
 * then work on each; the other commands walk over what exists. Copying puts the new pictures
 * before the ones they replace, and the next update removes the old ones and then purges images
 * that nobody shows.
 */
#include "runtime/presentation/pictures/PictureList.h"

#include "library/text/FormatText.h"
#include "runtime/base/DebugText.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/RuntimeError.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/pictures/PictureFilters.h"
#include "runtime/presentation/pictures/PictureImageCache.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/screen/ScreenImages.h"
#include "runtime/presentation/screen/ScreenMask.h"
#include "runtime/presentation/state/MapFrame.h"

namespace Tarnel {

namespace {

// A command for more pictures than these is reported, or refused because no save holds as many.
constexpr int64_t ManyPictures = 10000, MostPictures = 65535;

// Kinds of the effect command that concern the picture as a whole.
enum RangeEffect { CopyFrom = 15, MoveFrom = 16 };

CommandOrigin OriginNow() {
    const ExecutionPoint& point = Game().executionPoint;
    return {Game().mapFrame.mapId, point.mapEventId, point.commonEventId, point.line};
}

// The distance is one less than the number of pictures and is taken in 64 bits, as it can exceed
// an int. 1 to 10000 passes quietly, 1 to 10001 is reported but still runs, and 0 to 65535 is
// refused.
bool IsReasonableRange(int first, int last) {
    const int64_t way = std::abs(int64_t(last) - first);
    if (way >= ManyPictures)
        ShowRuntimeError(GetMessageText("[ピクチャ表示] 10000枚以上のピクチャを同時表示しようとしています！　"
                                        "クラッシュの危険性があります！"),
                         ReRuv::FormatText("%d - %d", first, last), ExecutionPointText());
    return way < MostPictures;
}

// Inserts a copy of a picture for each of the ascending numbers, before an old picture with that number. All
// at once, so that the pictures above them move only once.
void InsertCopies(PictureList& list, const Picture& original, const std::vector<int32_t>& numbers) {
    // `numbers` must not be empty. In a list of 1, 3, 5 the numbers 3, 4, 5 give low 1 and high 2,
    // so the copies go in before the old 3. The merge then covers the copies and that old 3, and
    // being stable it leaves each copy before its equal: 1, 3, 3, 4, 5, 5. The old 5 needs no
    // merging, as it already follows.
    const int low = list.FindPictureIndex(numbers.front()), high = list.FindPictureIndex(numbers.back());
    const auto begin = list.pictures.insert(list.pictures.begin() + low, numbers.size(), original);
    auto copy = begin;
    for (const int32_t number : numbers) copy++->number = number;
    std::ranges::inplace_merge(begin, copy, copy + (high - low), {}, &Picture::number);
}

void MakeMissing(PictureList& list, int first, int last) {
    std::vector<int32_t> missing;
    // A 64-bit counter, because an int could never pass a `last` of INT32_MAX.
    for (int64_t number = first; number <= last; ++number)
        if (!list.Find(int(number))) missing.push_back(int32_t(number));
    if (!missing.empty()) InsertCopies(list, Picture(), missing);
}

template <class Operation>
void ShowEach(PictureList& list, int first, int last, Operation&& show) {
    if (!IsReasonableRange(first, last)) return;
    // Inserting moves pictures in memory, so all are made before the first reference is taken.
    MakeMissing(list, first, last);
    for (int64_t number = first; number <= last; ++number) {
        Picture& picture = *list.Find(int(number));
        show(picture);
        picture.shownBy = OriginNow();
    }
}

template <class Operation>
void ForEachExisting(PictureList& list, int first, int last, Operation&& change) {
    for (size_t i = size_t(list.FindPictureIndex(first));
         i < list.pictures.size() && list.pictures[i].number <= last; ++i)
        change(list.pictures[i]);
}

void CopyPictureToRange(PictureList& list, int first, int last, int source, bool eraseSource) {
    Picture* original = list.Find(source);
    if (!original || !IsReasonableRange(first, last)) return;
    // Taken by value and before anything is erased: the pointer dies with the insertion, and the
    // source may itself lie in the target range.
    Picture copy = *original;
    ForgetFilteredImage(copy); // each copy gets a filtered image of its own
    if (eraseSource) original->Erase({});

    // Only the length of the range counts, so the copies run upwards from `first` even when `last`
    // is smaller: 10 to 7 fills 10 to 13.
    const int64_t end = std::min<int64_t>(first + std::abs(int64_t(last) - first), INT32_MAX);
    std::vector<int32_t> numbers;
    for (int64_t number = first; number <= end; ++number) {
        if (Picture* replaced = list.Find(int(number))) replaced->Erase({}); // removed at the next update
        numbers.push_back(int32_t(number));
    }
    copy.shownBy = OriginNow();
    InsertCopies(list, copy, numbers);
    for (const int32_t number : numbers) ApplyImageFilters(*list.Find(number));
}

} // namespace

int PictureList::FindPictureIndex(int number) const {
    return int(std::ranges::lower_bound(pictures, number, {}, &Picture::number) - pictures.begin());
}

Picture* PictureList::Find(int number) {
    const auto index = size_t(FindPictureIndex(number));
    return index < pictures.size() && pictures[index].number == number ? &pictures[index] : nullptr;
}

void PictureList::RemoveAll(bool releaseImages) {
    if (releaseImages) {
        for (Picture& picture : pictures) ClearEffectImage(picture);
        Game().pictureImages.ReleaseAll();
    }
    pictures.clear();
}

void PictureList::ShowShapePictures(int first, int last, const PictureShow& show, bool sized) {
    ShowEach(*this, first, last, [&](Picture& picture) { picture.ShowShape(show, sized); });
}

void PictureList::ShowImagePictures(int first, int last, const PictureShow& show) {
    ShowEach(*this, first, last, [&](Picture& picture) { picture.ShowImage(show); });
}

void PictureList::ShowTextPictures(int first, int last, const PictureShow& show) {
    ShowEach(*this, first, last, [&](Picture& picture) { picture.ShowText(show); });
}

void PictureList::MovePictures(int first, int last, const PictureMove& move) {
    ForEachExisting(*this, first, last, [&](Picture& picture) {
        picture.Move(move);
        // Set also when the move has a delay and was only queued.
        picture.movedBy = OriginNow();
    });
}

void PictureList::MovePicturesExtended(int first, int last, const PictureMove& move) {
    ForEachExisting(*this, first, last, [&](Picture& picture) {
        picture.MoveExtended(move);
        picture.movedBy = OriginNow();
    });
}

void PictureList::ErasePictures(int first, int last, const PictureErase& erase) {
    ForEachExisting(*this, first, last, [&](Picture& picture) { picture.Erase(erase); });
}

void PictureList::ResetPictureDelays(int first, int last) {
    ForEachExisting(*this, first, last, [](Picture& picture) { picture.delayed.clear(); });
}

void PictureList::ApplyPictureEffects(int first, int last, int kind, int a, int b, int c, int frames) {
    if (kind == CopyFrom || kind == MoveFrom)
        return CopyPictureToRange(*this, first, last, a, kind == MoveFrom);
    ForEachExisting(*this, first, last, [&](Picture& picture) {
        if (kind == DrawThroughMask || kind == DrawWithoutMask)
            picture.useScreenMask = kind == DrawThroughMask;
        else
            picture.ApplyEffect(kind, a, b, c, frames);
    });
}

int32_t PictureList::QueryPicture(int number, int kind) {
    Picture* picture = Find(number);
    return picture ? picture->QueryValue(kind) : kind == QueryShown ? 0 : -1;
}

void PictureList::UpdatePictures() {
    for (Picture& picture : pictures) picture.UpdateFrame();
    // A removed picture stays while commands wait in it, as one of them may show it again.
    std::erase_if(pictures,
                  [](const Picture& picture) { return picture.removed && picture.delayed.empty(); });
    // Comes once a frame after all updates, so an image that is dropped and shown again in between
    // isn't loaded twice.
    Game().pictureImages.PurgeImageCache();
}

void PictureList::DrawPictureLayer(PictureBand band) {
    constexpr int Front = 100000;
    // Each band runs from its entry up to the next one, so picture -5 lies in the second, from
    // -99999 to -1. The last band has no next entry and ends with the list.
    constexpr int Firsts[] = {INT32_MIN, 1 - Front, 0, Front};
    const size_t begin = size_t(FindPictureIndex(Firsts[band]));
    const size_t end = band == OverWindows ? pictures.size() : size_t(FindPictureIndex(Firsts[band + 1]));
    for (size_t i = begin; i < end; ++i) pictures[i].Draw();
    Game().screenMask.SetScreenMaskActive(false);
}

void PictureList::ReloadAllPictures(ReloadMode mode) {
    // The screen's graphs come first, because the captures that pictures show are taken from them.
    // After a device loss the cached graphs are filled again under their numbers; otherwise the
    // cache is emptied and the loop below loads the images anew.
    Game().screenImages.RebuildGraphs();
    if (mode == ReloadMode::AfterDeviceLoss)
        Game().pictureImages.ReloadAll();
    else
        Game().pictureImages.ReleaseAll();
    for (Picture& picture : pictures)
        if (!picture.removed) ReloadPictureImage(picture);
    Game().screenMask.Rebuild();
}

std::string PictureFileName(int number) {
    const Picture* picture = Game().pictures.Find(number);
    if (!picture) return "<<NotFound>>";
    return picture->isText ? picture->textBox.sourceText : picture->sourceName;
}

std::string TracePictureCommand(int number, WaitingPictureCommand::Kind kind) {
    if (!Game().debugText.open || !Game().debugText.pictureWatchList.contains(number)) return {};
    using enum WaitingPictureCommand::Kind;
    const MessageKey what = kind == Erase                         ? MessageKey("Delete")
                            : kind == Move || kind == MoveCorners ? MessageKey("Move")
                                                                  : MessageKey("New");
    const std::string action = std::string(GetMessageText(what)) + "/" + std::string(GetMessageText("D"));
    // The trail is taken when the command is queued, so the later line names its caller and not
    // the moment when it runs.
    return ReRuv::FormatText(GetMessageText("# PictureWatch=> %d <%s>"), number, action) + "\r\n    " +
           ExecutionTrail();
}

} // namespace Tarnel
