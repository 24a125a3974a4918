// Enters the sample household with the program's own operations and saves it as a plan.
#include <cstdio>
#include <exception>
#include <filesystem>

#include "consolidation/consolidation.h"
#include "core/plan_document.h"
#include "entry/household_text.h"
#include "start_computation.h"

namespace {

// What goes wrong belongs into the output of the build.
struct BuildMessages : zintra::QuietMessages {
    zintra::Answer Show(const std::string& text, const std::string& title, zintra::Icon icon,
                        zintra::Buttons buttons) override {
        if (icon != zintra::Icon::Information) std::fprintf(stderr, "%s\n", text.c_str());
        return QuietMessages::Show(text, title, icon, buttons);
    }
};

bool MakeSample(const zintra::Path& household, const zintra::Path& programFolder,
                const zintra::Path& workFolder, const zintra::Path& plan) {
    BuildMessages messages;
    zintra::Files disk(programFolder, workFolder, messages);
    zintra::Station station(disk);
    zintra::StartComputation(station);
    zintra::PlanDocument document(station);
    const auto assetCategories = document.Open().PlanStrings;
    zintra::EnterHousehold(document.Open(), disk.Read(household));
    document.Open().PlanStrings = assetCategories;
    zintra::ConsolidationRun consolidation(document.Open());
    consolidation.ReconsolidateAllSets();
    consolidation.ShowNotices();
    const bool saved = document.SavePlanFile(plan);
    document.Close();
    return saved;
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 5) {
        std::fputs("usage: make-sample <household> <program folder> <work folder> <plan>\n",
                   stderr);
        return 1;
    }
    try {
        return MakeSample(arguments[1], arguments[2], arguments[3], arguments[4]) ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
