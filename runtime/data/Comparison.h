// The comparisons that start conditions of pages and common events name by number.
#pragma once

#include <cstdint>

namespace Tarnel {

constexpr bool Compare(int operation, int32_t left, int32_t right) {
    switch (operation) {
    case 0: return left > right;
    case 1: return left >= right;
    case 2: return left == right;
    case 3: return left <= right;
    case 4: return left < right;
    case 5: return left != right;
    case 6: return (left & right) == right;
    default: return false;
    }
}

} // namespace Tarnel
