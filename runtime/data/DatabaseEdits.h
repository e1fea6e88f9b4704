// Edits the entries of the live changeable database. No edit lets a type grow beyond 10,000 entries. False:
// nothing was changed. The caller must update the index of names.
#pragma once

#include <cstdint>

namespace Tarnel {

// Back to the defaults of the items. Reports a type beyond the last one and a negative entry.
void InitChangeableDatabaseData(int32_t type, int32_t data);

// Later entries move, with their names. A type grows when `firstData` lies beyond its end.
bool InsertChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool RemoveChangeableDatabaseData(int32_t type, int32_t firstData, int32_t count);
bool CopyChangeableDatabaseData(int32_t type, int32_t destination, int32_t source); // the name is not copied

} // namespace Tarnel
