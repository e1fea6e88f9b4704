/*
 * Hands out the test folder that the build sets as `TEST_DATA_FOLDER`.
 */
#include "tests/support/TestData.h"

const std::string& TestSupport::TestDataFolder() {
    static const std::string folder = TEST_DATA_FOLDER;
    return folder;
}
