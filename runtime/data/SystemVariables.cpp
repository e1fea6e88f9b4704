/*
 * System variables read as -1 and system strings as empty text; writes to either have no effect.
 */
#include "runtime/data/SystemVariables.h"

namespace Tarnel {

int32_t ReadSystemVariable(const SystemState&, int32_t) { return -1; }
void WriteSystemVariable(SystemState&, int32_t, int32_t) {}
std::string ReadSystemString(int32_t) { return {}; }
void WriteSystemString(int32_t, std::string_view) {}

} // namespace Tarnel
