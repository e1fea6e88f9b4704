/*
 * Holds the cut images that pictures share and deletes their graphs once they are no longer
 * needed. Offered names wait in a set until the purge, which first withdraws those that a picture
 * still shows and then releases the others, whatever their grid. Releasing goes through one
 * template that treats captures apart, because their whole graph isn't the cache's to delete.
 */
#include "runtime/presentation/pictures/PictureImageCache.h"

#include "library/graphics/Graphs.h"
#include "library/text/CharCodes.h"
#include "runtime/base/GameGlobals.h"
#include "runtime/base/ScriptPath.h"
#include "runtime/presentation/pictures/PictureImages.h"
#include "runtime/presentation/pictures/PictureList.h"

#include <algorithm>
#include <utility>

namespace Tarnel {

bool IsCapture(std::string_view source) {
    return source.starts_with(ScreenCaptureName) || source.starts_with(MapCaptureName);
}

template <class Test>
void PictureImageCache::ReleaseIf(const Test& isGone) {
    std::erase_if(images, [&](const PictureImage& image) {
        if (!isGone(image.name)) return false;
        IsCapture(image.name) ? image.cut.cells.DeleteGraphs() : image.cut.DeleteGraphs();
        return true;
    });
}

const PictureImage* PictureImageCache::Find(const std::string& name, CellGrid grid) const {
    const auto found = std::ranges::find_if(
        images, [&](const PictureImage& image) { return image.name == name && image.grid == grid; });
    return found == images.end() ? nullptr : &*found;
}

// The reference holds only until the next addition or release, as the vector may then move its
// images.
const PictureImage& PictureImageCache::Add(PictureImage image) {
    return images.emplace_back(std::move(image));
}

void PictureImageCache::OfferForPurge(const std::string& name) {
    if (!name.empty()) purgeOffers.insert(name);
}

void PictureImageCache::KeepCachedImage(const std::string& name) { purgeOffers.erase(name); }

void PictureImageCache::PurgeImageCache() {
    if (purgeOffers.empty()) return;
    // A name may be offered by one picture while another still shows it, so the live pictures are
    // asked here.
    for (const Picture& picture : Game().pictures.pictures)
        if (!picture.removed) KeepCachedImage(picture.sourceName);
    ReleaseIf([&](const std::string& name) { return purgeOffers.contains(name); });
    purgeOffers.clear();
}

void PictureImageCache::ReleaseCachedImage(std::string_view name) {
    const auto isMeant = [&](std::string_view other) {
        return std::ranges::equal(other, name, {}, ReRuv::AsciiLower, ReRuv::AsciiLower);
    };
    // The old entries must go first, in all grids, or the reload would find them again instead of
    // reading the file.
    ReleaseIf(isMeant);
    for (Picture& picture : Game().pictures.pictures)
        if (!picture.removed && isMeant(picture.sourceName)) ReloadPictureImage(picture);
}

void PictureImageCache::ReloadAll() {
    // Captures have no file to load again, so their entries go and are cut anew when a picture
    // next asks for them.
    ReleaseIf(IsCapture);
    for (const PictureImage& image : images)
        if (const auto path = DataPath(image.name)) ReRuv::ReloadGraphFile(*path, image.cut.graph);
}

void PictureImageCache::ReleaseAll() {
    ReleaseIf([](const std::string&) { return true; });
    purgeOffers.clear();
}

} // namespace Tarnel
