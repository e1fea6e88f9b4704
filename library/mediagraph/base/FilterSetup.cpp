/*
 * Replaces or removes a filter's entry in a mapper. The old entry goes first; then the filter, its
 * pins and each pin's types follow, parents before children.
 */
#include "library/mediagraph/base/FilterSetup.h"

namespace ReRuv {
namespace {

// After a failure the loops run on without further calls, so the first error is returned.
HRESULT Enter(const AMOVIESETUP_FILTER& filter, D_IFilterMapper& mapper) {
    HRESULT result = mapper.RegisterFilter(filter.classId, filter.name, filter.merit);
    for (const AMOVIESETUP_PIN& pin : filter.pins) {
        if (Succeeded(result)) result = mapper.RegisterPin(filter.classId, pin);
        for (const AMOVIESETUP_MEDIATYPE& type : pin.types)
            if (Succeeded(result)) result = mapper.RegisterPinType(filter.classId, pin.name, type);
    }
    return result;
}

} // namespace

HRESULT RegisterFilterSetup(const AMOVIESETUP_FILTER* description, D_IFilterMapper& mapper, bool enter) {
    if (!description) return S_FALSE;
    HRESULT result = mapper.UnregisterFilter(description->classId);
    if (enter) result = Enter(*description, mapper);
    // Removing a filter that wasn't listed counts as success.
    return result == FileNotFoundError ? S_OK : result;
}

} // namespace ReRuv
