// Where the files lie that are stored with the tests.
#pragma once

#include <string>

namespace TestSupport {

const std::string& TestDataFolder(); // the folder `tests`, without a separator at the end

} // namespace TestSupport
