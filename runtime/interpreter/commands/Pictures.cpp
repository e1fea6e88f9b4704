/*
 * Shows, moves and erases pictures and resets their delays. CmdPicture builds a PictureCommand,
 * which splits the packed word of argument 1 into fields while it is constructed, and then has it
 * read the look and the picture numbers. ShowPictures and MovePictures copy these and further
 * operands into a request that goes to the PictureList for the numbers from first to last. The
 * reading must come before the trace and the dispatch, since both use its results.
 */
#include "runtime/base/GameGlobals.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/Commands.h"
#include "runtime/interpreter/DebugTrace.h"
#include "runtime/interpreter/Interpreter.h"
#include "runtime/interpreter/Operands.h"
#include "runtime/presentation/pictures/PictureList.h"

#include <utility>

namespace Tarnel {
namespace {

enum Operation { Show, Move, Erase, DelayReset };
// The order matters: images are recognised as values up to ImageByVariable, and values above
// ShapeByVariable are ignored.
enum Source { ImageByName, ImageByVariable, Text, ShapeByName, ShapeByVariable };

struct PictureCommand {
    PictureCommand(const Game_Interpreter& self, const EventCommand& command)
        : self(self), command(command) {}

    // Members are initialised in the order of declaration, so `command` must stay before `word`,
    // and `word` before the fields taken from it. A word of 0x1001021 gives operation 1, source 2,
    // anchor 1 and the range flag.
    const Game_Interpreter& self;
    const EventCommand& command;
    const uint32_t word = uint32_t(command.arg(1));
    const int operation = word & 15, source = word >> 4 & 15;
    const int blendCode = word >> 8 & 15, anchor = word >> 12 & 15;
    const int zoomMode = word >> 20 & 15;
    const bool relative = (word >> 16 & 15) == 1;
    const bool range = word >> 24 & 1, onMap = word >> 25 & 1, fourCorner = word >> 26 & 1,
               tiledEdge = word >> 27 & 1;

    // These values stay when the command is too short to carry the arguments, or when its
    // operation does not read them.
    int32_t colour = NeutralColour, delay = 0;
    int32_t zoomX = 100, zoomY = 100;
    int32_t first = 0, last = 0;

    int32_t Value(int n) const { return ReadIntOperand(self, command.arg(n)); }

    void ReadLook() {
        if (command.argCount() >= 14) {
            colour = command.arg(13); // as written: a packed colour looks like an address
            // Bit 25 says that the colour comes from three operands instead of the packed number.
            if (command.arg(13) >> 25 & 1) {
                const int32_t red = Value(16), green = Value(17), blue = Value(18);
                colour = PackColour(red, green, blue);
            }
        }
        if (command.argCount() >= 15) delay = Value(14);
        // Modes 1 and 2 set one axis and leave the other at 100. Mode 3 takes each axis from its
        // own argument, and a mode above 4 leaves both at 100.
        switch (zoomMode) {
        case 0: zoomX = zoomY = Value(10); break;
        case 1: zoomY = Value(10); break;
        case 2: zoomX = Value(10); break;
        case 3: zoomX = Value(10), zoomY = Value(19); break;
        case 4: zoomX = zoomY = KeepValue; break;
        }
    }

    void ReadNumbers() {
        first = last = Value(2);
        // The end of the range lies in a different argument for each operation. Without the range
        // flag, or when that argument is absent, the command means a single picture.
        const int place = operation <= Move ? 15 : operation == Erase ? 6 : 3;
        if (!range || operation > DelayReset || command.argCount() <= place) return;
        last = Value(place);
        // The ends may come in either order: 8 and 5 become first 5 and last 8.
        if (last < first) std::swap(first, last);
    }

    PictureCorners ReadCorners() const {
        // The first corner shares arguments 8 and 9 with the ordinary position; the other three
        // follow from argument 20 on.
        constexpr std::array<int, 4> Places = {8, 20, 22, 24};
        PictureCorners corners;
        for (size_t i = 0; i < Places.size(); ++i) {
            corners.x[i] = Value(Places[i]);
            corners.y[i] = Value(Places[i] + 1);
        }
        return corners;
    }

    std::string SourceText() const {
        switch (source) {
        case ImageByVariable: return DecompileMessageTextOneLine(ReadStringOperand(self, command.arg(12)));
        case ShapeByVariable: return DecompileMessageText(ReadStringOperand(self, command.arg(12)));
        case Text: return CompileText(self, command.text(0));
        default: return command.text(0);
        }
    }

