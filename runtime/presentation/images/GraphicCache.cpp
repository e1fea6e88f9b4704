#include "runtime/presentation/images/GraphicCache.h"

namespace Tarnel {

const CutGraphic* GraphicCache::LoadGraphic(int, int, const std::string&) { return nullptr; }
bool GraphicCache::ReLoadGraphic(int) { return true; }
void GraphicCache::ReleaseAllGraphics() {}
int GraphicCache::LoadSplitGraphic(int, int, std::vector<int>*, bool, const std::string&) { return -1; }
const PictureImage* GraphicCache::FindPictureImage(const std::string&, int, int) const { return nullptr; }
PictureImage& GraphicCache::AddPictureImage(PictureImage image) {
    return pictureImages.emplace_back(std::move(image));
}
void GraphicCache::OfferForPurge(const std::string&, int) {}
void GraphicCache::KeepCachedImage(const std::string&) {}
void GraphicCache::PurgeImageCache() {}
void GraphicCache::ReleaseCachedImage(const std::string&) {}
void GraphicCache::ReleaseAllPictureImages() {}

bool IsMovieFile(std::string_view) { return false; }
std::string PictureFileName(int) { return "<<NotFound>>"; }

} // namespace Tarnel
