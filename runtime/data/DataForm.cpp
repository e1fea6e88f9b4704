#include "runtime/data/DataForm.h"

namespace Tarnel {

int DetectDataForm(std::string_view) { return DataMissing; }
std::string FindGameArchiveKey(int, std::string&) { return {}; }

} // namespace Tarnel
