// What the database commands, the variable command and the prepared lists share.
#pragma once

#include <cstdint>

namespace Tarnel {

struct PreparedDatabaseAccess;

// The variable address of a cell. Numbers that no address can name give one that stands for nothing, never another
// cell.
constexpr int32_t NoDatabaseCell = 1'200'000'000;
int32_t DatabaseCellAddress(int selector, int64_t type, int64_t data, int64_t item);

constexpr int32_t LargestDataNumber = 9999;

// A prepared access to one integer of entry `data`; `cell` is the other side of it.
void RunDatabaseAccess(const PreparedDatabaseAccess& access, int32_t data, int32_t& cell);

} // namespace Tarnel
