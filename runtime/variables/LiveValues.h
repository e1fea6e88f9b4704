// Gives the variable store the values of the running game that lie in folders it can't include.
#pragma once

#include "runtime/data/ValueHost.h"

namespace Tarnel {

class LiveValues final : public ValueHost {
    int32_t CurrentMap() const override;
    int32_t ReadValue(const VariableAddress& place, const SystemState& state) override;
    void WriteValue(const VariableAddress& place, SystemState& state, int32_t value) override;
    std::optional<std::string> ReadText(const VariableAddress& place) override;
    void WriteText(const VariableAddress& place, std::string_view text) override;
};

} // namespace Tarnel
