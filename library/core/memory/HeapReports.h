// What heaps write to the log.
#pragma once

#include "library/core/memory/MemTag.h"

#include <string_view>

namespace ReRuv {

inline constexpr std::string_view BadMagicText =
    "メモリタグの MagicID が不正です、誤ったメモリアドレスが渡されたか、メモリが破壊されています";
inline constexpr std::string_view BrokenGuardText =
    "デバッグ領域の破壊を確認しました、メモリの不正なアクセスが発生したことが考えられます";

void LogHeapBlock(const BlockStamp& stamp, size_t blockSize, std::span<const uint8_t> userBytes);
void LogHeapBlock(MemTag& tag);

// Logs "<operation> Error : <text>", then the block if there is one, and aborts.
[[noreturn]] void StopForHeapError(std::string_view operation, std::string_view text, MemTag* tag = nullptr);
[[noreturn]] void StopForHeapError(std::string_view line, MemTag* tag);

} // namespace ReRuv
