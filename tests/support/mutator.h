// Damages a file on purpose: cuts, moved blocks, flipped bits, numbers at the edge of their
// range. The same seed damages in the same way, so that a failure can be repeated.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <random>
#include <string>
#include <string_view>

namespace zintra {

class Mutator {
  public:
    explicit Mutator(std::uint64_t seed) : random_(seed) {}

    // One to four damages. A large file is mostly payload: `head` is the part at its beginning
    // that half of the damages go to.
    std::string Damage(std::string_view file, std::size_t head = 0) {
        std::string damaged(file);
        head_ = head;
        for (std::size_t count = 1 + Below(4); count > 0; --count) DamageOnce(damaged);
        return damaged;
    }

    // A number below the limit; 0 for a limit of 0.
    std::size_t Below(std::size_t limit) { return limit == 0 ? 0 : random_() % limit; }

  private:
    void DamageOnce(std::string& file) {
        const std::size_t at = Place(file);
        const std::size_t length = std::min(file.size() - at, std::size_t{1} << Below(9));
        switch (Below(8)) {
            case 0:
                file.resize(at);
                break;
            case 1:
                file.erase(at, length);
                break;
            case 2:
                file.insert(Place(file), file.substr(at, length));
                break;
            case 3:
                for (std::size_t i = 0; i < length; ++i)
                    file.insert(at, 1, static_cast<char>(random_()));
                break;
            case 4:
                if (at < file.size()) file[at] = static_cast<char>(file[at] ^ (1 << Below(8)));
                break;
            default:
                WriteNumber(file, at);
                break;
        }
    }

    void WriteNumber(std::string& file, std::size_t at) {
        constexpr std::array<std::int64_t, 16> edges{
            0,   1,   -1,  2,   5,         100,       101,       255,
            256, 360, 361, 645, INT16_MAX, INT16_MIN, INT32_MAX, INT32_MIN};
        const std::int64_t number = edges[Below(edges.size())];
        const std::size_t width = std::size_t{1} << Below(4);
        for (std::size_t i = 0; i < width && at + i < file.size(); ++i) {
            file[at + i] = static_cast<char>(number >> (8 * i));
        }
    }

    std::size_t Place(const std::string& file) {
        const bool inHead = head_ > 0 && Below(2) == 0;
        return Below(inHead ? std::min(head_, file.size()) : file.size());
    }

    std::mt19937_64 random_;
    std::size_t head_ = 0;
};

}  // namespace zintra
