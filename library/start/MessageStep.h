// The work behind `ProcessWindowMessages`. Only on the main thread.
#pragma once

namespace ReRuv {

int RunMessageStep(); // 0, or -1 once the program must quit

} // namespace ReRuv
