// The card belongs to the main thread. A loading thread may still make and fill textures: it converts pixels
// itself, and has the main thread do each step that needs the card or the renderer's records.
#pragma once

#include "library/core/loading/AsyncLoad.h"

#include <type_traits>

namespace ReRuv::D3D9 {

// Calls `step` on the main thread and returns its result. A loading thread waits for it.
template <class Step>
std::invoke_result_t<Step> OnMainThread(const Step& step) {
    if (!IsLoadingThread()) return step();
    if constexpr (std::is_void_v<std::invoke_result_t<Step>>) {
        CallOnMainThread([&] { return step(), 0; });
    } else {
        std::invoke_result_t<Step> result{};
        CallOnMainThread([&] { return result = step(), 0; });
        return result;
    }
}

} // namespace ReRuv::D3D9
