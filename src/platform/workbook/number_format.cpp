#include "platform/workbook/number_format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <chrono>
#include <cmath>
#include <optional>
#include <vector>

#include "platform/number.h"
#include "platform/text.h"

namespace zintra {

namespace {

enum class Part { Literal, Fill, Digit, Point, Comma, Percent, Text, General, Date };

struct Token {
    Part Kind;
    char Character = 0;  // of a literal, a filling or a digit place; the letter of a date part
    int Count = 1;       // of equal letters in a date part
};

struct Section {
    std::vector<Token> Tokens;
    CellColor Color = AutomaticColor;
    bool General = false;  // also where the picture asks for what we don't know

    bool Has(Part kind) const {
        for (const Token& token : Tokens) {
            if (token.Kind == kind) return true;
        }
        return false;
    }
    bool IsGeneral() const { return General || Has(Part::Text); }
};

struct Sign {
    char Character;
    Part Kind;
};
constexpr std::array<Sign, 7> kSigns{{{'0', Part::Digit},
                                      {'#', Part::Digit},
                                      {'?', Part::Digit},
                                      {'.', Part::Point},
                                      {',', Part::Comma},
                                      {'%', Part::Percent},
                                      {'@', Part::Text}}};

struct NamedColor {
    std::string_view Name;
    CellColor Color;
};
constexpr std::array<NamedColor, 8> kColors{{{"Black", 0x000000},
                                             {"Blue", 0xFF0000},
                                             {"Cyan", 0xFFFF00},
                                             {"Green", 0x00FF00},
                                             {"Magenta", 0xFF00FF},
                                             {"Red", 0x0000FF},
                                             {"White", 0xFFFFFF},
                                             {"Yellow", 0x00FFFF}}};

constexpr std::array<std::string_view, 12> kMonths{"January",   "February", "March",    "April",
                                                   "May",       "June",     "July",     "August",
                                                   "September", "October",  "November", "December"};
constexpr std::array<std::string_view, 7> kWeekdays{"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                    "Thursday", "Friday", "Saturday"};

// Reads a picture section by section.
class PictureReader {
  public:
    explicit PictureReader(std::string_view picture) : picture_(picture) {}

    std::vector<Section> Sections() {
        std::vector<Section> sections(1);
        while (at_ < picture_.size()) {
            if (picture_[at_] == ';') {
                ++at_;
                sections.emplace_back();
            } else {
                ReadToken(sections.back());
            }
        }
        return sections;
    }

  private:
    void ReadToken(Section& section) {
        const char c = picture_[at_++];
        for (const Sign& sign : kSigns) {
            if (c == sign.Character) return section.Tokens.push_back({sign.Kind, c});
        }
        switch (c) {
            case '"':
                while (at_ < picture_.size() && picture_[at_] != '"') {
                    section.Tokens.push_back({Part::Literal, picture_[at_++]});
                }
                ++at_;
                break;
            case '\\':
                section.Tokens.push_back({Part::Literal, Next()});
                break;
            case '_':  // a gap as wide as the next character
                Next();
                section.Tokens.push_back({Part::Literal, ' '});
                break;
            case '*':
                section.Tokens.push_back({Part::Fill, Next()});
                break;
            case '[':
                ReadBracket(section);
                break;
            default:
                ReadLetter(section, c);
                break;
        }
    }

    char Next() { return at_ < picture_.size() ? picture_[at_++] : ' '; }

    void ReadBracket(Section& section) {
        const std::size_t end = std::min(picture_.find(']', at_), picture_.size());
        const std::string_view inside = picture_.substr(at_, end - at_);
        at_ = std::min(end + 1, picture_.size());
        if (inside.starts_with('$')) {  // a currency, then its country: "[$$-409]"
            for (const char c : inside.substr(1, std::min(inside.find('-'), inside.size()) - 1)) {
                section.Tokens.push_back({Part::Literal, c});
            }
            return;
        }
        for (const NamedColor& color : kColors) {
            if (SameText(inside, color.Name)) {
                section.Color = color.Color;
                return;
            }
        }
        section.General = true;
    }

    void ReadLetter(Section& section, char c) {
        const std::string_view rest = picture_.substr(at_ - 1);
        if (SameText(rest.substr(0, 7), "General")) {
            section.General = true;
            section.Tokens.push_back({Part::General});
            at_ += 6;
        } else if (SameText(rest.substr(0, 5), "AM/PM")) {
            section.Tokens.push_back({Part::Date, 'a'});
            at_ += 4;
        } else if (std::string_view("ymdhs").find(LowerCase(c)) != std::string_view::npos) {
            Token token{Part::Date, LowerCase(c)};
            while (at_ < picture_.size() && LowerCase(picture_[at_]) == token.Character) {
                ++at_;
                ++token.Count;
            }
            section.Tokens.push_back(token);
        } else if (c == 'E' && rest.size() > 1 && (rest[1] == '+' || rest[1] == '-')) {
            section.General = true;
        } else if (c == '/' && section.Has(Part::Digit)) {  // a fraction
            section.General = true;
        } else {
            section.Tokens.push_back({Part::Literal, c});
        }
    }

    std::string_view picture_;
    std::size_t at_ = 0;
};

// As many digits as a cell of usual width shows.
std::string GeneralText(double value) {
    if (value == std::floor(value)) return DecimalText(value);
    char text[32];
    const auto [end, error] =
        std::to_chars(text, text + sizeof text, value, std::chars_format::general, 10);
    double shorter = value;
    std::from_chars(text, end, shorter);
    return DecimalText(shorter);
}

// The decimal digits of a value, rounded half up: 2.5 is 3, and 1.005 is 1.01 although no Double
// is exactly that.
struct Digits {
    std::string Whole;  // without zeros in front; empty for 0
    std::string Fraction;

    bool IsZero() const {
        return Whole.empty() && Fraction.find_first_not_of('0') == std::string::npos;
    }
};

Digits DigitsOf(double value, int decimals) {
    constexpr int kSignificant = 15;
    char text[32];
    const auto [end, error] = std::to_chars(text, text + sizeof text, std::abs(value),
                                            std::chars_format::scientific, kSignificant - 1);
    const char* const exponentAt = std::find<const char*>(text, end, 'e');
    int exponent = 0;
    std::from_chars(exponentAt + (exponentAt[1] == '+' ? 2 : 1), end, exponent);

    std::string digits(1, '0');  // a place for the carry
    for (const char* c = text; c != exponentAt; ++c) {
        if (*c != '.') digits += *c;
    }
    int whole = exponent + 2;  // digits before the point, the carry's place included
    if (whole < 1) {
        digits.insert(0, static_cast<std::size_t>(1 - whole), '0');
        whole = 1;
    }
    const std::size_t length = static_cast<std::size_t>(whole + decimals);
    const bool up = length < digits.size() && digits[length] >= '5';
    digits.resize(length, '0');
    if (up) {
        std::size_t at = length;
        while (digits[--at] == '9') digits[at] = '0';
        ++digits[at];
    }
    Digits result{digits.substr(0, static_cast<std::size_t>(whole)),
                  digits.substr(static_cast<std::size_t>(whole))};
    result.Whole.erase(0, std::min(result.Whole.find_first_not_of('0'), result.Whole.size()));
    return result;
}

// What the places of a section ask for.
struct NumberLayout {
    int WholePlaces = 0;
    int Decimals = 0;
    bool Grouped = false;  // a comma between places of the whole part
    double Factor = 1;     // per cent signs, and commas behind the last place

    explicit NumberLayout(const Section& section) {
        bool fraction = false;
        int commas = 0;
        for (const Token& token : section.Tokens) {
            switch (token.Kind) {
                case Part::Digit:
                    ++(fraction ? Decimals : WholePlaces);
                    Grouped = Grouped || commas > 0;
                    commas = 0;
                    break;
                case Part::Comma:
                    if (WholePlaces > 0) ++commas;
                    break;
                case Part::Point:
                    Scale(commas);
                    fraction = true;
                    break;
                case Part::Percent:
                    Factor *= 100;
                    break;
                default:
                    break;
            }
        }
        Scale(commas);
    }

  private:
    void Scale(int& commas) {
        for (; commas > 0; --commas) Factor /= 1000;
    }
};

// What every kind of section may hold: a character, or the place of the filling.
void AddCharacter(FormattedText& result, const Token& token) {
    if (token.Kind == Part::Fill) {
        result.FillAt = static_cast<int>(result.Text.size());
    } else {
        result.Text += token.Character;
    }
}

class NumberWriter {
  public:
    NumberWriter(const Section& section, const NumberLayout& layout, const Digits& digits)
        : layout_(layout), digits_(digits) {
        result_.Color = section.Color;
        for (const Token& token : section.Tokens) Write(token);
    }
    FormattedText Result() { return std::move(result_); }

  private:
    void Write(const Token& token) {
        std::string& text = result_.Text;
        switch (token.Kind) {
            case Part::Literal:
            case Part::Percent:
            case Part::Fill:
                AddCharacter(result_, token);
                break;
            case Part::Point:
                if (layout_.WholePlaces == 0) text += digits_.Whole;
                fraction_ = true;
                text += '.';
                break;
            case Part::Digit:
                fraction_ ? WriteDecimal(token.Character) : WriteWhole(token.Character);
                break;
            default:
                break;
        }
    }

    // The first place takes all digits that have none of their own.
    void WriteWhole(char place) {
        const int length = static_cast<int>(digits_.Whole.size());
        int position = layout_.WholePlaces - ++places_;  // counted from the point
        if (places_ == 1) {
            for (int extra = length - 1; extra > position; --extra) WriteWholeDigit(extra);
        }
        if (position < length) {
            WriteWholeDigit(position);
        } else if (place != '#') {
            result_.Text += place == '0' ? '0' : ' ';
            if (place == '0') Group(position);
        }
    }
    void WriteWholeDigit(int position) {
        result_.Text +=
            digits_.Whole[digits_.Whole.size() - 1 - static_cast<std::size_t>(position)];
        Group(position);
    }
    void Group(int position) {
        if (layout_.Grouped && position > 0 && position % 3 == 0) result_.Text += ',';
    }

    void WriteDecimal(char place) {
        const std::string& fraction = digits_.Fraction;
        const bool needed =
            place == '0' || fraction.find_first_not_of('0', decimal_) != std::string::npos;
        if (needed) {
            result_.Text += fraction[decimal_];
        } else if (place == '?') {
            result_.Text += ' ';
        }
        ++decimal_;
    }

    const NumberLayout& layout_;
    const Digits& digits_;
    FormattedText result_;
    int places_ = 0;
    std::size_t decimal_ = 0;
    bool fraction_ = false;
};

std::string Padded(int number, int count) {
    std::string text = std::to_string(number);
    if (count > 1 && text.size() < 2) text.insert(text.begin(), '0');
    return text;
}

struct Moment {
    std::chrono::year_month_day Day;
    unsigned Weekday;
    int Hour, Minute, Second;
};

// Spreadsheets count a 29 February 1900 that never was; days before it are one off.
std::optional<Moment> MomentOf(double serial) {
    constexpr double kLastDay = 2958466;  // 1 January 10000
    if (serial < 0 || serial >= kLastDay) return {};
    const long long seconds = std::llround(serial * 86400);
    const int days = static_cast<int>(seconds / 86400);
    const int rest = static_cast<int>(seconds % 86400);
    using namespace std::chrono;
    const sys_days day = sys_days{year{1899} / 12 / 30} + std::chrono::days{days + (days < 60)};
    return Moment{year_month_day{day}, weekday{day}.c_encoding(), rest / 3600, rest / 60 % 60,
                  rest % 60};
}

// An "m" behind hours or before seconds means minutes.
bool MeansMinutes(const std::vector<Token>& tokens, std::size_t at) {
    for (std::size_t i = at; i-- > 0;) {
        if (tokens[i].Kind == Part::Date) {
            if (tokens[i].Character == 'h') return true;
            break;
        }
    }
    for (std::size_t i = at + 1; i < tokens.size(); ++i) {
        if (tokens[i].Kind == Part::Date) return tokens[i].Character == 's';
    }
    return false;
}

std::string DatePart(const Token& token, const Moment& moment, bool minutes, bool halfDays) {
    const unsigned month = static_cast<unsigned>(moment.Day.month()) - 1;
    const int year = static_cast<int>(moment.Day.year());
    switch (token.Character) {
        case 'y':
            return token.Count > 2 ? std::to_string(year) : Padded(year % 100, 2);
        case 'm':
            if (minutes) return Padded(moment.Minute, token.Count);
            if (token.Count == 3) return std::string(kMonths[month].substr(0, 3));
            if (token.Count > 3) return std::string(kMonths[month]);
            return Padded(static_cast<int>(month) + 1, token.Count);
        case 'd':
            if (token.Count == 3) return std::string(kWeekdays[moment.Weekday].substr(0, 3));
            if (token.Count > 3) return std::string(kWeekdays[moment.Weekday]);
            return Padded(static_cast<int>(static_cast<unsigned>(moment.Day.day())), token.Count);
        case 'h':
            return Padded(halfDays ? (moment.Hour + 11) % 12 + 1 : moment.Hour, token.Count);
        case 's':
            return Padded(moment.Second, token.Count);
        default:
            return moment.Hour < 12 ? "AM" : "PM";
    }
}

std::optional<FormattedText> FormatDate(double value, const Section& section) {
    const std::optional<Moment> moment = MomentOf(value);
    if (!moment) return {};
    bool halfDays = false;
    for (const Token& token : section.Tokens) {
        halfDays = halfDays || (token.Kind == Part::Date && token.Character == 'a');
    }
    FormattedText result;
    result.Color = section.Color;
    for (std::size_t i = 0; i < section.Tokens.size(); ++i) {
        const Token& token = section.Tokens[i];
        if (token.Kind == Part::Date) {
            result.Text += DatePart(token, *moment, MeansMinutes(section.Tokens, i), halfDays);
        } else {
            AddCharacter(result, token);
        }
    }
    return result;
}

FormattedText Plain(std::string text) {
    FormattedText result;
    result.Text = std::move(text);
    return result;
}

// The number in its general form, among the characters that the section puts around it. A section
// for negative numbers has a sign of its own.
FormattedText FormatGeneral(double value, const Section& section, bool signs) {
    const auto isGeneral = [](const Token& token) {
        return token.Kind == Part::General || token.Kind == Part::Text;
    };
    const bool isKnown =
        std::ranges::any_of(section.Tokens, isGeneral) &&
        std::ranges::all_of(section.Tokens, [&](const Token& token) {
            return isGeneral(token) || token.Kind == Part::Literal || token.Kind == Part::Fill;
        });
    FormattedText result = Plain(isKnown ? "" : GeneralText(value));
    result.Color = section.Color;
    if (!isKnown) return result;
    if (value < 0 && !signs) result.Text = "-";
    for (const Token& token : section.Tokens) {
        if (isGeneral(token)) {
            result.Text += GeneralText(std::abs(value));
        } else {
            AddCharacter(result, token);
        }
    }
    return result;
}

}  // namespace

FormattedText FormatNumber(double value, std::string_view picture) {
    if (picture.empty() || picture == "General") return Plain(GeneralText(value));
    const std::vector<Section> sections = PictureReader(picture).Sections();
    std::size_t chosen = value < 0 && sections.size() > 1 ? 1 : 0;
    if (value == 0 && sections.size() > 2) chosen = 2;

    if (sections[chosen].Has(Part::Date) && !sections[chosen].General) {
        return FormatDate(value, sections[chosen]).value_or(Plain(GeneralText(value)));
    }
    NumberLayout layout(sections[chosen]);
    if (!std::isfinite(value * layout.Factor)) return Plain(GeneralText(value));
    Digits digits = DigitsOf(value * layout.Factor, layout.Decimals);
    if (value < 0 && digits.IsZero() && !sections[chosen].IsGeneral()) {  // shows 0, never -0
        chosen = sections.size() > 2 ? 2 : 0;
        layout = NumberLayout(sections[chosen]);
        digits = DigitsOf(0, layout.Decimals);
        value = 0;
    }
    const Section& section = sections[chosen];
    if (section.IsGeneral()) return FormatGeneral(value, section, chosen == 1);
    FormattedText result = NumberWriter(section, layout, digits).Result();
    if (value < 0 && chosen == 0) {
        result.Text.insert(0, "-");
        if (result.FillAt > 0) ++result.FillAt;
    }
    return result;
}

bool IsDatePicture(std::string_view picture) {
    const Section section = PictureReader(picture).Sections().front();
    return section.Has(Part::Date) && !section.General;
}

FormattedText FormatText(std::string_view text, std::string_view picture) {
    if (picture.find('@') == std::string_view::npos) return Plain(std::string(text));
    const Section section = PictureReader(picture).Sections().back();
    FormattedText result;
    result.Color = section.Color;
    for (const Token& token : section.Tokens) {
        if (token.Kind == Part::Text) {
            result.Text += text;
        } else if (token.Kind != Part::General) {
            AddCharacter(result, token);
        }
    }
    return result;
}

}  // namespace zintra
