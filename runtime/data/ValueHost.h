// The values that have an address but belong to higher layers: system variables, system strings and the
// values of characters. `variables/LiveValues.h` fills it: `Game().valueHost`.
#pragma once

#include "runtime/data/VariableAddress.h"

#include <optional>
#include <string>
#include <string_view>

namespace Tarnel {

struct SystemState;

class ValueHost {
public:
    virtual int32_t CurrentMap() const = 0; // -1: none

    // `state` is the live one or that of a save.
    virtual int32_t ReadValue(const VariableAddress& place, const SystemState& state) = 0;
    virtual void WriteValue(const VariableAddress& place, SystemState& state, int32_t value) = 0;

    virtual std::optional<std::string> ReadText(const VariableAddress& place) = 0; // nothing: it is no text
    virtual void WriteText(const VariableAddress& place, std::string_view text) = 0;

protected:
    ~ValueHost() = default;
};

} // namespace Tarnel
