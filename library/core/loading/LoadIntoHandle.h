// The one way in which something is loaded into a handle: decode, then install.
//
//     return LoadIntoHandle(
//         fonts, [path = BuildFullPath(path), settings] { return ReadFont(path, settings); },
//         [](FontRecord& font, FontData data) { return Install(font, std::move(data)); });
//
// `decode()` gives an optional or a pointer, empty after a failure. It may run later and on another thread:
// it owns copies of its arguments (the full path, the settings of this moment) and touches no handle.
// `install(record, value)` runs on the main thread and gives a negative number after a failure.
//
// With the asynchronous mode off both run at once. With it on the handle comes back first, and
// `HandleTable::Find` finishes the load when somebody uses it early, so the calls on a handle need no change.
#pragma once

#include "library/core/HandleTable.h"
#include "library/core/loading/AsyncLoad.h"

#include <memory>

namespace ReRuv {

struct LoadOptions {
    bool asynchronous = IsAsyncLoadMode();
    HandleOptions handle;
};

// Wraps the two steps for `HandleTableBase::Load`, which doesn't know their types.
template <class Record, class Decode, class Install>
HandleLoad MakeHandleLoad(Decode decode, Install install) {
    struct Steps {
        Decode decode;
        Install install;
        std::invoke_result_t<Decode&> value{};
    };
    const auto steps = std::make_shared<Steps>(Steps{std::move(decode), std::move(install)});
    return {.decode = [steps] { return bool(steps->value = steps->decode()); },
            .install =
                [steps](HandleRecord& record) {
                    if constexpr (requires { steps->value.has_value(); })
                        return int(steps->install(static_cast<Record&>(record), std::move(*steps->value)));
                    else
                        return int(steps->install(static_cast<Record&>(record), std::move(steps->value)));
                }};
}

// Gives a new handle, or -1. A load that fails later deletes its handle.
template <class Record, class Decode, class Install>
int LoadIntoHandle(HandleTable<Record>& table, Decode decode, Install install,
                   const LoadOptions& options = {}) {
    HandleLoad load = MakeHandleLoad<Record>(std::move(decode), std::move(install));
    load.failureDeletes = true;
    const int handle = table.Create(options.handle);
    return table.Load(handle, std::move(load), options.asynchronous) < 0 ? -1 : handle;
}

// The same for a handle that exists, and that stays after a failure. Gives what `install` gave, or 0 for a
// load that was queued: `WaitHandleAsyncLoad` then tells how it ended.
template <class Record, class Decode, class Install>
int LoadIntoExistingHandle(HandleTable<Record>& table, int handle, Decode decode, Install install,
                           bool asynchronous = IsAsyncLoadMode()) {
    return table.Load(handle, MakeHandleLoad<Record>(std::move(decode), std::move(install)), asynchronous);
}

} // namespace ReRuv
