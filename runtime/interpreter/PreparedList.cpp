/*
 * Keeps the prepared lists and makes each one when it is first asked for. Lists of common events
 * are found by their number, all others by the address of their commands. Since instructions point
 * straight at variable cells, a new stamp of the variable store makes `Find` drop everything. A
 * script that holds a list asks `IsCurrent` and calls `Find` again if it is out of date.
 */
#include "runtime/interpreter/PreparedList.h"

#include "library/core/LibraryState.h"
#include "library/core/Time.h"
#include "library/window/MainWindow.h"
#include "runtime/data/CommonEvents.h"
#include "runtime/data/VariableStore.h"
#include "runtime/dictionary/MessageText.h"
#include "runtime/interpreter/CommandCodes.h"
#include "runtime/interpreter/Preparation.h"
#include "runtime/interpreter/ScriptState.h"

#include <algorithm>

namespace Tarnel {
namespace {

// Whether a script watches variables for the author. The fast form would not show their changes.
bool WatchesVariables() {
    return std::ranges::any_of(Game().commonEvents.events, [](const CommonEvent& event) {
        return std::ranges::any_of(*event.commands, [](const EventCommand& command) {
            return command.code() == CommandDebugText && command.text(0).starts_with("ValWatch:");
        });
    });
}

} // namespace

bool PreparedLists::IsCurrent(const PreparedList& list) const {
    // The generation reveals lists from before a `Forget`; the stamp reveals a change of the store
    // that no `Find` has noticed yet.
    return list.generation == generation && storeStamp == Game().variables.stamp.number;
}

void PreparedLists::Forget() {
    // Scripts may still hold old lists. The new number marks those as out of date.
    ++generation;
    storeStamp = Game().variables.stamp.number;
    ofCommonEvents.assign(Game().commonEvents.events.size(), nullptr);
    others.clear();
    countAfterSweep = 0;
}

// The result refers to the slot itself, which a later call may refill or remove.
const SharedList& PreparedLists::Find(const SharedCommands& commands, ListOwner owner) {
    const std::vector<CommonEvent>& events = Game().commonEvents.events;
    if (storeStamp != Game().variables.stamp.number || ofCommonEvents.size() != events.size()) Forget();
    // Drops the map event, so that one list serves a common event whoever calls it.
    if (owner.commonEventId != -1) owner = {owner.commonEventId};
    // Sweeps when the number has more than doubled: if 40 were left, at 81. A use count of 1 means
    // that only the prepared list still holds the commands.
    if (others.size() > 2 * countAfterSweep) { // drop the lists of maps that are no longer loaded
        std::erase_if(others, [&](const auto& entry) {
            return entry.first != commands.get() && entry.second->source.use_count() == 1;
        });
        countAfterSweep = others.size();
    }

    // An owner of -1 becomes a huge number here and fails the range test.
    const size_t number = owner.commonEventId;
    const bool isCommon = number < events.size() && events[number].commands == commands;
    SharedList& known = isCommon ? ofCommonEvents[number] : others[commands.get()];
    if (!known || known->source != commands || known->owner != owner) {
        auto list = std::make_shared<PreparedList>(PreparedList{commands, owner, generation});
        Preparation(*list, isCommon && fastFormAllowed, ofCommonEvents).Run();
        known = std::move(list);
    }
    return known;
}

void CompileCommonEvents() {
    PreparedLists& lists = Scripts().lists;
    lists.Forget();
    // Outside of test play the fast form is allowed even if scripts watch variables.
    lists.fastFormAllowed = !Game().values.testPlayFlag || !WatchesVariables();
    if (lists.fastFormAllowed) return;
    ReRuv::SetMainWindowCaption(
        GetMessageText("* ValWatch機能が使われているためコモンイベント高速化「オフ」で起動します。"));
    // Lets the window handle its messages before the wait, which leaves the caption on view for
    // 0.4 seconds.
    ReRuv::ProcessWindowMessages();
    ReRuv::WaitMilliseconds(400);
}

} // namespace Tarnel
