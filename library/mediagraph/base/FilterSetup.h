// Descriptions of filters for a mapper, a list of known filters. The system has no such list: a program that
// wants one implements `D_IFilterMapper`.
#pragma once

#include "library/mediagraph/interfaces/Basics.h"

#include <span>

namespace ReRuv {

struct AMOVIESETUP_MEDIATYPE {
    GUID majortype, subtype;
};

struct AMOVIESETUP_PIN {
    std::string_view name;
    bool rendered = false, output = false, zeroAllowed = false, manyAllowed = false;
    GUID connectsToFilter;
    std::string_view connectsToPin;
    std::span<const AMOVIESETUP_MEDIATYPE> types;
};

struct AMOVIESETUP_FILTER {
    GUID classId;
    std::string_view name;
    uint32_t merit = 0; // graphs try filters with a higher merit first
    std::span<const AMOVIESETUP_PIN> pins;
};

struct D_IFilterMapper : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IFilterMapper";
    virtual HRESULT RegisterFilter(const GUID& classId, std::string_view name, uint32_t merit) = 0;
    virtual HRESULT RegisterPin(const GUID& classId, const AMOVIESETUP_PIN& pin) = 0;
    virtual HRESULT RegisterPinType(const GUID& classId, std::string_view pin,
                                    const AMOVIESETUP_MEDIATYPE& type) = 0;
    virtual HRESULT UnregisterFilter(const GUID& classId) = 0; // `FileNotFoundError`: it was not listed
};

struct D_IAMovieSetup : virtual D_IUnknown {
    static constexpr InterfaceId Id = "IAMovieSetup";
    virtual HRESULT Register() = 0; // `S_FALSE`: the filter has no description
    virtual HRESULT Unregister() = 0;
};

// Removes the filter from the list and, with `enter`, adds it again. `S_FALSE` without a description.
HRESULT RegisterFilterSetup(const AMOVIESETUP_FILTER* description, D_IFilterMapper& mapper, bool enter);

} // namespace ReRuv
