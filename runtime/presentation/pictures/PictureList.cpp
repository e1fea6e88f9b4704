#include "runtime/presentation/pictures/PictureList.h"

namespace Tarnel {

int PictureList::FindPictureIndex(int number) const {
    auto place = std::lower_bound(pictures.begin(), pictures.end(), number,
                                  [](const Picture& picture, int wanted) { return picture.number < wanted; });
    return int(place - pictures.begin());
}

Picture* PictureList::Find(int number) {
    size_t index = FindPictureIndex(number);
    return index < pictures.size() && pictures[index].number == number ? &pictures[index] : nullptr;
}

void PictureList::Save(SaveWriter&) const {}
void PictureList::Load(SaveReader&) {}
void PictureList::RestoreImages() {}
void PictureList::RemoveAll(bool) { pictures.clear(); }
void PictureList::ShowShapePictures(int, int, const PictureShow&, bool) {}
void PictureList::ShowImagePictures(int, int, const PictureShow&) {}
void PictureList::ShowTextPictures(int, int, const PictureShow&) {}
void PictureList::MovePictures(int, int, const PictureMove&) {}
void PictureList::MovePicturesExtended(int, int, const PictureMove&) {}
void PictureList::ErasePictures(int, int, const PictureErase&) {}
void PictureList::ResetPictureDelays(int, int) {}
void PictureList::ApplyPictureEffects(int, int, int, int, int, int, int) {}
int32_t PictureList::QueryPicture(int, int kind) { return kind == 9 ? 0 : -1; }
void PictureList::UpdatePictures() {}
void PictureList::DrawPictureLayer(int) {}
void PictureList::ReloadAllPictures(int) {}

std::string TracePictureCommand(int, int) { return {}; }

} // namespace Tarnel
