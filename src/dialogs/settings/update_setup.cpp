#include "dialogs/settings/update_setup.h"

#include <QApplication>
#include <QProcess>

#include "core/station/logon_entry.h"
#include "core/station/station.h"
#include "core/station/update_settings.h"
#include "core/station/version.h"
#include "core/tables/window_help.h"
#include "platform/error.h"
#include "platform/number.h"
#include "platform/text.h"
#include "platform/ui/field_form.h"
#include "platform/ui/fields.h"
#include "platform/ui/screen.h"

namespace zintra {
namespace {

constexpr const char* kTitle = "QuorvelZintra Update Setup";

namespace Field {
constexpr int LastCheck = 1;
constexpr int Automatic = 2;
constexpr int Silent = 3;
constexpr int KeepsSetBefore = 4;
constexpr int Schedule = 5;
constexpr int TimeOfDay = 6;
constexpr int Days = 7;
constexpr int Starts = 8;
constexpr int Server = 9;
constexpr int ServerKey = 10;
}  // namespace Field

constexpr int kDays[] = {5, 10, 15, 30, 45, 60};

// The order of "Yes" and "No" in the window.
std::string PlaceOf(bool yes) {
    return yes ? "0" : "1";
}

class UpdateSource : public FieldSource {
  public:
    explicit UpdateSource(Workplace& work)
        : work_(work),
          help_(WindowHelp(work.Station.Disk, "Update Setup").Find(0)),
          settings_(ReadUpdateSettings(work.Station.Settings)) {}

    std::string Read(const FieldSpec& field) const override {
        const CalendarDate& date = settings_.LastCheck;
        switch (field.Number) {
            case Field::LastCheck:
                return date.Year == 0 || !settings_.HasChecked
                           ? ""
                           : std::to_string(date.Month) + "/" + std::to_string(date.Day) + "/" +
                                 std::to_string(date.Year);
            case Field::Automatic:
                return PlaceOf(settings_.Automatic);
            case Field::Silent:
                return PlaceOf(settings_.Silent);
            case Field::KeepsSetBefore:
                return PlaceOf(settings_.KeepsSetBefore);
            case Field::Schedule:
                return std::to_string(static_cast<int>(settings_.Schedule));
            case Field::TimeOfDay:
                return TimeText(settings_.MinuteOfDay);
            case Field::Days:
                return std::to_string(std::ranges::lower_bound(kDays, settings_.Days) - kDays);
            case Field::Starts:
                return std::to_string(settings_.Starts);
            case Field::Server:
                return settings_.Server;
            default:
                return settings_.ServerKey;
        }
    }

    std::optional<Refusal> Store(const std::vector<FieldEntry>& changes) override {
        // The utility may have looked for updates meanwhile.
        UpdateSettings changed = ReadUpdateSettings(work_.Station.Settings);
        for (const FieldEntry& change : changes) {
            const std::string problem = Take(change, changed);
            if (!problem.empty()) return Refusal{change.Number, 0, problem};
        }
        if (!changed.Server.empty() && changed.ServerKey.empty()) {
            return Refusal{Field::ServerKey, 0,
                           "Key of the Server: please enter the key that belongs to the update "
                           "server. Without it the program can't tell whether tables are genuine."};
        }
        const Station& station = work_.Station;
        if (!WriteUpdateSettings(work_.Station.Settings, changed, station.Disk.ProgramDirectory)) {
            return Refusal{Field::Automatic, 0,
                           "The update settings can't be saved. Please check whether the folder " +
                               ShownFromUtf8(station.Disk.WorkDirectory.string()) +
                               " can be written and the disk has room."};
        }
        settings_ = changed;
        return std::nullopt;
    }

    FieldHelp Explain(const FieldSpec&, const std::string&) const override {
        return {"", help_.Title, help_.Text};
    }

  private:
    // What is wrong with the entry, in the planner's words.
    static std::string Take(const FieldEntry& change, UpdateSettings& settings) {
        const std::string text(Trim(change.Text));
        const int number = LeadingWhole(text);
        switch (change.Number) {
            case Field::LastCheck: {
                if (text.empty() && !settings.HasChecked) return "";
                const CalendarDate date = SplitDateText(text);
                const bool sound = date.Year >= 1900 && date.Month >= 1 && date.Month <= 12 &&
                                   date.Day >= 1 && date.Day <= DaysInMonth(date.Month, date.Year);
                if (!text.empty() && !sound) {
                    return "Last Checked for Zintra Update: please enter a date, such as 3/5/2017.";
                }
                settings.LastCheck = text.empty() ? CalendarDate{} : date;
                settings.HasChecked = true;
                return "";
            }
            case Field::Automatic:
                settings.Automatic = number == 0;
                return "";
            case Field::Silent:
                settings.Silent = number == 0;
                return "";
            case Field::KeepsSetBefore:
                settings.KeepsSetBefore = number == 0;
                return "";
            case Field::Schedule:
                settings.Schedule = static_cast<UpdateSchedule>(number);
                return "";
            case Field::TimeOfDay: {
                const std::optional<int> minute = ParseTime(text);
                if (!minute) return "Please enter a time of day, such as 10:00 AM.";
                settings.MinuteOfDay = *minute;
                return "";
            }
            case Field::Days:
                settings.Days =
                    kDays[std::clamp(number, 0, static_cast<int>(std::size(kDays)) - 1)];
                return "";
            case Field::Starts:
                settings.Starts = std::max(number, 1);
                return "";
            case Field::Server:
                settings.Server = text;
                return text.empty() || IsServerAddress(text)
                           ? ""
                           : "Update Server: please enter an address that begins with https:// or "
                             "http://, or leave the field empty.";
            default:
                settings.ServerKey = text;
                return text.empty() || IsServerKey(text)
                           ? ""
                           : "Key of the Server: this is no key. It has 44 characters, the last of "
                             "which is \"=\". Please copy it whole.";
        }
    }

