// Changes to the entries of the live changeable database, which never has more than 10,000 in a type by them.
// False: nothing was done. The index of names is the caller's to keep in step.
#pragma once

#include <cstdint>

namespace Tarnel {

// Back to the defaults of the items. Reports a type beyond the last one and a negative entry.
void InitChangeableDatabaseData(int32_t type, int32_t data);

// Later entries move, with their names. A type grows to reach a place behind its end.
bool InsertChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool RemoveChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool CopyChangeableDatabaseData(int32_t type, int32_t destination, int32_t source); // but not the name

} // namespace Tarnel
