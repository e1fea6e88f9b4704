#include "library/mediagraph/base/Allocator.h"

#include <algorithm>

namespace ReRuv {
namespace {

constexpr int32_t BlockAlignment = 65536;
constexpr int64_t LargestBlock = int64_t(1) << 32;

// The distance from one buffer to the next, in bytes.
int64_t Stride(const ALLOCATOR_PROPERTIES& properties) {
    const int64_t size = int64_t(properties.size) + properties.prefix, rest = size % properties.alignment;
    return rest == 0 ? size : size + properties.alignment - rest;
}

} // namespace

HRESULT D_CBaseAllocator::NonDelegatingQueryInterface(InterfaceId id, void*& out) {
    if (Offer<D_IMemAllocator>(*this, id, out)) return S_OK;
    if (offersCallback && Offer<D_IMemAllocatorCallbackTemp>(*this, id, out)) return S_OK;
    return D_CUnknown::NonDelegatingQueryInterface(id, out);
}

ALLOCATOR_PROPERTIES D_CBaseAllocator::GetProperties() {
    const ScopedCritSec guard(lock);
    return properties;
}

HRESULT D_CBaseAllocator::Commit() {
    const ScopedCritSec guard(lock);
    if (!self) {
        if (const HRESULT result = AllocateBuffers(); Failed(result)) return result;
        self = this;
    }
    committed = true;
    return S_OK;
}

// Returns the allocator's reference to itself when a decommit is complete. The caller releases it outside the
// lock.
Ref<D_IMemAllocator> D_CBaseAllocator::FinishDecommit() {
    changed.notify_all();
    if (committed || !self || HasSamplesOut()) return nullptr;
    ReleaseBuffersHook();
    return std::move(self);
}

HRESULT D_CBaseAllocator::Decommit() {
    Ref<D_IMemAllocator> lastToGo;
    const ScopedCritSec guard(lock);
    committed = false;
    lastToGo = FinishDecommit();
    return S_OK;
}

HRESULT D_CBaseAllocator::GetBuffer(Ref<D_IMediaSample>& sample, const BufferRequest& request) {
    sample = nullptr;
    std::unique_lock guard(lock);
    if (!(request.flags & AM_GBF_NOWAIT))
        changed.wait(guard, [&] { return !committed || !freeSamples.empty(); });
    if (!committed) return VFW_E_NOT_COMMITTED;
    if (freeSamples.empty()) return VFW_E_TIMEOUT;
    sample = freeSamples.back();
    freeSamples.pop_back();
    return S_OK;
}

void D_CBaseAllocator::ReleaseBuffer(D_IMediaSample& sample) {
    std::unique_lock guard(lock);
    freeSamples.push_back(&sample);
    const Ref<D_IMemAllocator> lastToGo = FinishDecommit();
    const Ref<D_IMemAllocatorNotifyCallbackTemp> callback = notify;
    guard.unlock();
    if (callback) callback->NotifyRelease();
}

void D_CBaseAllocator::SetNotify(Ref<D_IMemAllocatorNotifyCallbackTemp> callback) {
    const ScopedCritSec guard(lock);
    notify = std::move(callback);
}

int32_t D_CBaseAllocator::GetFreeCount() {
    const ScopedCritSec guard(lock);
    return properties.count - int32_t(samples.size() - freeSamples.size());
}

D_CMemAllocator::~D_CMemAllocator() {
    Decommit();
    ReleaseAllBuffers();
}

HRESULT D_CMemAllocator::SetProperties(const ALLOCATOR_PROPERTIES& requested, ALLOCATOR_PROPERTIES& granted) {
    const ScopedCritSec guard(lock);
    ALLOCATOR_PROPERTIES wanted = requested; // `requested` and `granted` may be the same object
    granted = {};
    if (wanted.alignment < 1 || wanted.alignment > BlockAlignment) return VFW_E_BADALIGN;
    if (committed) return VFW_E_ALREADY_COMMITTED;
    if (HasSamplesOut()) return VFW_E_BUFFERS_OUTSTANDING;
    const int64_t size = Stride(wanted) - wanted.prefix;
    if (wanted.prefix < 0 || size > INT32_MAX) return E_INVALIDARG;
    wanted.size = int32_t(size);
    granted = properties = wanted;
    propertiesChanged = true;
    return S_OK;
}

HRESULT D_CMemAllocator::AllocateBuffers() {
    if (properties.count < 1 || properties.size < 1 || properties.alignment < 1) return VFW_E_SIZENOTSET;
    if (!propertiesChanged) return S_OK;
    ReleaseAllBuffers();
    const int64_t stride = Stride(properties), total = stride * properties.count;
    const std::shared_ptr<uint8_t> block = total <= LargestBlock ? ObtainBlock(size_t(total)) : nullptr;
    if (!block) return E_OUTOFMEMORY;
    for (int32_t index = 0; index < properties.count; ++index) {
        std::shared_ptr<uint8_t> buffer(block, block.get() + index * stride + properties.prefix);
        samples.push_back(std::make_unique<D_CMediaSample>(*this, std::move(buffer), properties.size));
        freeSamples.push_back(samples.back().get());
    }
    propertiesChanged = false;
    return S_OK;
}

std::shared_ptr<uint8_t> D_CMemAllocator::ObtainBlock(size_t size) {
    static constexpr std::align_val_t Alignment{BlockAlignment};
    auto* block = static_cast<uint8_t*>(operator new(size, Alignment, std::nothrow));
    if (!block) return nullptr;
    std::fill_n(block, size, 0);
    return {block, [](uint8_t* gone) { operator delete(gone, Alignment); }};
}

void D_CMemAllocator::ReleaseAllBuffers() {
    for (std::unique_ptr<D_CMediaSample>& sample : samples)
        if (std::ranges::find(freeSamples, sample.get()) == freeSamples.end())
            D_CMediaSample::Abandon(std::move(sample));
    samples.clear();
    freeSamples.clear();
}

Ref<D_IMemAllocator> NewMemAllocator() { return MakeCounted<D_CMemAllocator>(); }

} // namespace ReRuv
