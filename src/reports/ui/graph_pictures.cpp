/*
 * Draws charts as metafiles and writes them one by one, so that a graph that fails doesn't stop
 * the others. The charts come from data files that a list names, or from the open plan, where the
 * report tree gives the names of the pictures. Both ways use one Pictures object for the whole
 * run: Save for a graph, then Tell at the end, which reports the number saved and what went wrong.
 */
#include "reports/ui/graph_pictures.h"

#include <algorithm>
#include <set>

#include "core/plan_document.h"
#include "core/station/station.h"
#include "engine/recalc.h"
#include "platform/text.h"
#include "platform/ui/chart_painter.h"
#include "platform/ui/usual_folders.h"
#include "reports/graph_files.h"
#include "reports/graphic_report.h"

namespace zintra {
namespace {

// Draws and writes them, and collects what goes wrong.
class Pictures {
  public:
    Pictures(Station& station, std::size_t count)
        : station_(station), painter_(station.Disk), count_(static_cast<double>(count)) {}

    // The chart is made inside the try, so a data file that raises RuntimeError counts as the
    // failure of this one picture. Exceptions of other kinds pass through and end the run.
    template <typename MakeChart>
    void Save(const Path& file, MakeChart makeChart) {
        try {
            const Chart chart = makeChart();
            station_.Disk.ReplaceQuietly(
                file, painter_.Metafile(chart, LetterPictureWidth, LetterPictureHeight));
            ++saved_;
        } catch (const RuntimeError& error) {
            if (first_.empty()) first_ = error.what();
            problems_ += CrLf + ShownFromUtf8(file.filename().string()) + ": " + error.what();
        }
        // Failures count as done too. count_ is a double, so 1 of 4 gives 0.25 and not 0.
        station_.Planner().ShowProgress(++done_ / count_);
    }

    void Tell() {
        Messages& planner = station_.Planner();
        planner.ShowProgress(-1);
        planner.SetStatusText(0, std::to_string(saved_) + " Pictures Saved");
        if (problems_.empty()) return;
        // Where none could be written, as in a folder that is read only, one reason is enough.
        planner.Show(saved_ == 0 ? "The pictures of the graphs are not saved." + CrLf + first_
                                 : "These pictures of graphs are not saved:" + problems_,
                     "QVGraph", Icon::Warning);
    }

  private:
    Station& station_;
    ChartPainter painter_;
    double count_;
    int done_ = 0;
    int saved_ = 0;
    std::string first_;  // reason
    std::string problems_;
};

struct TreePicture {
    int Graph;  // number of its report
    Path File;
};

// Where the picture of each graph of the report tree belongs.
std::vector<TreePicture> PicturesOfTree(const Station& station, const Path& folder) {
    std::vector<TreePicture> pictures;
    std::multiset<std::string> names;  // some stand in the tree twice
    for (const ReportCatalogEntry& report : station.Reports.Entries()) {
        if (report.Kind != ReportKind::Graphic) continue;
        names.insert(report.Name);
        // The name is inserted before it is counted, so the first "Net Worth" has the count 1 and
        // keeps its plain name, and the second becomes "Net Worth 2.wmf". The numbers follow the
        // order of the entries. The question about replacing and the saving both take their names
        // from here, so they speak of the same files.
        const std::size_t count = names.count(report.Name);
        const std::string name = report.Name + (count > 1 ? " " + std::to_string(count) : "");
        pictures.push_back({report.Number, FileNamed(folder, name, ".wmf")});
    }
    return pictures;
}

}  // namespace

void ProcessGraphList(Workplace& work, const Path& list) {
    Station& station = work.Station;
    const std::vector<Path> graphs = ReadGraphList(station.Disk, list);
    Pictures pictures(station, graphs.size());
    for (const Path& data : graphs) {
        const Path picture = Path(data).replace_extension(".wmf");
        station.Disk.Delete(picture);  // an old one would pass for this graph's
        pictures.Save(picture, [&] { return ReadGraphFile(station, data).Drawn; });
    }
    pictures.Tell();
}

void SaveListedGraphs(Workplace& work) {
    const Path list = GraphListFile(work.Station);
    if (work.Station.Disk.FileExists(list)) ProcessGraphList(work, list);
}

bool MayReplaceGraphPictures(Workplace& work, const Path& folder) {
    constexpr std::size_t kNamed = 8;
    std::vector<std::string> present;
    // Pictures whose graph the plan lacks are asked about as well, since SaveGraphPictures deletes
    // them.
    for (const TreePicture& picture : PicturesOfTree(work.Station, folder)) {
        if (!work.Station.Disk.FileExists(picture.File)) continue;
        present.push_back(ShownFromUtf8(picture.File.filename().string()));
    }
    return present.empty() ||
           work.Station.Planner().Show(
               "These pictures are in the folder " + ShownFromUtf8(folder.string()) +
                   " already:" + ListLines(present, kNamed) + CrLf + "Do you want to replace them?",
               "Save Graphs for Letters", Icon::Question, Buttons::NoYes) == Answer::Yes;
}

void SaveGraphPictures(Workplace& work, const Path& folder) {
    Station& station = work.Station;
    const std::vector<ReportGraph> graphs =
        MakeAllGraphs(work.Document.Open(), work.Results.Results());
    Pictures pictures(station, graphs.size());
    // Without the folder no picture could be written, so a single message stands for all of them.
    try {
        station.Disk.CreateDirectoryPath(folder);
    } catch (const RuntimeError& error) {
        return station.Planner().ShowErrorMessage("The pictures of the graphs are not saved." +
                                                  CrLf + error.what());
    }
    for (const auto& [number, file] : PicturesOfTree(station, folder)) {
        // The Id has to begin with a number: std::stoi throws otherwise, and nothing here catches
        // that.
        const auto graph = std::ranges::find_if(graphs, [number = number](const ReportGraph& made) {
            return std::stoi(made.Id) == number;
        });
        if (graph != graphs.end()) {
            pictures.Save(file, [&] { return graph->Drawn; });
        } else {
            // What is there shows another plan.
            station.Disk.DeleteMatching(folder, file.filename().string());
        }
    }
    pictures.Tell();
}

}  // namespace zintra
