#include "core/station/setup_change.h"

namespace zintra {

void ChangeSetup(Station& station, const std::function<void(Setup&)>& change) {
    Setup stored(station.Disk, station.StationPrefix, station.Options.ShippedTaxYear);
    change(stored);
    stored.WriteSetupFile();
    change(station.Options);
    station.Options.ApplyFolders();  // those of the file may be another program's
}

}  // namespace zintra
