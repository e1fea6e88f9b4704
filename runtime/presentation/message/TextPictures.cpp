/*
 * Places icons and images in a line as if they were letters: they raise its height and move the
 * pen on by their width. PutIcon and PutImage find the graphic, PutPicture does the same layout
 * for measuring and drawing, and DrawPicture turns pen units into screen pixels. A graphic that
 * isn't found leaves no gap.
 */
#include "library/graphics/DrawSettings.h"
#include "library/graphics/Draws.h"
#include "library/graphics/Graphs.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/presentation/images/GraphicCache.h"
#include "runtime/presentation/images/ImageCut.h"
#include "runtime/presentation/message/MessageCompiler.h"
#include "runtime/presentation/message/MessageFonts.h"
#include "runtime/presentation/message/TextPass.h"

#include <cmath>

namespace Tarnel {

void TextPass::PutIcon(int number, bool plain) {
    if (const MessageIcon* icon = Game().messageFonts.FindIcon(number))
        PutPicture(icon->graph, icon->width, icon->height, plain);
}

void TextPass::PutImage(std::string_view written, bool plain) {
    std::string name = DecompileMessageText(std::string(written));
    const std::optional<ImageCut> cut = TakeImageCut(name);
    // A name that was missing once isn't loaded again until Restart clears the list; otherwise the
    // attempt would be repeated in every pass.
    if (name.empty() || std::ranges::count(box.missingImages, name)) return;
    const CutGraphic* image = Game().graphics.LoadGraphic(name);
    if (!image) {
        box.missingImages.push_back(name);
        fontKey[0] = -1; // the report may have had every font deleted
        return;
    }
    if (!cut) return PutPicture(image->graph, image->width, image->height, plain);
    const int width = std::min(image->width, cut->width);
    const int height = std::min(image->height, cut->height);
    // This handle lives for one call and is made in measuring passes too. The graph that it is cut
    // from is not deleted here.
    const int part = ReRuv::CreateDerivedGraph(cut->left, cut->top, width, height, image->graph);
    if (part != -1) PutPicture(part, width, height, plain);
    ReRuv::DeleteGraphHandle(part);
}

void TextPass::PutPicture(int graph, int width, int height, bool plain) {
    const int fullWidth = width;
    width = width * imagePercent / 100, height = height * imagePercent / 100;
    lineHeight = std::max(lineHeight, height);
    if (draw && IsOnScreen(lineHeight + box.penY - height, width, height)) {
        if (plain) ReRuv::SetDrawFilterMode(0);
        DrawPicture(graph, fullWidth, width, height);
        // The filter mode outlasts this picture, so the mode that suits the box has to be set
        // again.
        if (plain) ReRuv::SetDrawFilterMode(box.nearestSampling == 1 ? 0 : Game().values.screenFilterMode);
    }
    if (renderPercent == 200) width *= 2 / screenScale;
    // At unit 2, a picture 40 wide at 50 percent moves the pen by 20, or by 17 with a
    // letterSpacing of 3.
    box.penX += unit * width / 2 - unit * letterSpacing / 2;
    ++itemCount;
    RecordLineMetrics(lineHeight);
}

void TextPass::DrawPicture(int graph, int fullWidth, int width, int height) {
    const bool halved = renderPercent == 200;
    const int drawnWidth = halved ? width * baselineUnit / screenScale : unit * width / 2;
    const int drawnHeight = halved ? height : unit * height / 2;
    const int top = halved ? box.penY + lineHeight * baselineUnit / 2 - height
                           : box.penY + box.imageOffsetY + lineHeight - height;
    const int indent = Pixel(scaleX * Indent());
    if (angle == 0) {
        // The right edge is rounded in the same way as the left edge of a following picture, so
        // with no letter spacing the two meet without a gap.
        const int left = Pixel(box.x + indent + Pixel(scaleX * box.penX));
        ReRuv::DrawGraphStretched(left, Pixel(box.y + Pixel(scaleY * top)),
                                  Pixel(box.x + indent + Pixel(scaleX * (box.penX + drawnWidth))),
                                  Pixel(box.y + scaleY * (top + drawnHeight)), graph, true);
        return;
    }
    // The rotating call wants a zoom, not a size: 80 drawn as 40 gives 0.5, which serves for the
    // height too. The bound avoids a division by zero.
    const double rate = double(drawnWidth) / std::max(fullWidth, 1);
    const double fromLeft = scaleX * box.penX + indent, fromTop = scaleY * top;
    // The place turns about the corner of the box: at a quarter turn, 10 to the right becomes 10
    // below.
    ReRuv::DrawGraphRotatedAboutPoint(Pixel(box.x + std::cos(angle) * fromLeft - std::sin(angle) * fromTop),
                                      Pixel(box.y + std::sin(angle) * fromLeft + std::cos(angle) * fromTop),
                                      0, 0, scaleX * rate, scaleY * rate, angle, graph, true);
}

} // namespace Tarnel
