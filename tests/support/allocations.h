#pragma once

namespace zintra {

// How often the test program has taken memory so far.
long AllocationCount();

}  // namespace zintra
