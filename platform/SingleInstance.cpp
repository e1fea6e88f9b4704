/*
 * Grants every claim without a check, so a release has nothing to undo.
 */
#include "platform/SingleInstance.h"

namespace Platform {

bool ClaimInstance(std::string_view) { return true; }
void ReleaseInstance() {}

} // namespace Platform
