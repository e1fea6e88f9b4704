// Neutral answers until the real bodies lie beside this file.
#include "library/image/BlockCompression.h"
#include "library/image/ConvertBlit.h"
#include "library/image/GraphFilter.h"
#include "library/image/ImageDrawing.h"
#include "library/image/LoadChain.h"
#include "library/image/Premultiply.h"
#include "library/image/SaveImage.h"

namespace ReRuv {

int DecompressBaseImageDXT(BaseImage&) { return 0; }
int ConvertColorFormatBlt(const TargetPixels&, int, int, const SourcePixels&, const IntRect&,
                          const ConvertOptions&) {
    return -1;
}
int BlitBaseImageRect(int, int, int, int, int, int, BaseImage&, BaseImage&) { return -1; }
int CopyBaseImageAt(int, int, BaseImage&, BaseImage&) { return -1; }
int ClearBaseImageRect(BaseImage&, int, int, int, int) { return -1; }
int FillBaseImageColor(BaseImage&, int, int, int, int) { return -1; }
int FillBaseImageRect(BaseImage&, int, int, int, int, int, int, int, int) { return -1; }
int DrawBaseImageCircle(BaseImage&, int, int, int, int, int, int, int, bool) { return -1; }
int MirrorBaseImageX(BaseImage&) { return -1; }
int MirrorBaseImageY(BaseImage&) { return -1; }
int BltHalfScaleAverage(const ColorFormat&, uint8_t*, int, const uint8_t*, int, int, int) { return -1; }
int StartBaseImageManager() { return 0; }
int EndBaseImageManager() { return 0; }
int PremultiplyBaseImageAlpha(BaseImage&) { return -1; }
ImageLoadParams SetupDefaultImageLoadParams() { return {}; }
int LoadImageToBaseImage(const ImageLoadParams&, std::string_view, BaseImage&) { return -1; }
int LoadImageToBaseImage(const ImageLoadParams&, std::span<const uint8_t>, BaseImage&) { return -1; }
int LoadImageWithAlphaFile(const ImageLoadParams&, std::string_view, BaseImage&, BaseImage&) { return -1; }
int SaveBaseImageBmpFile(std::string_view, const BaseImage&) { return -1; }
int SaveBaseImagePngFile(std::string_view, const BaseImage&, int) { return -1; }
int SaveBaseImageJpegFile(std::string_view, const BaseImage&, int) { return -1; }
int SaveBaseImageDdsFile(std::string_view, std::span<const BaseImage>, bool, int) { return -1; }
int GraphFilterDispatch(const GraphFilterRun&) { return -1; }
int ApplyGraphFilterList(int, int, GraphFilterType, std::span<const double>) { return -1; }

} // namespace ReRuv
