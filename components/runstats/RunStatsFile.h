#pragma once

#include <functional>
#include <optional>
#include <string>

#include "components/runstats/RunStatsTable.h"

// The statistics file of this user and release, $APPDATA/Dorvel/Kem/12.1/runstats. Without the variable or a
// folder of that name there is none. It is whole at any time, whoever is killed.
class RunStatsFile {
public:
    RunStatsFile();

    // Nothing when there is a file that can't be read; where none is, the table is empty.
    std::optional<RunStatsTable> read() const;

    // Lets `change` change the table while no other process does; false when the result isn't stored. Waits
    // up to three seconds for the others.
    bool update(const std::function<void(RunStatsTable&)>& change) const;

private:
    std::string path_;  // empty when there is none
};
