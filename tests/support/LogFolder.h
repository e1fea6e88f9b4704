// Every test program logs into a temporary folder of its own, not where it was started.
#pragma once

#include <string>

namespace TestSupport {

std::string LoggedText(); // since the start of the program; only inside of tests

} // namespace TestSupport
