// The far background of the map (panorama) or the fog over it: one image, tiled over the screen, that moves
// by itself and with the view. The system state names the image.
#pragma once

#include <cstdint>
#include <string>

namespace Tarnel {

enum class BackgroundKind { Panorama, Fog };

// After a script chose another entry of the image list: takes over the file that the entry names.
void ChangeBackground(BackgroundKind kind);

class BackgroundLayer {
public:
    explicit BackgroundLayer(BackgroundKind kind) : kind(kind) {}

    void UpdateScroll(); // once a frame
    void Draw();

private:
    BackgroundKind kind;
};

} // namespace Tarnel
