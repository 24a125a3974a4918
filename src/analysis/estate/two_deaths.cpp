#include "analysis/estate/two_deaths.h"

#include <optional>

#include "platform/number.h"

namespace zintra {

namespace {

EstateColumn ColumnOf(Person person, bool diesFirst) {
    if (person == Person::Client) {
        return diesFirst ? EstateColumn::ClientFirst : EstateColumn::ClientSecond;
    }
    return diesFirst ? EstateColumn::SpouseFirst : EstateColumn::SpouseSecond;
}

// The first of two halves of whole dollars.
double Half(double amount) {
    return std::floor(amount / 2);
}

// What the survivor goes on with but can't spend: annuities, and policies on his own life. They are
// worth one amount to the first estate and another one at his death.
struct Rights {
    double Now = 0;
    double Then = 0;
};

// What policies and annuities are to both estates.
struct Contracts {
    double FirstInsurance = 0;
    double PaidToSpouse = 0;  // part of it
    double SecondInsurance = 0;
    Rights Policies;  // of the first estate
    double FirstAnnuities = 0;
    double SecondAnnuities = 0;
    Rights Annuities;
    double FirstInPayout = 0;  // annuities that nobody can turn into money any more
    double SecondInPayout = 0;
    // Paid to heirs at a death by policies that aren't part of the estate.
    double FirstOutside = 0;
    double SecondOutside = 0;

    void Round() {
        for (double* amount :
             {&FirstInsurance, &PaidToSpouse, &SecondInsurance, &Policies.Now, &Policies.Then,
              &FirstAnnuities, &SecondAnnuities, &Annuities.Now, &Annuities.Then, &FirstInPayout,
              &SecondInPayout, &FirstOutside, &SecondOutside}) {
            *amount = RoundHalfUp(*amount);
        }
    }
};

// Who receives what a policy pays, or takes it over: Nobody is another person. Nothing when no
// beneficiary is left: then it is the owner's.
std::optional<Person> BeneficiaryAfter(Person death, const LifePolicy& policy) {
    for (const Person beneficiary : policy.Beneficiaries) {
        if (beneficiary != death) return beneficiary;
    }
    return std::nullopt;
}

Contracts ContractsOf(const FamilyProperty& property, Person first) {
    const auto one = static_cast<std::size_t>(first);
    const std::size_t other = 1 - one;
    Contracts sum;
    for (const LifePolicy& policy : property.Policies) {
        const auto beneficiary = BeneficiaryAfter(first, policy);
        const bool toOthers = beneficiary == Person::Nobody;
        if (policy.Lives[one] && !policy.Lives[other]) {
            sum.FirstInsurance += policy.Benefit * policy.Shares[one];
            sum.FirstOutside += policy.Benefit * policy.SharesOfOthers();
            if (beneficiary == OtherOf(first)) {
                sum.PaidToSpouse += policy.Benefit * policy.Shares[one];
            }
            (toOthers ? sum.FirstOutside : sum.SecondInsurance) +=
                policy.Benefit * policy.Shares[other];
            continue;
        }
        // It pays at the second death, or at neither when it is on another person's life.
        const double then = policy.Lives[other] ? policy.Benefit : policy.CashValue;
        sum.FirstInsurance += policy.CashValue * policy.Shares[one];
        sum.SecondInsurance += then * policy.Shares[other];
        if (policy.Lives[other]) sum.SecondOutside += policy.Benefit * policy.SharesOfOthers();
        if (toOthers) {
            sum.SecondOutside += NotNegative(then - policy.CashValue) * policy.Shares[one];
        } else {
            sum.Policies.Now += policy.CashValue * policy.Shares[one];
            sum.Policies.Then += then * policy.Shares[one];
        }
    }
    for (const AnnuityContract& annuity : property.Annuities) {
        const double now = annuity.ValueAfter[one] * annuity.Shares[one];
        const double then = annuity.ValueAfterBoth * annuity.Shares[one] * annuity.ToSpouse;
        const double ofOther = annuity.ValueAfterBoth * annuity.Shares[other];
        sum.FirstAnnuities += now;
        sum.SecondAnnuities += ofOther;
        sum.Annuities.Now += now * annuity.ToSpouse;
        sum.Annuities.Then += then;
        if (!annuity.PaysOut) continue;
        sum.FirstInPayout += now;
        sum.SecondInPayout += ofOther + then;
    }
    sum.Round();
    return sum;
}

class Deaths {
  public:
    Deaths(const EstateCase& household, Person diesFirst, WillType will)
        : household_(household),
          will_(will),
          joint_(household.Property.Of(Holder::Joint)),
          community_(household.Property.Of(Holder::Community)),
          contracts_(ContractsOf(household.Property, diesFirst)) {
        result_.DiesFirst = diesFirst;
    }

