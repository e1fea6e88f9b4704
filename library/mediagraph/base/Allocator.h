// Allocators with a fixed number of equal buffers. When they run out, a filter that is too fast has to wait.
//
// An allocator is given its properties, committed, lends out samples and is decommitted. A decommit is
// complete when the last sample is back; until then the allocator holds a reference to itself.
#pragma once

#include "library/mediagraph/base/MediaSample.h"
#include "library/mediagraph/base/ObjectBase.h"

#include <condition_variable>

namespace ReRuv {

class D_CBaseAllocator : public D_CUnknown, public D_IMemAllocatorCallbackTemp {
public:
    explicit D_CBaseAllocator(bool withReleaseCallback = true) : offersCallback(withReleaseCallback) {}

    HRESULT NonDelegatingQueryInterface(InterfaceId id, void*& out) override;

    ALLOCATOR_PROPERTIES GetProperties() override;
    HRESULT Commit() override;
    HRESULT Decommit() override;
    HRESULT GetBuffer(Ref<D_IMediaSample>& sample, const BufferRequest& request) override;
    void ReleaseBuffer(D_IMediaSample& sample) override;
    void SetNotify(Ref<D_IMemAllocatorNotifyCallbackTemp> callback) override;
    int32_t GetFreeCount() override;

protected:
    // Both are called with the lock held.
    virtual HRESULT AllocateBuffers() = 0;
    virtual void ReleaseBuffersHook() {} // called when a decommit is complete

    bool HasSamplesOut() const { return freeSamples.size() < samples.size(); }

    D_CCritSec lock;
    ALLOCATOR_PROPERTIES properties;
    bool committed = false;
    std::vector<std::unique_ptr<D_CMediaSample>> samples;
    std::vector<D_IMediaSample*> freeSamples; // the last one is lent out next

private:
    Ref<D_IMemAllocator> FinishDecommit();

    const bool offersCallback;
    std::condition_variable_any changed;
    Ref<D_IMemAllocator> self; // from a commit until the decommit is complete
    Ref<D_IMemAllocatorNotifyCallbackTemp> notify;
};

// All buffers lie in one block, which stays until the properties change.
class D_CMemAllocator : public D_CBaseAllocator {
public:
    using D_CBaseAllocator::D_CBaseAllocator;
    ~D_CMemAllocator() override;

    HRESULT SetProperties(const ALLOCATOR_PROPERTIES& requested, ALLOCATOR_PROPERTIES& granted) override;

protected:
    HRESULT AllocateBuffers() override;
    virtual std::shared_ptr<uint8_t> ObtainBlock(size_t size); // null when memory runs out

private:
    void ReleaseAllBuffers();

    bool propertiesChanged = false;
};

Ref<D_IMemAllocator> NewMemAllocator();

} // namespace ReRuv
