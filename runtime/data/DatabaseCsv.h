// Entries of one database type as a text file: a line of item names, then a line for each entry, with commas
// between the cells and texts in double quotes.
#pragma once

#include <cstdint>

namespace Tarnel {

class Database;
class ReadablePath;
class WritablePath;

// Writes UTF-8. False, without a report, when the file can't be written.
bool ExportDatabaseCsv(const Database& database, const WritablePath& path, int32_t type, int32_t firstData,
                       int32_t count);

// Reads UTF-8 or the game's code page into entries that exist; cells count by their place, not by the names.
// Gives the number of rows, at most `maximumRows`; without `store` they are only counted. A missing file is
// reported.
int32_t ImportDatabaseCsv(Database& database, const ReadablePath& path, int32_t type, int32_t firstData,
                          int32_t maximumRows, bool store);

} // namespace Tarnel