    DeathsInOrder Settle() {
        const Person person = result_.DiesFirst;
        SetFirstProperty();
        EstateSettlement settlement(First(), {household_.Law, Settings(person, true),
                                              household_.Law.Exemption, household_.HasSpouse});
        if (!household_.HasSpouse) {
            settlement.Settle(0);
            DistributeFirst(settlement);
            return result_;
        }
        settlement.Settle(ForSpouse(settlement));
        DistributeFirst(settlement);
        SettleSecond();
        return result_;
    }

  private:
    Estate& First() { return result_.First; }
    Estate& Second() { return result_.Second; }

    const EstateSettings& Settings(Person person, bool diesFirst) const {
        return household_.Settings[static_cast<std::size_t>(ColumnOf(person, diesFirst))];
    }
    const OwnedProperty& OwnOf(Person person) const {
        return household_.Property.Of(person == Person::Client ? Holder::Client : Holder::Spouse);
    }
    const OwnedProperty& TrustOf(Person person) const {
        return household_.Property.Of(person == Person::Client ? Holder::ClientTrust
                                                               : Holder::SpouseTrust);
    }

    // What the planner has set takes the place of what the plan holds.
    void TakeGifts(Estate& estate, Person person, const EstateSettings& settings) const {
        const LifetimeGifts& gifts = household_.Gifts[static_cast<std::size_t>(person)];
        estate.LifetimeGifts = settings.Or(EstateOverride::LifetimeGifts, gifts.Taxable);
        estate.GiftTax = settings.Or(EstateOverride::GiftTax, gifts.Tax);
    }

    // --- The first death ----------------------------------------------------------------------

    void SetFirstProperty() {
        const Person person = result_.DiesFirst;
        const EstateSettings& set = Settings(person, true);
        Estate& e = First();
        e.OwnProperty = set.Or(EstateOverride::OwnProperty, OwnOf(person).Total());
        e.JointProperty = set.Or(EstateOverride::JointProperty, Half(joint_.Total()));
        e.CommunityProperty = set.Or(EstateOverride::CommunityProperty, Half(community_.Total()));
        e.LifeInsurance = set.Or(EstateOverride::LifeInsurance, contracts_.FirstInsurance);
        e.Annuities = contracts_.FirstAnnuities;
        e.Inherited = set.Or(EstateOverride::Inherited, 0);  // from somebody before
        e.Debts = set.Or(EstateOverride::Debts, OwnOf(person).Debts + Half(community_.Debts));
        e.JointDebts = set.Or(EstateOverride::JointDebts, Half(joint_.Debts));
        TakeGifts(e, person, set);
    }

    // Joint property goes to the survivor, whatever a will says.
    double Survivorship() const {
        return NotNegative(result_.First.JointProperty - result_.First.JointDebts);
    }

    double ForSpouse(EstateSettlement& settlement) {
        const EstateSettings& settings = Settings(result_.DiesFirst, true);
        if (settings.Overridden(EstateOverride::MaritalDeduction)) {
            return settings.Or(EstateOverride::MaritalDeduction, 0);
        }
        switch (will_) {
            case WillType::Simple:
                return settlement.Distributable();
            case WillType::Entered:
                return Survivorship() + OwnOf(result_.DiesFirst).ToSpouse +
                       Half(community_.ToSpouse) + contracts_.PaidToSpouse +
                       contracts_.Policies.Now + contracts_.Annuities.Now;
            case WillType::CreditShelter:
                return LargerOf(Survivorship(),
                                First().AdjustedEstate - settlement.FixedBequest() -
                                    NotNegative(household_.Law.Exemption - First().LifetimeGifts));
            case WillType::Optimum:
                break;
        }
        return LargerOf(Survivorship(), ShareForEqualTaxes(settlement));
    }

    // The share of the spouse with which both estates are taxed alike.
    double ShareForEqualTaxes(EstateSettlement& settlement) {
        return LargestAmount(settlement.Distributable(), [&](double share) {
            settlement.Settle(share);
            if (First().MaritalDeduction < share) return false;
            DistributeFirst(settlement);
            SettleSecond();
            return First().TaxBase >= Second().TaxBase;
        });
    }

