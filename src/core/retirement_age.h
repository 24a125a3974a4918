// The age at which Social Security pays a retired person the full benefit.
#pragma once

namespace zintra {

double NormalRetirementAge(int birthYear);  // in years, with months as fractions

}  // namespace zintra
