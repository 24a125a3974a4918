// Short forms of large amounts: 3h is 300, 12t is 12000, 1.5m is 1500000.
#pragma once

#include <string>
#include <string_view>

namespace zintra {

// Each number of an entry that such a letter follows becomes the amount.
std::string ExpandAmountSuffixes(std::string_view entry);

// "12,000" is 12000, as amounts are shown. Other commas stay, and are refused later.
std::string WithoutSeparators(std::string_view entry);

}  // namespace zintra
