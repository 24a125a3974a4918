// Binary files in memory: little-endian numbers and counted strings (an Int16
// length, then the characters). A read past the end raises PastEndOfFile.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

#include "platform/error.h"

namespace zintra {

// Number and Append copy raw bytes without swapping them, which gives the little-endian layout
// only on a machine of that order.
static_assert(std::endian::native == std::endian::little, "files are read as they lie in memory");

class ByteReader {
  public:
    explicit ByteReader(std::string_view bytes) : bytes_(bytes) {}

    std::int16_t Int16() { return Number<std::int16_t>(); }
    std::int32_t Int32() { return Number<std::int32_t>(); }
    float Single() { return Number<float>(); }
    double Double() { return Number<double>(); }

    // Every read passes through here, so this is the one check against the end. The result points
    // into the caller's buffer, which has to outlive both the reader and the view. A refused read
    // leaves the position where it was.
    std::string_view Bytes(std::size_t count) {
        if (count > Remaining()) {
            throw RuntimeError(ErrorNumber::PastEndOfFile, "Input past end of file");
        }
        const std::string_view result = bytes_.substr(position_, count);
        position_ += count;
        return result;
    }
    // The length has been consumed by the time a negative value or a text that is too short raises
    // its error, so the position then stands two bytes further on.
    std::string CountedString() {
        const int length = Int16();
        if (length < 0) {
            throw RuntimeError(ErrorNumber::BadFileContent, "Negative length of a text");
        }
        return std::string(Bytes(static_cast<std::size_t>(length)));
    }

    std::size_t Position() const { return position_; }
    std::size_t Remaining() const { return bytes_.size() - position_; }
    // The end itself is a valid place: nothing remains there, and the next read of a number raises
    // PastEndOfFile.
    void Seek(std::size_t position) {
        if (position > bytes_.size()) {
            throw RuntimeError(ErrorNumber::PastEndOfFile, "Input past end of file");
        }
        position_ = position;
    }

  private:
    template <typename T>
    T Number() {
        T value;
        // Copied rather than cast, since a number may start at any offset and needn't be aligned
        // for its type.
        std::memcpy(&value, Bytes(sizeof value).data(), sizeof value);
        return value;
    }

    std::string_view bytes_;
    std::size_t position_ = 0;
};

class ByteWriter {
  public:
    // A number outside the range of its width raises Overflow: nothing is cut silently.
    void Int16(long value) { Whole<std::int16_t>(value); }
    void Int32(long value) { Whole<std::int32_t>(value); }
    void Single(float value) { Append(&value, sizeof value); }
    void Double(double value) { Append(&value, sizeof value); }
    void Bytes(std::string_view bytes) { bytes_.append(bytes); }
    void CountedString(std::string_view text) {
        // The length goes first and is checked, so a text of more than 32767 bytes raises Overflow
        // before any of it is written.
        Int16(static_cast<long>(text.size()));
        Bytes(text);
    }

    const std::string& Content() const { return bytes_; }
    std::string& Content() { return bytes_; }

  private:
    template <typename T>
    void Whole(long value) {
        // Narrowing and comparing shows any loss: 40000 as an Int16 becomes -25536, which differs,
        // so nothing is appended.
        const T narrow = static_cast<T>(value);
        if (narrow != value) {
            throw RuntimeError(ErrorNumber::Overflow, "Overflow: " + std::to_string(value) +
                                                          " doesn't fit its place in the file");
        }
        Append(&narrow, sizeof narrow);
    }
    void Append(const void* data, std::size_t size) {
        bytes_.append(static_cast<const char*>(data), size);
    }

    std::string bytes_;
};

}  // namespace zintra
