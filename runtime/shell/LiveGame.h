// Owns every record that lives as long as the process, and builds them in one explicit order.
#pragma once

#include "runtime/base/GameGlobals.h"

#include <memory>

namespace Tarnel {

class LiveGame : public GameGlobals {
public:
    LiveGame(); // `Game()` returns it until it is destroyed; only one exists at a time
    ~LiveGame();
    LiveGame(const LiveGame&) = delete;

private:
    struct Records;
    explicit LiveGame(std::unique_ptr<Records> built);

    std::unique_ptr<Records> records;
};

} // namespace Tarnel
