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
    struct Axis { // quarter pixels
        int64_t scroll = 0;
        int64_t followed = 0; // of the view's movement, in percent of a quarter pixel
        int64_t lastView = 0;

        void Update(int speed, int64_t view, int64_t loopLength, int followPercent);
        int Place(int imageSize) const; // of the first copy: 0 or before the edge of the screen
    };

    void CheckImage();

    BackgroundKind kind;
    std::string checkedName; // its absence or size was reported
    Axis across, down;
};

} // namespace Tarnel
