// How the commands of a list belong together: blocks by their indents, loops by their ends, labels by their
// names.
#pragma once

#include "runtime/interpreter/PreparedList.h"

#include <functional>
#include <optional>
#include <string_view>

namespace Tarnel {

// The next or the previous command of this indent; the last or the first line when there is none.
int32_t NextOfIndent(const CommandList& list, int32_t line, uint8_t indent);
int32_t PreviousOfIndent(const CommandList& list, int32_t line, uint8_t indent);

// The way from a line to the first label that matches, with the loops that it leaves and enters.
std::optional<LabelJump> FindLabel(const CommandList& list, int32_t from,
                                   const std::function<bool(const std::string&)>& matches);

constexpr int32_t EndlessLoop = 2'000'000'000; // passes

} // namespace Tarnel
