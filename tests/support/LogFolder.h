// Makes every test program write its log into a temporary folder.
#pragma once

#include <string>

namespace TestSupport {

std::string LoggedText(); // since the start of the program; only inside of tests

} // namespace TestSupport
