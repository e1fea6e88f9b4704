// All pictures of a game state in the order of their numbers, and the commands that scripts give to a range
// of them. The numbers decide what lies above what.
#pragma once

#include "runtime/presentation/pictures/Picture.h"

namespace Tarnel {

enum class ReloadMode;

// The layers of the scene in which pictures are drawn, from back to front. A picture's number decides.
enum PictureBand {
    UnderTiles,      // below -99999
    UnderCharacters, // below 0
    UnderWindows,    // below 100000
    OverWindows
};

// Kinds for `ApplyPictureEffects` that only the mask commands use.
enum PictureMaskEffect { DrawThroughMask = 1001, DrawWithoutMask = 1002 };

class PictureList {
public:
    // In ascending order of numbers. Until the next update a copy may stand before the removed picture that
    // it replaces.
    std::vector<Picture> pictures;

    int FindPictureIndex(int number) const; // index of the first one with at least this number, else the size
    Picture* Find(int number);              // null when there is none

    void Save(SaveWriter& writer) const;
    void Load(SaveReader& reader);
    void RestoreImages();               // once a loaded list is the live one
    void RemoveAll(bool releaseImages); // with their cached images: only for the live list

    // The Show functions make pictures that don't exist yet, all others skip them. `sized`: a window image or
    // a shape, else an image or a capture.
    void ShowShapePictures(int first, int last, const PictureShow& show, bool sized);
    void ShowImagePictures(int first, int last, const PictureShow& show); // by four corners
    void ShowTextPictures(int first, int last, const PictureShow& show);
    void MovePictures(int first, int last, const PictureMove& move);
    void MovePicturesExtended(int first, int last, const PictureMove& move); // by four corners
    void ErasePictures(int first, int last, const PictureErase& erase);
    void ResetPictureDelays(int first, int last);
    void ApplyPictureEffects(int first, int last, int kind, int a, int b, int c, int frames);
    int32_t QueryPicture(int number, int kind); // -1 without the picture, but 0 for `QueryShown`

    void UpdatePictures(); // once a frame
    void DrawPictureLayer(PictureBand band);
    void ReloadAllPictures(ReloadMode mode); // also captures and mask
};

std::string PictureFileName(int number); // a text picture gives its text; "<<NotFound>>" without the picture

// The line that a delayed command adds to the debug text when it runs. Empty for pictures nobody watches.
std::string TracePictureCommand(int number, WaitingPictureCommand::Kind kind);

} // namespace Tarnel
