// Neutral answers until the real bodies lie beside this file.
#include "library/image/GraphFilter.h"
#include "library/image/ImageDrawing.h"
#include "library/image/SaveImage.h"
#include "library/image/load/Loaders.h"

namespace ReRuv {

int StartBaseImageManager() { return 0; }
int EndBaseImageManager() { return 0; }
bool LoadBmpImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadJpegImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadTgaImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadDdsImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadTiffImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadBgraImage(std::span<const uint8_t>, BaseImage&) { return false; }
bool LoadDbimImage(std::span<const uint8_t>, BaseImage&) { return false; }
int SaveBaseImageBmpFile(std::string_view, const BaseImage&) { return -1; }
int SaveBaseImagePngFile(std::string_view, const BaseImage&, int) { return -1; }
int SaveBaseImageJpegFile(std::string_view, const BaseImage&, int) { return -1; }
int SaveBaseImageDdsFile(std::string_view, std::span<const BaseImage>, bool, int) { return -1; }
int GraphFilterDispatch(const GraphFilterRun&) { return -1; }
int ApplyGraphFilterList(int, int, GraphFilterType, std::span<const double>) { return -1; }

} // namespace ReRuv
