/*
 * Hands runtime errors to one replaceable sink and drops them while none is set; the texts for
 * execution point and call stack are empty here.
 */
#include "runtime/shell/RuntimeError.h"

namespace Tarnel {
namespace {

RuntimeErrorSink sink;

} // namespace

void ShowRuntimeError(std::string_view line1, std::string_view line2, std::string_view line3) {
    if (sink) sink(std::string(line1), std::string(line2), std::string(line3));
}

void SetRuntimeErrorSink(RuntimeErrorSink newSink) { sink = std::move(newSink); }

std::string ExecutionPointText() { return {}; }
std::string CallStackText(const Game_Interpreter*, bool) { return {}; }

} // namespace Tarnel