    void Trace() const {
        // Indexed by operation, so the entries must follow Show, Move and Erase. DelayReset has no
        // entry and is named separately.
        constexpr MessageKey Names[] = {"New", "Move", "Delete"};
        std::string name;
        if (operation == DelayReset)
            name = GetMessageText("Delay Reset");
        else if (operation < DelayReset) {
            name = GetMessageText(Names[operation]);
            if (delay >= 1) name += "(" + std::string(GetMessageText("D")) + std::to_string(delay) + ")";
        }
        TracePictures(first, last, name);
    }
};

void ShowPictures(const PictureCommand& picture) {
    if (picture.source > ShapeByVariable) return;
    // The four-corner flag counts for images only; text and shapes ignore it.
    const bool image = picture.source <= ImageByVariable, corners = image && picture.fourCorner;
    PictureShow show;
    show.source = picture.SourceText();
    // Text has no columns and rows to read, so those two fields keep their defaults.
    if (picture.source != Text) {
        show.columns = picture.Value(4);
        show.rows = picture.Value(5);
    }
    if (corners) show.corners = picture.ReadCorners();
    show.x = picture.Value(8);
    show.y = picture.Value(9);
    show.pattern = picture.Value(6);
    show.opacity = picture.Value(7);
    // When both flags are set, the tiled edge wins and the map flag is dropped.
    show.flags = picture.blendCode | (picture.tiledEdge ? ShowTiledEdge : picture.onMap ? ShowOnMap : 0);
    show.frames = picture.Value(3);
    show.zoomX = corners ? KeepValue : picture.zoomX;
    show.zoomY = corners ? KeepValue : picture.zoomY;
    show.angle = corners ? KeepValue : picture.Value(11);
    show.anchor = picture.anchor;
    show.colour = picture.colour;
    show.delay = picture.delay;
    show.relative = picture.relative;

    PictureList& pictures = Game().pictures;
    // Images without corners share a call with shapes; its last argument tells the two apart.
    if (corners)
        pictures.ShowImagePictures(picture.first, picture.last, show);
    else if (picture.source == Text)
        pictures.ShowTextPictures(picture.first, picture.last, show);
    else
        pictures.ShowShapePictures(picture.first, picture.last, show, !image);
}

void MovePictures(const PictureCommand& picture) {
    PictureMove move;
    // Unlike showing, moving does not look at the source: the flag alone decides. Zoom and angle
    // then keep the defaults of PictureMove.
    if (picture.fourCorner) move.corners = picture.ReadCorners();
    move.x = picture.Value(8);
    move.y = picture.Value(9);
    move.pattern = picture.Value(6);
    move.opacity = picture.Value(7);
    move.blendCode = picture.blendCode;
    move.frames = picture.Value(3);
    if (!picture.fourCorner) {
        move.zoomX = picture.zoomX;
        move.zoomY = picture.zoomY;
        move.angle = picture.Value(11);
    }
    move.colour = picture.colour;
    move.delay = picture.delay;
    move.relative = picture.relative;
    if (picture.fourCorner)
        Game().pictures.MovePicturesExtended(picture.first, picture.last, move);
    else
        Game().pictures.MovePictures(picture.first, picture.last, move);
}

} // namespace

bool CmdPicture(Game_Interpreter& self, const EventCommand& command) {
    PictureCommand picture(self, command);
    if (picture.operation <= Move) picture.ReadLook();
    // Erasing carries its delay in argument 4, while ReadLook takes the delay of the other
    // operations from argument 14. It must be set before Trace, which prints it.
    if (picture.operation == Erase && command.argCount() >= 5) picture.delay = picture.Value(4);
    picture.ReadNumbers();
    picture.Trace();
    switch (picture.operation) {
    case Show: ShowPictures(picture); break;
    case Move: MovePictures(picture); break;
    case Erase: {
        const int32_t frames = picture.Value(3);
        Game().pictures.ErasePictures(picture.first, picture.last, {frames, picture.delay, KeepColour});
        break;
    }
    case DelayReset: Game().pictures.ResetPictureDelays(picture.first, picture.last); break;
    }
    return true;
}

} // namespace Tarnel
