// Collects the events of a graph's filters, from any thread: which renderers have finished, and whether a
// stream has failed.
#pragma once

#include "library/mediagraph/interfaces/Graph.h"

#include <mutex>
#include <set>

namespace ReRuv {

class GraphEvents {
public:
    void Expect(const std::vector<Ref<D_IBaseFilter>>& renderers); // call before they begin to run
    void Forget(); // resets the outcome when the streams start anew
    void Notify(EventCode code, const D_IBaseFilter* sender);
    EventCode WaitForCompletion(uint32_t milliseconds);

private:
    std::mutex lock;
    std::set<const D_IBaseFilter*> awaited;
    std::atomic<EventCode> outcome = EC_NONE;
    EventHandle hasOutcome{EventHandle::ManualReset};
};

} // namespace ReRuv
