// The images that pictures share, each kept as long as one of them shows it.
#pragma once

#include "runtime/presentation/images/CutGraphic.h"

#include <set>
#include <string>
#include <string_view>

namespace Tarnel {

constexpr std::string_view ScreenCaptureName = "<SCREENSHOT>", MapCaptureName = "<MAP_SCREENSHOT>";

bool IsCapture(std::string_view source); // the graphs of captures belong to the screen

struct PictureImage {
    std::string name; // name and grid are the key
    CellGrid grid;
    CutGraphic cut; // in one cell when the image is too small for the grid
};

class PictureImageCache {
public:
    const PictureImage* Find(const std::string& name, CellGrid grid) const;
    const PictureImage& Add(PictureImage image);
    const std::vector<PictureImage>& Images() const { return images; }

    void OfferForPurge(const std::string& name);   // a picture stops showing it
    void KeepCachedImage(const std::string& name); // a picture shows it
    void PurgeImageCache();                        // releases the offered images that no picture shows

    void ReleaseCachedImage(std::string_view name); // the file changed: pictures load it again
    void ReloadAll(); // after the graphics device lost them; graphs keep their numbers
    void ReleaseAll();

private:
    template <class Test>
    void ReleaseIf(const Test& isGone);

    std::vector<PictureImage> images;
    std::set<std::string> purgeOffers;
};

} // namespace Tarnel
