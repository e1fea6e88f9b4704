#include "runtime/interpreter/download/Download.h"

namespace Tarnel {

struct Download::Worker {};

Download::Download() = default;
Download::~Download() = default;
bool Download::Start(DownloadRequest) { return true; }
void Download::Poll() {}
void Download::Abort() {}
void MergeDownloadWorkFolder() {}

} // namespace Tarnel
