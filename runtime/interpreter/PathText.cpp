/*
 * Rewrites script paths, with compiled backslashes first so that they merge with neighbouring
 * ones.
 */
#include "runtime/interpreter/PathText.h"

#include "runtime/shell/TextConversion.h"

namespace Tarnel {

std::string NormaliseScriptPath(std::string_view name) {
    // Four backslashes in a row take two passes: 4, 2, 1.
    std::string path = ReplaceAll(name, "\x01\x02\x01", "\\");
    while (path.find("\\\\") != std::string::npos) path = ReplaceAll(path, "\\\\", "\\");
    return path;
}

} // namespace Tarnel
