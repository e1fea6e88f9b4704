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

// A save holds only the cells. The names come from the game's files, and so do types and items that were
// added after the save was made; their cells get the defaults.
void SaveChangeableDatabase(SaveWriter& writer, const Database& database);
void LoadChangeableDatabase(SaveReader& reader, Database& database);
void CompleteChangeableDatabase(Database& database); // after the game's files were read again

} // namespace Tarnel
