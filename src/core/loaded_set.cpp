#include "core/loaded_set.h"

#include <algorithm>

#include "core/names.h"
#include "core/station/station.h"
#include "platform/number.h"

namespace zintra {

namespace {

bool AnyValue(std::span<const double> values) {
    return std::ranges::any_of(values, [](double value) { return value != 0; });
}

void Clear(Grid<double>& grid, int rows, int columns) {
    if (grid.Rows() == rows && grid.Columns() == columns) {
        grid.Fill(0);
    } else {
        grid = Grid<double>(rows, columns);
    }
}

// Codes from 20000 on take the line from what the planner entered on the main line: `entered` is
// the line of an asset, a debt or a cash flow, and the hundreds of the code say which of its lines
// is meant.
int LineOfEntry(int code, int entered) {
    constexpr int kLastDebt = 70;
    if (entered <= 0) return 0;
    const bool account = entered >= Line::BankAccounts && entered <= Line::SavingsBonds;
    const bool other = entered >= Line::GovernmentBonds && entered <= Line::MarginLoans;
    switch ((code - 20000) / 100) {
        case 0:
            return entered <= kLastDebt ? entered : 0;
        case 1:
            return entered <= kLastDebt ? entered + BalanceOffset : 0;
        case 2:
            return account ? Line::AccountWithdrawals : other ? Line::SaleOfAssets : 0;
        case 3:
            return account ? Line::AccountDeposits : other ? Line::PurchaseOfAssets : entered;
        case 4:
            return entered;
        default:
            return entered == Line::StocksMutualFunds ? Line::CashReceived : entered;
    }
}

}  // namespace

bool BelongsToHousehold(int setType, int line) {
    constexpr int kHousehold[] = {Line::CommonLastName, Line::ClientName,   Line::SpouseName,
                                  Line::StreetAddress,  Line::CityStateZip, Line::Telephone,
                                  Line::PlanningDate,   Line::PersonalDates};
    return std::ranges::find(kHousehold, line) != std::end(kHousehold) ||
           setType == Line::DependentChild;
}

LoadedSet::LoadedSet(Plan& plan) : plan_(plan) {
    InitSetBuffers();
}

// --- Opening ----------------------------------------------------------------------------------

void LoadedSet::Open(int setType, int dsi) {
    InitSetBuffers();
    BuildSetItemTables(setType, dsi);
    LoadSetBuffers();
}

void LoadedSet::InitSetBuffers() {
    const int years = plan_.LastYearIndex() + 1;
    Notes.clear();
    ItemLayout.Fill({});
    LineLayout.Fill({});
    for (std::string& text : ItemTexts) text.clear();
    for (std::string& text : CommonItemTexts) text.clear();
    Clear(ItemValues, ItemCount, years);
    Clear(ConsolidatedValues, SlotCount, years);
}

void LoadedSet::BuildSetItemTables(int setType, int dsi) {
    const SetTypeTables& tables = plan_.Station().Tables;
    const zintra::SetType& type = plan_.SetTypes.at(static_cast<std::size_t>(setType));
    setType_ = setType;
    Dsi = dsi;
    const int main = plan_.FindSetLine(setType, dsi);
    storedType_ = main == 0 ? setType : plan_.SetLine(main).SetType;
    ItemLayout[0].SetLine = main;
    if (main != 0) Notes = GetSetNotes(plan_, main);

    const auto decode = [&](int code, SetItemRecord& entry, bool editable) {
        entry.FormatDigit = code / 1000 % 10;
        entry.Line = DecodeLine(code, main);
        AttachSetLine(entry, editable);
    };
    for (int item = 0; item < ItemCount; ++item) {
        decode(tables.FieldFormatsC(type.ItemFormat(), item), ItemLayout[item],
               storedType_ == setType);
    }
    characteristicsItem_ = FindCharacteristicsItem();
    // Some types are entered as a part of another: all identification texts are one set.
    if (main == 0 && ItemLayout[0].Line != 0) storedType_ = ItemLayout[0].Line;
    for (int slot = 0; slot < SlotCount; ++slot) {
        decode(tables.FieldFormatsB(type.SlotFormat(), slot), LineLayout[slot], false);
    }
}

int LoadedSet::FindCharacteristicsItem() const {
    constexpr int kUsualPlace = 13;  // empty in types without them
    for (int item = 0; item < ItemCount; ++item) {
        const int line = ItemLayout[item].Line;
        if (line == Line::Characteristics || line == Line::InsuranceCharacteristics) return item;
    }
    return kUsualPlace;
}

int LoadedSet::DecodeLine(int code, int main) const {
    code -= code / 1000 % 10 * 1000;  // the digit that keeps an empty line in the set
    if (code < 10000) return code;
    if (code < 20000) return setType_ + code % 1000;
    const double entered = plan_.GetSetLineValue(main, code % 100);
    return LineOfEntry(code, RoundToInt(entered) % BalanceOffset);
}

void LoadedSet::AttachSetLine(SetItemRecord& entry, bool editable) const {
    const int mark = ProfileMarks[static_cast<std::size_t>(plan_.CurrentProfile)];
    const bool whatIf = plan_.CurrentProfile != Profile::CommonData;
    if (entry.Line == 0) return;
    entry.SetLine = plan_.FindSetLine(entry.Line, Dsi);
    entry.ProfileMark = entry.SetLine == 0 ? mark : plan_.SetLine(entry.SetLine).ProfileMark;
    entry.Editable = editable && (mark & ~entry.ProfileMark) == 0 ? 1 : 0;
    if (whatIf && BelongsToHousehold(setType_, entry.Line)) entry.Editable = 0;
    if (entry.Line == Line::Rollover) entry.Editable = 1;
}

// The base plan's set line of the item, seen from a what-if profile.
int LoadedSet::CommonSetLine(int item) const {
    if (plan_.CurrentProfile == Profile::CommonData) return 0;
    return plan_.FindSetLine(Profile::CommonData, ItemLayout[item].Line, Dsi);
}

void LoadedSet::LoadSetBuffers() {
    const bool whatIf = plan_.CurrentProfile != Profile::CommonData;
    for (int item = 0; item < ItemCount; ++item) {
        const SetItemRecord& entry = ItemLayout[item];
        if (entry.Line == 0) continue;
        const std::string& texts = plan_.SetLineTexts(entry.SetLine);
        const bool shared = whatIf && IsCommonData(entry.ProfileMark);
        ItemTexts[item] = shared ? std::string() : texts;
        CommonItemTexts[item] = shared ? texts : plan_.SetLineTexts(CommonSetLine(item));
        std::ranges::copy(plan_.SetLineValues(entry.SetLine), ItemValues.Row(item).begin());
    }
}

void LoadedSet::ReadItemTexts(int item, EntryTexts& texts) const {
    UnpackEntryTexts(ItemTexts[item], texts);
    if (CommonItemTexts[item].empty()) return;
    EntryTexts common;
    UnpackEntryTexts(CommonItemTexts[item], common);
    texts.FillFrom(common);
}

FilledEntries LoadedSet::AllEntries(int item) const {
    FilledEntries entries(ItemTexts[item]);
    entries |= FilledEntries(CommonItemTexts[item]);
    return entries;
}

void LoadedSet::RestoreCommonItem(int item) {
    ItemTexts[item].clear();
    std::ranges::copy(plan_.SetLineValues(CommonSetLine(item)), ItemValues.Row(item).begin());
}

void LoadedSet::TakeCommonValues(int item) {
    const int common = CommonSetLine(item);
    if (common == 0) return;
    const FilledEntries own(ItemTexts[item]);
    for (int year = 0; year <= plan_.LastYearIndex(); ++year) {
        if (!own[year]) ItemValues(item, year) = plan_.GetSetLineValue(common, year);
    }
}

void LoadedSet::DecodeLineLayout() {
    const int format = plan_.SetTypes[static_cast<std::size_t>(setType_)].SlotFormat();
    bool moved = false;
    for (int slot = 0; slot < SlotCount; ++slot) {
        SetItemRecord& entry = LineLayout[slot];
        const int code = plan_.Station().Tables.FieldFormatsB(format, slot);
        const int line = DecodeLine(code, MainSetLine());
        // A what-if profile with another kind of fund has copied the results of the common one.
        const int copied = DecodeLine(code, CommonSetLine(0));
        for (const int other : {entry.Line, copied}) {
            if (other == line || other == 0) continue;
            plan_.DeleteSetLineOfDsi(Dsi, other);
            moved = true;
        }
        moved |= line != entry.Line;
        entry.Line = line;
    }
    if (!moved) return;
    for (SetItemRecord& entry : LineLayout) {
        entry.SetLine = 0;
        AttachSetLine(entry, false);
    }
}

// --- Storing ----------------------------------------------------------------------------------

bool LoadedSet::HoldsItem(int item) const {
    return !ItemTexts[item].empty() || !CommonItemTexts[item].empty() ||
           AnyValue(ItemValues.Row(item));
}

bool LoadedSet::IsEmpty() const {
    for (int item = 0; item < ItemCount; ++item) {
        if (ItemLayout[item].Line != 0 && HoldsItem(item)) return false;
    }
    return true;
}

bool LoadedSet::StoreItems(bool named) {
    const bool any = named || !IsEmpty();
    if (any && Dsi == 0) Dsi = plan_.NextDsi;
    KeepTitle();
    for (int item = 0; item < ItemCount; ++item) {
        SetItemRecord& entry = ItemLayout[item];
        if (entry.Line == 0) continue;
        if (any && (item == 0 || entry.FormatDigit > 0 || HoldsItem(item))) {
            StoreItem(item);
        } else {
            DeleteSetLine(entry);
        }
    }
    return any;
}

// The consolidation names a set by its caption, which may be cut short or be the name of its
// type. The title that the plan holds stays then, and one that a what-if profile shares with the
// base plan is no entry of its own.
void LoadedSet::KeepTitle() {
    std::string title = GetEntryText(ItemTexts[0], EntryTexts::First);
    if (title.empty()) return;
    const int main = MainSetLine();
    if (setType_ == Line::TaxFilingStatus) {
        title = GetLineName(plan_, setType_);
    } else if (main != 0 && title == GetSetCaption(plan_, main)) {
        title = plan_.GetSetLineText(main, setType_, EntryTexts::First);
    }
    if (title == GetEntryText(CommonItemTexts[0], EntryTexts::First)) title.clear();
    SetFirstEntryText(title, ItemTexts[0]);
}

void LoadedSet::StoreItem(int item) {
    SetItemRecord& entry = ItemLayout[item];
    const int common = CommonSetLine(item);
    if (common != 0) FallBackOnCommonData(item, common);

    const bool renamed =
        item == 0 && common != 0 && !Notes.empty() && Notes != plan_.SetLine(common).Notes;
    const bool shared = common != 0 && ItemTexts[item].empty() && !renamed;
    const int setLine = PrepareSetLine(entry, shared);
    if (item == 0) {
        const bool follows = common != 0 && !shared && !renamed;
        plan_.SetSetLineNotes(setLine, follows ? std::string() : Notes);
    }
    CommonItemTexts[item] = plan_.SetLineTexts(common);
    const std::string& texts = shared ? CommonItemTexts[item] : ItemTexts[item];

    // An identification line holds texts alone; its value says that there is one.
    if (entry.Line <= Line::FootNotes && !(texts.empty() && CommonItemTexts[item].empty())) {
        ItemValues(item, 0) = 1;
    }
    plan_.SetSetLineValues(setLine, ItemValues.Row(item));
    plan_.InvalidateLineSum(entry.Line);
    plan_.SetSetLineTexts(setLine, texts);

    const bool references = HoldReferences(texts) || HoldReferences(CommonItemTexts[item]);
    const int otherFlags = plan_.SetLineFlags(setLine) & ~SetLineFlag::References;
    plan_.SetSetLineFlags(setLine, otherFlags | (references ? SetLineFlag::References : 0));
}

// Where an entry of the profile was cleared and its value still stands, the common one returns.
void LoadedSet::FallBackOnCommonData(int item, int common) {
    const int setLine = ItemLayout[item].SetLine;
    const std::string& stored = plan_.SetLineTexts(setLine);
    if (IsCommonData(ItemLayout[item].ProfileMark) || stored == ItemTexts[item]) return;
    const FilledEntries before(stored);
    const FilledEntries now(ItemTexts[item]);
    for (int year = 0; year <= plan_.LastYearIndex(); ++year) {
        const bool cleared = before[year] && !now[year];
        if (cleared && ItemValues(item, year) == plan_.GetSetLineValue(setLine, year)) {
            ItemValues(item, year) = plan_.GetSetLineValue(common, year);
        }
    }
}

bool LoadedSet::StoreResults(bool anyItemStored) {
    if (!anyItemStored) ConsolidatedValues.Fill(0);
    const std::string label = anyItemStored ? ResultLabel() : "";
    const bool shared = SharesSet();
    for (int slot = 0; slot < SlotCount; ++slot) {
        SetItemRecord& entry = LineLayout[slot];
        if (entry.Line == 0) continue;
        if (anyItemStored && (entry.FormatDigit > 0 || AnyValue(ConsolidatedValues.Row(slot)))) {
            StoreResult(slot, label, shared);
        } else {
            DeleteSetLine(entry);
        }
    }
    return anyItemStored;
}

void LoadedSet::StoreResult(int slot) {
    StoreResult(slot, ResultLabel(), SharesSet());
}

void LoadedSet::StoreResult(int slot, const std::string& label, bool shared) {
    const int setLine = PrepareSetLine(LineLayout[slot], shared);
    plan_.SetSetLineValues(setLine, ConsolidatedValues.Row(slot));
    plan_.InvalidateLineSum(LineLayout[slot].Line);
    if (plan_.SetLineTexts(setLine) != label) plan_.SetSetLineTexts(setLine, label);
}

std::string LoadedSet::ResultLabel() const {
    const std::string title = plan_.GetSetLineText(MainSetLine(), setType_, EntryTexts::First);
    std::string label;
    SetFirstEntryText(title.substr(0, ShortTextLength), label);
    return label;
}

// Each profile computes its own results of a set that it shares with the base plan.
bool LoadedSet::SharesSet() const {
    return plan_.CurrentProfile != Profile::CommonData &&
           plan_.FindSetLine(Profile::CommonData, storedType_, Dsi) != 0;
}

// The entry's set line, made when there is none, with the mark of the profile.
int LoadedSet::PrepareSetLine(SetItemRecord& entry, bool shared) {
    entry.ProfileMark = shared ? SharedMark(ProfileMarks[Profile::CommonData], plan_.CurrentProfile)
                               : ProfileMarks[static_cast<std::size_t>(plan_.CurrentProfile)];
    if (entry.SetLine == 0) {
        int owner = std::abs(plan_.SetLine(MainSetLine()).Owner);
        entry.SetLine =
            plan_.CreateSetLine(entry.Line, Dsi, storedType_, owner, entry.ProfileMark, "");
    }
    SetLineRecord& record = plan_.SetLine(entry.SetLine);
    record.SetType = storedType_;
    record.ProfileMark = entry.ProfileMark;
    return entry.SetLine;
}

void LoadedSet::DeleteSetLine(SetItemRecord& entry) {
    if (entry.SetLine != 0) plan_.DeleteSetLine(entry.SetLine, entry.Line);
    entry.SetLine = 0;
}

}  // namespace zintra
