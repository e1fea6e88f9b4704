// Where a heap gets the large blocks that it divides.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

namespace ReRuv {

struct SystemBlock {
    std::span<uint8_t> bytes; // address and size are multiples of 16; empty when there is no memory
    bool zeroed = false;
};

class SystemMemory {
public:
    virtual SystemBlock Alloc(size_t size) = 0; // at least that large
    virtual void Free(std::span<uint8_t> bytes) = 0;

protected:
    ~SystemMemory() = default;
};

// Pages of the system. The last block that came back is kept for the next request: a picture that comes and
// goes with every frame would else pay for fresh pages each time.
class PagedMemory final : public SystemMemory {
public:
    SystemBlock Alloc(size_t size) override;
    void Free(std::span<uint8_t> bytes) override;
    void DropSpare();

private:
    std::span<uint8_t> spare;
};

} // namespace ReRuv
