#include "library/mediagraph/manager/GraphEvents.h"

namespace ReRuv {

void GraphEvents::Expect(const std::vector<Ref<D_IBaseFilter>>& renderers) {
    const std::lock_guard guard(lock);
    awaited.clear();
    for (const Ref<D_IBaseFilter>& renderer : renderers) awaited.insert(renderer.Get());
}

void GraphEvents::Forget() {
    const std::lock_guard guard(lock);
    outcome = EC_NONE;
    hasOutcome.Reset();
}

void GraphEvents::Notify(EventCode code, const D_IBaseFilter* sender) {
    const std::lock_guard guard(lock);
    const bool isLast = code == EC_COMPLETE && awaited.erase(sender) && awaited.empty();
    if (outcome != EC_NONE || !(isLast || code == EC_ERRORABORT)) return;
    outcome = code;
    hasOutcome.Set();
}

EventCode GraphEvents::WaitForCompletion(uint32_t milliseconds) {
    return hasOutcome.Wait(milliseconds) ? outcome.load() : EC_NONE;
}

} // namespace ReRuv
