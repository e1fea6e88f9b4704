// Images of the game as graphs, each file loaded once. Map, characters, backgrounds and texts take theirs by
// name and keep them until the map changes; pictures share theirs as long as one of them shows it.
#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace Tarnel {

struct CutGraphic {
    int graph = -1;         // the whole image
    std::vector<int> cells; // row by row; they share its pixels
    int columns = 1, rows = 1;
    int width = 0, height = 0; // of the whole image

    int CellWidth() const { return width / columns; }
    int CellHeight() const { return height / rows; }
};

// Counts below 1 are taken as 1. The size stands in for that of a graph that doesn't exist.
CutGraphic CutGraph(int graph, int columns, int rows, int width = 0, int height = 0);

struct PictureImage {
    std::string name; // with the counts asked for, the key
    int columns = 1, rows = 1;
    CutGraphic cut; // in one cell when the image is too small for the counts
};

enum class ReloadMode {
    AfterDeviceLoss, // graphs keep their numbers
    AfterModeChange  // they are made anew
};

class GraphicCache {
public:
    // Null after a report when the file can't be had, and for an empty name. The answer holds until
    // `ReleaseAllGraphics`.
    const CutGraphic* LoadGraphic(const std::string& name);
    bool ReLoadGraphic(ReloadMode mode);
    void ReleaseAllGraphics();

    // For owners that keep the graph themselves. -1 when it failed; `quiet` doesn't report a missing file.
    static int LoadOwnGraphic(const std::string& name, bool quiet = false);

    // Images of pictures.
    const PictureImage* FindPictureImage(const std::string& name, int columns, int rows) const;
    const PictureImage& AddPictureImage(PictureImage image);
    void OfferForPurge(const std::string& name, int owner); // a picture stops showing it
    void KeepCachedImage(const std::string& name);          // one shows it
    void PurgeImageCache();                           // those offered that no picture but the owner shows
    void ReleaseCachedImage(const std::string& name); // the file changed: load it again, also for pictures
    void ReloadPictureImages();                       // after the device lost them; graphs keep their numbers
    void ReleaseAllPictureImages();

    const std::map<std::string, CutGraphic>& Graphics() const { return graphics; }
    const std::vector<PictureImage>& PictureImages() const { return pictureImages; }

private:
    std::map<std::string, CutGraphic> graphics;
    std::vector<PictureImage> pictureImages;
    std::map<std::string, int> purgeOffers; // name to owner
};

bool IsMovieFile(std::string_view name);
std::string PictureFileName(int number); // or the text of a text picture; "<<NotFound>>" without the picture

} // namespace Tarnel
