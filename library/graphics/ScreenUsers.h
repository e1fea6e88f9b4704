// Areas above the graphics whose handles don't survive a change of the screen mode or the graphics' end.
#pragma once

namespace ReRuv {

using DeleteAllHandles = int (*)();

void AddScreenUser(DeleteAllHandles user);
void RemoveScreenUser(DeleteAllHandles user);

void DeleteHandlesOfScreenUsers(); // in the order in which they were added

} // namespace ReRuv