    Workplace& work_;
    const WindowHelp::Page help_;
    UpdateSettings settings_;
};

std::vector<FieldSpec> Fields() {
    const auto yesNo = [](const char* caption, int number) {
        return FieldSpec{caption, "", number, 0, FieldSpec::Kind::Options, 0, {"Yes", "No"}};
    };
    FieldSpec schedule{"Check for Update By:",
                       "",
                       Field::Schedule,
                       0,
                       FieldSpec::Kind::Options,
                       0,
                       {"# of Days", "# of times Quorvel Opens", "Time of Day"}};
    schedule.Heading = "Check for Updates:";
    FieldSpec starts{"Every # of times Quorvel is opened:", "", Field::Starts, 0,
                     FieldSpec::Kind::Number};
    starts.Note = "Note: 1 = every time";
    starts.Lowest = 1;
    starts.Highest = 999;
    FieldSpec server{"Update Server:", "An address such as https://updates.example.com/zintra",
                     Field::Server};
    server.Heading = "Where Updates Come From:";
    return {{"Last Checked for Zintra Update:", "", Field::LastCheck, 0, FieldSpec::Kind::Date},
            yesNo("Perform Automatic Update:", Field::Automatic),
            yesNo("Perform Updates Silently", Field::Silent),
            yesNo("Create Backup Files when Updating:", Field::KeepsSetBefore),
            schedule,
            {"At startup and again each day at:", "", Field::TimeOfDay},
            {"Every # of Days:",
             "",
             Field::Days,
             0,
             FieldSpec::Kind::Choice,
             0,
             {"  5 Days", "10 Days", "15 Days", "30 Days", "45 Days", "60 Days"}},
            starts,
            server,
            {"Key of the Server:", "Whoever runs the server tells you the key", Field::ServerKey}};
}

class UpdateSetup : public FieldForm {
  public:
    UpdateSetup(Workplace& work, const std::string& mainWindow, const UpdateUtility& utility,
                const std::shared_ptr<UpdateSource>& source)
        : FieldForm(work, kTitle, source, "&Save"),
          mainWindow_(mainWindow),
          utility_(utility),
          fields_(new FieldPanel(work, source, Fields())) {
        Form::HelpContext = HelpTopic::UpdateSetup;
        AddPage("", fields_)
            ->insertWidget(0,
                           MakeLabel("Current Version of Zintra:  " + ProgramVersion +
                                     "\nTax Tables:  " + ShownIssue(work.Station.Disk.Tables())));
        connect(AddSideButton("Start Updater When &Windows Starts",
                              "Start the update utility whenever you log on"),
                &QPushButton::clicked, this, [this] { StartAtLogOn(); });
        connect(AddSideButton("&Update Now", "Save, and ask the update server what is new"),
                &QPushButton::clicked, this, [this] { UpdateNow(); });
        fields_->OnEdit = [this] { EnableFields(); };
        EnableFields();
    }

  protected:
    bool PreviewKey(QKeyEvent& key) override {
        if (key.matches(QKeySequence::Save)) {
            Confirm();
            return true;
        }
        return FieldForm::PreviewKey(key);
    }
    void AfterStore() override {
        if (!startsUtility_) return;
        const std::string installation = ReadUpdateSettings(work_.Station.Settings).Installation;
        if (utility_.Start(utility_.File, installation + "," + mainWindow_)) return;
        work_.Station.Planner().Show("The update utility can't be started. It should be here:" +
                                         CrLf + ShownFromUtf8(utility_.File.string()),
                                     kTitle, Icon::Warning);
    }

  private:
    void EnableFields() {
        const bool automatic = fields_->Text(Field::Automatic) == "0";
        const auto schedule =
            static_cast<UpdateSchedule>(LeadingWhole(fields_->Text(Field::Schedule)));
        const auto enable = [&](int field, bool enabled) {
            fields_->ShowField(field, 0, automatic && enabled);
        };
        enable(Field::Silent, true);
        enable(Field::Schedule, true);
        enable(Field::Days, schedule == UpdateSchedule::EveryFewDays);
        enable(Field::Starts, schedule == UpdateSchedule::EveryFewStarts);
        enable(Field::TimeOfDay, schedule == UpdateSchedule::TimeOfDay);
    }

    void StartAtLogOn() {
        Messages& planner = work_.Station.Planner();
        try {
            AddLogOnEntry(work_.Station.Disk, utility_.File);
            planner.Show(
                "The update utility starts whenever you log on. To stop that, close it "
                "with \"Close and Remove\".",
                kTitle, Icon::Information);
        } catch (const RuntimeError& error) {
            planner.Show("The update utility won't start at log-on." + CrLf + error.what(), kTitle,
                         Icon::Warning);
        }
    }

    void UpdateNow() {
        startsUtility_ = true;
        Confirm();
        startsUtility_ = false;
    }

    const std::string mainWindow_;
    const UpdateUtility utility_;
    FieldPanel* fields_;
    bool startsUtility_ = false;
};

}  // namespace

UpdateUtility UpdateUtility::BesideThisProgram() {
    return {Path(QApplication::applicationDirPath().toStdString()) / "qvupdater",
            [](const Path& file, const std::string& argument) {
                return QProcess::startDetached(QString::fromStdString(file.string()),
                                               {Shown(argument)});
            }};
}

void EditUpdateSetup(Workplace& work, const std::string& mainWindow, const UpdateUtility& utility) {
    UpdateSetup(work, mainWindow, utility, std::make_shared<UpdateSource>(work)).ShowModal();
}

}  // namespace zintra