    void DistributeFirst(const EstateSettlement& settlement) {
        Estate& e = First();
        e.DebtsPaid = e.Debts + (household_.HasSpouse ? 0 : e.JointDebts);
        const double afterCharges = settlement.OwnAssets() - e.DebtsPaid - e.Expenses;
        const double jointDebts = e.Debts + e.JointDebts - e.DebtsPaid;
        const double passed = e.MaritalDeduction + SmallerOf(NotNegative(afterCharges), jointDebts);

        // Taxes and bequests take the joint property last, but they can use up all. Where it is a
        // shortage of cash, the estate has made up for its half.
        jointPassed_ = SmallerOf(passed, NotNegative(e.JointProperty));
        const double rights = contracts_.Policies.Now + contracts_.Annuities.Now;
        const double kept = SmallerOf(passed - jointPassed_, rights);
        const double part = rights > 0 ? kept / rights : 1;  // term insurance is worth nothing yet
        policiesKept_ = RoundHalfUp(part * contracts_.Policies.Then);
        annuitiesKept_ = RoundHalfUp(part * contracts_.Annuities.Then);
        inherited_ = passed - jointPassed_ - kept;

        // What ends with the survivor's death never reaches anyone.
        const double lapses = NotNegative(kept - policiesKept_ - annuitiesKept_);
        e.LeftToSpouse = passed - lapses;
        e.Uncovered = NotNegative(-afterCharges) + settlement.UnpaidTaxes();
        const double liquid = OwnOf(result_.DiesFirst).Liquid + Half(joint_.Liquid) +
                              Half(community_.Liquid) + e.LifeInsurance + e.Annuities -
                              contracts_.FirstInPayout;
        // Of joint property only the money is at hand, not the home.
        const double added = Settings(result_.DiesFirst, true).AddsToAssets ? e.OtherProperty : 0;
        const double jointMoney =
            jointPassed_ > 0 ? SmallerOf(jointPassed_, Half(joint_.Liquid)) : 0;
        moneyPassed_ =
            SmallerOf(NotNegative(liquid + added - e.Shrinkage()), jointMoney + inherited_);
        Distribute(e, settlement, result_.DiesFirst, true, contracts_.FirstOutside, liquid);
        e.Assets -= lapses;
        e.LiquidAssets = SmallerOf(e.LiquidAssets, e.Assets);
    }

    // --- The second death ---------------------------------------------------------------------

    void SettleSecond() {
        const Person person = OtherOf(result_.DiesFirst);
        const EstateSettings& set = Settings(person, false);
        const auto otherHalf = [](double amount) { return amount - Half(amount); };
        Estate& e = Second();
        e = {};
        e.OwnProperty = set.Or(EstateOverride::OwnProperty, OwnOf(person).Total());
        e.JointProperty =
            set.Or(EstateOverride::JointProperty, otherHalf(joint_.Total()) + jointPassed_);
        e.CommunityProperty =
            set.Or(EstateOverride::CommunityProperty, otherHalf(community_.Total()));
        e.LifeInsurance =
            set.Or(EstateOverride::LifeInsurance, contracts_.SecondInsurance + policiesKept_);
        e.Annuities = contracts_.SecondAnnuities + annuitiesKept_;
        e.Inherited = set.Or(EstateOverride::Inherited, inherited_);
        e.Debts = set.Or(EstateOverride::Debts, OwnOf(person).Debts + otherHalf(community_.Debts));
        e.JointDebts = set.Or(EstateOverride::JointDebts, joint_.Debts);
        TakeGifts(e, person, set);

        const double left = household_.Law.PassesOnExemption
                                ? NotNegative(household_.Law.Exemption - First().TaxBase)
                                : 0;
        EstateSettlement settlement(e,
                                    {household_.Law, set, household_.Law.Exemption + left, false});
        settlement.Settle(0);
        e.DebtsPaid = e.Debts + e.JointDebts;
        e.Uncovered = NotNegative(e.DebtsPaid + e.Expenses - settlement.OwnAssets()) +
                      settlement.UnpaidTaxes();
        const double liquid = OwnOf(person).Liquid + otherHalf(joint_.Liquid) +
                              otherHalf(community_.Liquid) + e.LifeInsurance + e.Annuities -
                              contracts_.SecondInPayout + moneyPassed_;
        Distribute(e, settlement, person, false, contracts_.SecondOutside, liquid);
    }

    // Trusts, policies of others and some additions reach the heirs beside the estate.
    void Distribute(Estate& estate, const EstateSettlement& settlement, Person person,
                    bool diesFirst, double insurance, double liquid) const {
        const EstateSettings& settings = Settings(person, diesFirst);
        const OwnedProperty& trust = TrustOf(person);
        const double added = settings.AddsToAssets ? settings.Added : 0;
        const double outside =
            trust.Total() - trust.Debts + insurance + (settings.AddsToEstate ? 0 : added);
        estate.Assets = settlement.OwnAssets() + outside;
        estate.LeftToHeirs = settlement.Remainder() + outside;
        estate.LiquidAssets = NotNegative(SmallerOf(liquid + insurance + added, estate.Assets));
    }

    const EstateCase& household_;
    const WillType will_;
    const OwnedProperty& joint_;
    const OwnedProperty& community_;
    const Contracts contracts_;
    DeathsInOrder result_;
    // What the survivor has from the first estate.
    double jointPassed_ = 0;
    double policiesKept_ = 0;
    double annuitiesKept_ = 0;
    double inherited_ = 0;
    double moneyPassed_ = 0;  // part of it and of the joint property
};

}  // namespace

DeathsInOrder SettleDeaths(const EstateCase& household, Person diesFirst, WillType will) {
    return Deaths(household, diesFirst, will).Settle();
}

}  // namespace zintra
