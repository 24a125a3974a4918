#include "consolidation/amortization.h"

#include <cmath>

#include "platform/number.h"

namespace zintra {

namespace {

// What is paid each month, without the interest where the principal is repaid in equal parts.
double ScheduledPayment(const LoanTerms& terms, double monthlyRate) {
    if (terms.Months == 0) return terms.Amount * monthlyRate;
    if (terms.Rate <= 0) return terms.Amount / terms.Months;
    return terms.Amount * monthlyRate / (1 - std::pow(1 + monthlyRate, -terms.Months));
}

class Loan {
  public:
    explicit Loan(const LoanTerms& terms)
        : terms_(terms),
          rate_(std::abs(terms.Rate) / 1200),
          scheduled_(ScheduledPayment(terms, rate_)),
          balance_(terms.Amount) {}

    bool IsOpen() const { return balance_ > 0; }

    LoanYear PayYear(int year) {
        const double opening = RoundHalfUp(balance_);
        paid_ = 0;
        takenOver_ = 0;
        const bool first = year == terms_.FirstYear;
        if (year == terms_.PayoffYear && terms_.PayoffMonth == 0 && !first) PayOff();
        for (int month = first ? terms_.FirstMonth : 1; month <= 12 && IsOpen(); ++month) {
            PayMonth();
            if (year == terms_.PayoffYear && month >= terms_.PayoffMonth) PayOff();
        }
        const double balance = RoundHalfUp(balance_);
        const double principal = opening - takenOver_ - balance;
        return {balance, principal, rate_ == 0 ? 0 : RoundHalfUp(paid_) - principal};
    }

  private:
    void PayMonth() {
        constexpr double Forgotten = 2;  // so little is paid with the payment before
        const double interest = balance_ * rate_;
        double payment = scheduled_ + terms_.ExtraPrincipal + (terms_.Rate < 0 ? interest : 0);
        if (balance_ + interest - payment <= Forgotten) payment = balance_ + interest;
        balance_ += interest - payment;
        paid_ += payment;
    }

    void PayOff() {
        if (terms_.PaidOffWithoutCash) {
            takenOver_ = RoundHalfUp(balance_);
        } else {
            paid_ += balance_;
        }
        balance_ = 0;
    }

    const LoanTerms& terms_;
    double rate_;  // a month
    double scheduled_;
    double balance_;
    double paid_ = 0;  // in the year
    double takenOver_ = 0;
};

}  // namespace

std::vector<LoanYear> AmortizeLoan(const LoanTerms& terms, int lastYear) {
    std::vector<LoanYear> years;
    if (terms.PayoffYear != 0 && terms.PayoffYear < terms.FirstYear) return years;
    Loan loan(terms);
    for (int year = terms.FirstYear; year <= lastYear && loan.IsOpen(); ++year) {
        years.push_back(loan.PayYear(year));
    }
    return years;
}

}  // namespace zintra
