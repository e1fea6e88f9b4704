// Databases as they are stored: each in two files of the game, for its contents and for its names, and the
// changeable one also in every save.
#pragma once

#include "runtime/data/Database.h"

namespace Tarnel {

class SaveReader;
class SaveWriter;

// Reads the live databases from the data folder. A missing file ends the program after a message; a damaged
// one gives a message and the tables that could be read.
void LoadDatabases(bool onlySystemAndUser = false);

// A save holds the contents only. The names come from the game, and so do, with their defaults, the types and
// items that it got since the save was made.
void SaveChangeableDatabase(SaveWriter& writer, const Database& database);
void LoadChangeableDatabase(SaveReader& reader, Database& database);
void CompleteChangeableDatabase(Database& database); // again, after the game's files were read anew

} // namespace Tarnel
