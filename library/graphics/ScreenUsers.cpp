/*
 * Keeps callbacks in a list and runs them on request; one added twice runs twice, and removing it
 * drops both.
 */
#include "library/graphics/ScreenUsers.h"

#include <vector>

namespace ReRuv {
namespace {

std::vector<DeleteAllHandles> users;

} // namespace

void AddScreenUser(DeleteAllHandles user) { users.push_back(user); }
void RemoveScreenUser(DeleteAllHandles user) { std::erase(users, user); }

void DeleteHandlesOfScreenUsers() {
    for (const DeleteAllHandles user : users) user();
}

} // namespace ReRuv
