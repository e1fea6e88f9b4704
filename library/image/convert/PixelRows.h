// Pixels of any plain format to numbers of 32 bits in the layout of `NumbersOf`, and back.
#pragma once

#include "library/image/ColorFormat.h"

#include <cstdint>

namespace ReRuv::Convert {

void Fetch(const ColorFormat& format, const uint8_t* from, uint32_t* out, int count);
void Store(const ColorFormat& format, const uint32_t* from, uint8_t* to, int count);

// Formats with more than 8 bits a channel are converted one pixel at a time.
uint32_t ReadWideAsArgb(const ColorFormat& format, const uint8_t* at);
void WriteWide(const ColorFormat& to, uint8_t* target, const ColorFormat& from, const uint8_t* source);

} // namespace ReRuv::Convert
