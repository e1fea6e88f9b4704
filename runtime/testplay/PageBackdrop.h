// What the author's pages share: their colours, and the darkened picture of the stopped game behind them.
#pragma once

#include "library/graphics/ScreenColor.h"
#include "runtime/input/ModalScreen.h"

namespace Tarnel {

namespace Page {

inline uint32_t TitleColour() { return ReRuv::GetScreenColorValue(255, 255, 111); }
inline uint32_t EntryColour() { return ReRuv::GetScreenColorValue(255, 255, 255); }
inline uint32_t DetailColour() { return ReRuv::GetScreenColorValue(220, 220, 220); }
inline uint32_t BarColour() { return ReRuv::GetScreenColorValue(125, 125, 255); }
inline uint32_t BarFrameColour() { return ReRuv::GetScreenColorValue(225, 225, 255); }
constexpr int FooterHeight = 28;

} // namespace Page

// While it lives the default font is the small one, and the author steers.
class PageBackdrop {
public:
    PageBackdrop();
    ~PageBackdrop();
    PageBackdrop(const PageBackdrop&) = delete;

    void Draw() const;

private:
    int graph;
    PlayerSteers player;
};

} // namespace Tarnel
