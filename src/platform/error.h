// The one kind of error that a computation, a table or a file layer raises.
#pragma once

#include <stdexcept>
#include <string>

namespace zintra {

// Numbers that planners know from the "Runtime error # " boxes.
namespace ErrorNumber {
inline constexpr int InvalidCall = 5;
inline constexpr int Overflow = 6;
inline constexpr int SubscriptOutOfRange = 9;
inline constexpr int DivisionByZero = 11;
inline constexpr int TypeMismatch = 13;
inline constexpr int BadFileName = 52;
inline constexpr int FileNotFound = 53;
inline constexpr int DeviceIo = 57;
inline constexpr int DiskFull = 61;
inline constexpr int PastEndOfFile = 62;
inline constexpr int PermissionDenied = 70;
inline constexpr int FileAccess = 75;
inline constexpr int PathNotFound = 76;
inline constexpr int BadFileContent = 321;
}  // namespace ErrorNumber

class RuntimeError : public std::runtime_error {
  public:
    RuntimeError(int number, const std::string& text) : std::runtime_error(text), number_(number) {}
    int Number() const { return number_; }

  private:
    int number_;
};

// Kept out of line so that a bounds check costs a compare and a jump.
[[noreturn]] void ThrowOutOfRange(const char* what, long index, long lower, long upper);

}  // namespace zintra
