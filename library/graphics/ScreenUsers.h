// Lets areas above the graphics have their handles deleted when the screen mode changes or the graphics end.
#pragma once

namespace ReRuv {

using DeleteAllHandles = int (*)();

void AddScreenUser(DeleteAllHandles user);
void RemoveScreenUser(DeleteAllHandles user);

void DeleteHandlesOfScreenUsers(); // in the order in which they were added

} // namespace ReRuv
