// Facts about the machine and the system. Memory is given in bytes.
#pragma once

#include <cstdint>
#include <string>

namespace Platform {

int ProcessorCount(); // the processors that we may run on; at least 1
int64_t TotalMemory();
int64_t AvailableMemory();
int64_t UsedMemory();            // memory in use by this process
std::string SystemDescription(); // name and release of the kernel
std::string SystemLanguage();    // "ja", "en", ... from LC_ALL, LC_MESSAGES, LANG; "en" when none is set

} // namespace Platform
