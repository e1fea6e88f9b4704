// Where the files that tests are stored with lie.
#pragma once

#include <string>

namespace TestSupport {

const std::string& TestDataFolder(); // the folder `tests`, without a separator at the end

} // namespace TestSupport
