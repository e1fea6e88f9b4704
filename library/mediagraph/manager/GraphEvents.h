// What the filters of a graph have told it, from whatever thread: which renderers are through, and whether a
// stream broke off.
#pragma once

#include "library/mediagraph/interfaces/Graph.h"

#include <mutex>
#include <set>

namespace ReRuv {

class GraphEvents {
public:
    void Expect(const std::vector<Ref<D_IBaseFilter>>& renderers); // each time they begin to run
    void Forget();                                                 // the outcome, when the streams begin anew
    void Notify(EventCode code, const D_IBaseFilter* sender);
    EventCode WaitForCompletion(uint32_t milliseconds);

private:
    std::mutex lock;
    std::set<const D_IBaseFilter*> awaited;
    std::atomic<EventCode> outcome = EC_NONE;
    EventHandle hasOutcome{EventHandle::ManualReset};
};

} // namespace ReRuv
