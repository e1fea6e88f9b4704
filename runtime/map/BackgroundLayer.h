// The far background of the map (panorama) or the fog over it: one image, tiled over the screen, that moves
// by itself and with the view. The system state names the image.
#pragma once

#include <cstdint>
#include <string>

namespace Tarnel {

enum class BackgroundKind { Panorama, Fog };

// Takes the file name from the image list, after a script chose another entry of it.
void ChangeBackground(BackgroundKind kind);

class BackgroundLayer {
public:
    explicit BackgroundLayer(BackgroundKind kind) : kind(kind) {}

    void UpdateScroll(); // once a frame
    void Draw();

private:
    struct Axis { // quarter pixels
        int64_t scroll = 0;
        int64_t followed = 0; // hundredths of a quarter pixel that it moved along with the view
        int64_t lastView = 0;

        void Update(int speed, int64_t view, int64_t loopLength, int followPercent);
        int Place(int imageSize) const; // where the first copy begins: 0 or less, game pixels
    };

    void CheckImage();

    BackgroundKind kind;
    std::string checkedName; // the last image that was looked for and measured
    Axis across, down;
};

} // namespace Tarnel
