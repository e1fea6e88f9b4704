// One numbered picture of the game: an image or a cell of it, a capture of the screen, a drawn shape, a
// window image stretched to a size, or a text. Values with a start move from it to their target while
// `framesLeft` is above 0. Plain data that saves copy; the graphs belong to the image cache, except for a
// filtered copy of the image. Saves keep each member as wide as its type, so another type makes older saves
// unreadable.
#pragma once

#include "runtime/presentation/images/CutGraphic.h"
#include "runtime/presentation/message/TextBox.h"
#include "runtime/presentation/pictures/PictureCommands.h"
#include "runtime/presentation/pictures/PictureEffects.h"

#include <variant>

namespace Tarnel {

class SaveReader;
class SaveWriter;

// The point of the picture that its position names.
enum PictureAnchor : int16_t {
    AnchorUpperLeft,
    AnchorCentre,
    AnchorLowerLeft,
    AnchorUpperRight,
    AnchorLowerRight,
    AnchorUpperCentre,
    AnchorLowerCentre
};

enum PictureShape : int32_t {
    NoShape = -1,
    ShapeSquare,
    ShapeLine,
    ShapeCircle,
    ShapeTriangle,
    ShapeGradientX,
    ShapeGradientY
};

// What scripts ask about a picture, as the picture-information command numbers it.
enum PictureQuery {
    QueryX,
    QueryY,
    QueryWidth,
    QueryHeight,
    QueryPattern,
    QueryOpacity,
    QueryAngle,
    QueryZoom,
    QueryMouseOver,
    QueryShown,
    QueryTextShown,
    QueryZoomX,
    QueryZoomY,
    QueryFirstCorner, // x and y of each corner in turn
    QueryMoviePlace = QueryFirstCorner + 8,
    QueryMovieLength
};

// The command of a script that last did something to the picture; -1 none.
struct CommandOrigin {
    int32_t map = -1, mapEvent = -1, commonEvent = -1, line = -1;
};

struct WaitingPictureCommand {
    enum class Kind { Show, ShowSized, ShowCorners, ShowText, Move, MoveCorners, Erase };
    int32_t wait = 0; // frames
    Kind kind = Kind::Show;
    std::variant<PictureShow, PictureMove, PictureErase> command;
    std::string trace; // for the debug text, when it runs
};

struct Picture {
    int32_t number = -1;
    std::string sourceName; // file below the data folder, "<SCREENSHOT>", "<MAP_SCREENSHOT>" or a shape
    TextBox textBox;        // for text pictures

    // What it is.
    uint8_t isText = 0;
    uint8_t isSized = 0;      // `columns` and `rows` are its width and height
    uint8_t fourCorner = 0;   // drawn through its corners in place of position, zoom and angle
    uint8_t scrollLinked = 0; // moves with the map
    uint8_t erasing = 0;
    uint8_t removed = 0;         // gone; the list drops it
    uint8_t noImage = 1;         // nothing to draw yet
    uint8_t edgeTile = 0;        // a window image repeats its edges
    int32_t shapeKind = NoShape; // shape of a sized picture; `NoShape`: a window image
    int32_t shapeParam = -1;     // triangle: 1 down, 2 left, 3 right, 4 up; gradient: six digits
    int32_t shapeFilled = 1;     // 0 outline
    int32_t captureKind = 0;     // 1 map, 2 screen, else no capture
    int32_t isMovie = 0;
    int32_t nearestSampling = 0;
    int32_t useScreenMask = 0;

    // Its image.
    int32_t graph = 0; // the whole image; 0 none
    CellGraphs cellGraphs;
    int32_t columns = 1, rows = 1;
    int32_t imageWidth = 0, imageHeight = 0;
    int32_t cellWidth = 0, cellHeight = 0, previousCellWidth = 0, previousCellHeight = 0;
    int32_t cutActive = 0, cutX = 0, cutWidth = 0, cutY = 0, cutHeight = 0; // shown part of each cell

    // Where and how it is shown, in game pixels, percent and tenths of a degree.
    double x = 0, startX = 0, y = 0, startY = 0;
    std::array<double, 4> cornerX{}, startCornerX{}; // in the order of PictureCorners
    std::array<double, 4> cornerY{}, startCornerY{};
    double zoomX = 100, startZoomX = 100, zoomY = 100, startZoomY = 100;
    int32_t angle = 0, startAngle = 0;
    int32_t pattern = 1; // cell, from 1
    int32_t opacity = 0, startOpacity = 0;
    int32_t eraseOpacity = 0; // from here a running erase fades it out; not saved
    int32_t blendMode = 0;    // 0 normal, 1 add, 2 subtract, 3 multiply, 4 inverse, 5 to 12 no blending
    int32_t toneR = 0, toneG = 0, toneB = 0, startToneR = 0, startToneG = 0, startToneB = 0; // -254 to 254
    int16_t anchor = AnchorUpperLeft, previousAnchor = AnchorUpperLeft;
    int32_t framesLeft = 0, framesTotal = 0; // frames of the transition; `framesLeft` ends at -1

    PictureEffects effects;
    std::vector<std::array<int32_t, 5>> filterRecords; // image filters in the order applied: kind and values
    // While there are filters, `graph` is `filteredGraph`, a copy that belongs to this picture alone, and the
    // unfiltered members keep the shared image. -1 without filters.
    int32_t filteredGraph = -1, unfilteredGraph = -1;
    CellGraphs unfilteredCellGraphs;

    // Movies.
    int32_t moviePosition = -1, moviePlaying = -1, movieLoop = 0, movieVolume = 100, movieSpeed = 100;
    int32_t movieResync = 0; // 1: the next update applies the values above to the movie

    std::vector<WaitingPictureCommand> delayed; // in the order given; not saved
    CommandOrigin shownBy, movedBy;

    // Left by the last draw, for questions about the picture.
    double drawnLeft = -100, drawnRight = -100, drawnTop = -100, drawnBottom = -100; // edges before rotation
    std::array<double, 4> drawnCornerX{}, drawnCornerY{};
    int32_t drawnOpacity = -1;
    int32_t effectOffsetX = 0, effectOffsetY = 0; // distance to the shown copy of a looping map

    void Save(SaveWriter& writer) const;
    void Load(SaveReader& reader); // all but the image: see `RestoreImage`
    void RestoreImage();           // after a load; a picture that can't have its image back is removed

    // At one place, an image; with `sized`, a window image or a drawn shape of a given size.
    void ShowShape(const PictureShow& show, bool sized);
    void ShowImage(const PictureShow& show); // by its corners
    void ShowText(const PictureShow& show);
    void Move(const PictureMove& move);
    void MoveExtended(const PictureMove& move); // by its corners
    void Erase(const PictureErase& erase);
    void FinishErase();
    void UpdateFrame();
    void CountDownFrames();       // one step of the transition
    void StandStill();            // puts everything but opacity and tone at its target
    void SetTone(int32_t colour); // the new target, unless the packed colour says to keep the old one

    // `kind` numbers the effects as the effect command does.
    void ApplyEffect(int kind, int a, int b, int c, int frames);
    int32_t QueryValue(int kind); // a `PictureQuery`; -1 for others
    bool IsMouseOver();

    void Draw();
    void UpdateDrawnPlace(); // sets the `drawn` members as a draw would

    // The value shown now, on the way from a start to a target.
    template <class Value>
    Value Shown(Value target, Value start) const {
        return EasedValue(target, start, framesLeft, framesTotal);
    }
};

} // namespace Tarnel
