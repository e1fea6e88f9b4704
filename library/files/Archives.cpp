#include "library/files/Archives.h"

namespace ReRuv {

void EnableArchives(bool) {}
void SetArchiveExtension(std::string_view) {}
void SetArchiveKeyString(std::string_view) {}
void SetPlainFileFirst(bool) {}
int PreloadArchiveFile(std::string_view) { return -1; }
int ReleasePreloadedArchive(std::string_view) { return 0; }
int InitArchiveLayer() { return 0; }
int EndArchiveLayer() { return 0; }

} // namespace ReRuv
