/*
 * Writes the pictures to a save and reads them back. One field list, Exchange, serves both
 * directions, so that writing and reading cannot drift apart in order. Coming back takes two
 * steps: Load fills in the plain values, and RestoreImage later gets the image again or measures
 * the text. After each step the list drops the pictures marked as removed.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/data/SaveFields.h"
#include "runtime/data/SaveStream.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureList.h"
#include "runtime/presentation/state/SystemState.h"

namespace Tarnel {

namespace {

// The largest count that fits the 16 bits in which PictureList::Save stores it.
constexpr size_t MostPictures = 65535; // in a save
constexpr size_t SmallestPicture = 85; // bytes

// Reads or writes three colour channels as one packed number.
template <class Fields, class Channels>
void ExchangePacked(Fields& fields, int since, Channels& channels) {
    // Packing first gives a reader a valid value to start from: if the field is not read, the same
    // colour comes back. Save works on a const picture, so unpacking is left out there.
    int32_t packed = PackColour(channels[0], channels[1], channels[2]);
    fields(since, packed);
    if constexpr (!std::is_const_v<Channels>) channels = ColourChannels(packed);
}

// Here the total stands before the rest, while colour, offset and zoom point in Exchange have them
// the other way round. The order is part of the save format and must stay.
template <class Fields, class Pair>
void ExchangePair(Fields& fields, int since, Pair& pair) {
    fields(since, pair.target[0], pair.start[0], pair.target[1], pair.start[1], pair.total, pair.left);
}

template <class Fields, class Single>
void ExchangeSingle(Fields& fields, int since, Single& single) {
    fields(since, single.target[0], single.start[0], single.total, single.left);
}

// The order of the lines is the order of the bytes, and the first argument is the version that
// brought the fields. The filters have a length of their own and differ between reading and
// writing, so the caller supplies that step.
template <class Fields, class State>
void Exchange(Fields& fields, State& p, auto&& exchangeFilters) {
    auto& e = p.effects;
    fields(0, p.number, p.erasing, p.removed, p.anchor, p.isText, p.isSized);
    // Depends on isText, which a reader must therefore have got in the line before.
    fields(0, p.isText ? p.textBox.sourceText : p.sourceName);
    fields(0, p.x, p.y, p.columns, p.rows, p.pattern, p.opacity, p.blendMode, p.framesLeft, p.framesTotal);
    fields(0, p.zoomX, p.zoomY, p.angle);
    fields(0, p.toneR, p.toneG, p.toneB, p.startToneR, p.startToneG, p.startToneB);
    ExchangePacked(fields, 105, e.colour.target);
    ExchangePacked(fields, 105, e.colour.start);
    fields(105, e.colour.left, e.colour.total, e.offset.target, e.offset.start, e.offset.left,
           e.offset.total);
    auto& point = e.zoomPoint;
    fields(105, point.target[0], point.start[0], point.target[1], point.start[1], point.left, point.total,
           point.target[2], point.start[2]);
    fields(107, p.scrollLinked);
    fields(114, p.edgeTile, p.fourCorner, p.cornerX, p.cornerY);
    fields(115, e.blink.colour, e.blink.period, e.blink.phase, e.blink.mode);
    fields(116, e.pulse.amplitudeX, e.pulse.amplitudeY, e.pulse.timer, e.pulse.period, e.pulse.pause);
    fields(117, e.pattern.first, e.pattern.last, e.pattern.countdown, e.pattern.stepLength, e.pattern.mode,
           e.pattern.current);
    // Version numbers do not rise steadily from line to line; sorting the lines by them would
    // break existing saves.
    fields(115, p.shownBy.mapEvent, p.shownBy.commonEvent, p.shownBy.line);
    fields(115, p.movedBy.mapEvent, p.movedBy.commonEvent, p.movedBy.line);
    fields(118, p.shapeKind, p.shapeParam, p.shapeFilled);
    ExchangePair(fields, 129, e.turnedOffset);
    ExchangePair(fields, 129, e.zoom);
    ExchangeSingle(fields, 129, e.angle);
    fields(129, p.nearestSampling);
    ExchangeSingle(fields, 129, e.opacity);
    fields(135, p.moviePosition, p.moviePlaying, p.movieLoop, p.movieVolume, p.movieSpeed);
    exchangeFilters();
    fields(137, p.useScreenMask, p.captureKind, p.cutActive, p.cutX, p.cutWidth, p.cutY, p.cutHeight);
}

} // namespace

void Picture::Save(SaveWriter& writer) const {
    WrittenFields fields(writer);
    Exchange(fields, *this, [&] {
        writer.I32(int32_t(filterRecords.size()));
        for (const auto& record : filterRecords) {
            writer.I32(int32_t(record.size()));
            writer.Ints(record);
        }
    });
}

void Picture::Load(SaveReader& reader) {
    ReadFields fields(reader);
    Exchange(fields, *this, [&] {
        if (reader.version < 137) return;
        filterRecords.clear();
        for (int32_t count = reader.Count(4); count > 0; --count) {
            std::array<int32_t, 5> record{};
            const int32_t size = reader.Count(4);
            // Reads a record of any length to its end so that the stream stays in step. With 7
            // values, the first 5 are stored and the rest skipped, then the record is dropped,
            // since only exactly 5 are accepted.
            for (int32_t i = 0; i < size; ++i) {
                const int32_t value = reader.I32();
                if (i < std::ssize(record)) record[size_t(i)] = value;
            }
            if (size == std::ssize(record)) filterRecords.push_back(record);
        }
    });
    StandStill();
    // Neither value is in the save, so both begin at the stored opacity.
    startOpacity = eraseOpacity = opacity;
}

void Picture::RestoreImage() {
    const bool isShape = isSized && sourceName.starts_with("<");
    const bool isCapture = captureKind >= 1; // gone with the screen that it showed
    // Only for plain pictures: in a sized one, columns and rows are pixels, and 200 by 100 would
    // pass the limit without having many cells.
    const bool hasTooManyCells = !isSized && int64_t(columns) * rows >= PictureCellLimit;
    // Text must be tested first, because ShowText leaves a text picture without a source name.
    if (isText) {
        textBox.typingSpeed = Game().state.pictureTypingSpeed;
        textBox.keyResume = true;
        textBox.nearestSampling = nearestSampling;
        textBox.MeasureText(cellWidth, cellHeight);
    } else if (sourceName.empty() || isCapture || hasTooManyCells) {
        return FinishErase();
    }
    // A failed reload only sets the flag; the picture stays in the list. Shapes need no image.
    noImage = !isText && !isShape && !ReloadPictureImage(*this);
    // The cell size is not saved, so it is copied only after measuring or reloading.
    previousCellWidth = cellWidth;
    previousCellHeight = cellHeight;
}

void PictureList::Save(SaveWriter& writer) const {
    const size_t count = std::min(pictures.size(), MostPictures);
    writer.U16(uint16_t(count));
    for (size_t i = 0; i < count; ++i) pictures[i].Save(writer);
}

void PictureList::Load(SaveReader& reader) {
    pictures.assign(size_t(reader.CheckCount(reader.U16(), SmallestPicture)), {});
    for (Picture& picture : pictures) picture.Load(reader);
    // Removed pictures can go only now, as their bytes had to be read to reach the next ones. The
    // stable sort keeps the stored order among equal numbers.
    std::erase_if(pictures, [](const Picture& picture) { return picture.removed; });
    std::ranges::stable_sort(pictures, {}, &Picture::number);
}

void PictureList::RestoreImages() {
    for (Picture& picture : pictures) picture.RestoreImage();
    std::erase_if(pictures, [](const Picture& picture) { return picture.removed; });
}

} // namespace Tarnel
