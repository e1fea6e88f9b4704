#include "tests/support/RecordingBackend.h"

namespace TestSupport {

RecordedGraphics::RecordedGraphics(ReRuv::IntSize) {}
RecordedGraphics::~RecordedGraphics() { (void)backend; }
int RecordedGraphics::MakeImage(const std::string&, int, int) { return -1; }
std::vector<std::string> RecordedGraphics::TakeLines() { return {}; }
std::string RecordedGraphics::TakeText() { return {}; }

} // namespace TestSupport
