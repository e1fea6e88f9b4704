// A graphics card on which models can be drawn. It keeps what was last written to each buffer.
#pragma once

#include "tests/support/CardScreen.h"
#include "tests/support/ModelBuilder.h"

#include <cstring>
#include <gtest/gtest.h>
#include <map>

namespace TestSupport {

constexpr int BothCards[] = {ReRuv::Direct3D9Api, ReRuv::Direct3D11Api};

class ModelScreen : public CardScreen {
public:
    explicit ModelScreen(int api, const std::function<void(DeviceWatch&)>& arrange = {})
        : CardScreen(api, {64, 48}, arrange) {
        // Set after the base class has opened the screen, so what is written during that is not
        // kept. It captures this, so the object must not move.
        watch.seeBufferWrite = [this](const Platform::Buffer& buffer, size_t,
                                      std::span<const std::byte> bytes) {
            // Each write replaces all that was kept, whatever its offset, so a partial write shows
            // up as a wrong size in Contents.
            written[&buffer].assign(bytes.begin(), bytes.end());
        };
        ReRuv::Model_Start();
    }
    // Models end while the card is still open. The callback goes next, since the base class
    // outlives the map that it writes to.
    ~ModelScreen() {
        ReRuv::Model_End();
        watch.seeBufferWrite = {};
    }

    template <class Value>
    std::vector<Value> Contents(const Platform::SharedBuffer& buffer) const {
        const std::vector<std::byte>& bytes = written.at(buffer.get());
        EXPECT_EQ(bytes.size(), buffer->size);
        std::vector<Value> values(bytes.size() / sizeof(Value));
        std::memcpy(values.data(), bytes.data(), values.size() * sizeof(Value));
        return values;
    }

private:
    std::map<const Platform::Buffer*, std::vector<std::byte>> written;
};

} // namespace TestSupport
