// What loops over rows of pixels need.
#pragma once

#include "library/core/VectorLoops.h"

#include <cstdint>

namespace ReRuv::Unaligned { // for rows at any address

using Pixel [[gnu::aligned(1), gnu::may_alias]] = uint32_t;
using Word [[gnu::aligned(1), gnu::may_alias]] = uint16_t;

} // namespace ReRuv::Unaligned
