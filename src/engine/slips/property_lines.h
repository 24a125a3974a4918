// What of a household's property can be sold: the rows in which a sale is entered, and what is
// bought and sold in a year.
#pragma once

#include <optional>
#include <span>

#include "engine/slips/entered_set.h"

namespace zintra {

struct PropertyLines {
    int Type;
    int Value;
    int Price;               // the item that takes it; of a home a set of its own
    int Gain;                // or the cost, from which it is computed; 0 where it is free
    bool PaysWages = false;  // a company does, also to its owner
};
inline constexpr auto kProperties = std::to_array<PropertyLines>({
    {Line::Residence, Line::Residence, Line::TaxFreeIncome, 0},
    {Line::VacationHome, Line::VacationHome, Line::SaleOfAssets, Line::LongTermGain},
    {Line::RentalHome, Line::RentalHome, Line::DepreciableAsset, Line::BasisAtSale},
    {Line::PassiveRealEstate, Line::PassiveRealEstate, Line::DepreciableAsset, Line::BasisAtSale},
    {Line::Business, Line::Business, Line::DepreciableAsset, Line::BasisAtSale},
    {Line::SoleProprietorship, Line::SoleProprietorship, Line::CashReceived, Line::LongTermGain},
    {Line::Partnership, Line::Partnership, Line::CashReceived, Line::LongTermGain},
    {Line::SCorporation, Line::SCorporation, Line::CashReceived, Line::LongTermGain, true},
    {Line::PrivateCompanyStock, Line::PrivateStockValue, Line::CashReceived, Line::LongTermGain},
    {Line::SCorporationStock, Line::SCorporationStockValue, Line::CashReceived, Line::LongTermGain},
    {Line::ProfessionalPractice, Line::PracticeValue, Line::CashReceived, Line::LongTermGain},
    {Line::OtherBusinessInterest, Line::OtherBusinessValue, Line::CashReceived, Line::LongTermGain},
});

inline constexpr std::span kHomes = std::span(kProperties).first(3);
// That their owners work in.
inline constexpr std::span kFirms = std::span(kProperties).subspan(4);

// What property brings and costs each year, until it is sold.
inline constexpr int kYearlyOfProperty[] = {Line::CashReceived,
                                            Line::CashReceipts,
                                            Line::PropertyIncome,
                                            Line::PropertyExpenses,
                                            Line::ClientNoncashPay,
                                            Line::SpouseNoncashPay,
                                            Line::ClientNoncashBusinessIncome,
                                            Line::SpouseNoncashBusinessIncome,
                                            Line::LimitedPartnershipIncomeNoncash,
                                            Line::GuaranteedPayments,
                                            Line::OtherIncomeNoncash,
                                            Line::QualifiedDividendsNoncash};

// Whether it is there from this year on, or gone from it on because the planner has typed so.
bool IsBoughtIn(const EnteredSet& property, int valueLine, int year);
bool IsGoneFrom(const EnteredSet& property, int valueLine, int year);

// Sets of the line's own, and property with such an item.
std::vector<EnteredSet> SetsWith(const Plan& plan, int line);

// Homes that take each other's place in a year, are let out or moved into: what is got and received
// is what is given, paid and borrowed.
struct HomeTrade {
    double Bought = 0;
    double Gone = 0;
    double Received = 0;
    double Borrowed = 0;
    double Paid = 0;

    double Unpaid() const { return Bought - NotNegative(Gone - Received) - Borrowed - Paid; }
    double Lost() const { return Gone - Received - NotNegative(Bought - Borrowed - Paid); }
};
HomeTrade HomesTradedIn(const Plan& plan, int year);

}  // namespace zintra
