// Finds the set line of a profile, line and DSI: one flat table with linear probing, so that a
// lookup costs the same in a plan of thousands of sets as in a small one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace zintra {

class SetLineIndex {
  public:
    static constexpr int LastDsi = 32767;  // plan files hold a DSI in 16 bits

    int Find(int profile, int line, int dsi) const {  // 0 when there is none
        if (dsi <= 0 || dsi > LastDsi) return 0;
        const std::uint32_t key = Key(profile, line, dsi);
        for (std::size_t slot = Home(key);; slot = Next(slot)) {
            if (slots_[slot].Key == key) return slots_[slot].SetLine;
            if (slots_[slot].Key == 0) return 0;
        }
    }

    void Add(int profile, int line, int dsi, int setLine) {
        if (2 * ++count_ > slots_.size()) Grow();
        Place({Key(profile, line, dsi), setLine});
    }

    void Remove(int profile, int line, int dsi) {
        const std::uint32_t key = Key(profile, line, dsi);
        std::size_t gap = Home(key);
        while (slots_[gap].Key != key) {
            if (slots_[gap].Key == 0) return;
            gap = Next(gap);
        }
        --count_;
        // Entries that were pushed past the gap move up, so that no search ends before them.
        for (std::size_t slot = Next(gap); slots_[slot].Key != 0; slot = Next(slot)) {
            const std::size_t wished = Distance(Home(slots_[slot].Key), slot);
            if (wished < Distance(gap, slot)) continue;
            slots_[gap] = slots_[slot];
            gap = slot;
        }
        slots_[gap] = {};
    }

    void Clear() { *this = SetLineIndex(); }

  private:
    struct Slot {
        std::uint32_t Key = 0;  // 0 marks a free slot: no DSI is 0
        std::int32_t SetLine = 0;
    };

    static std::uint32_t Key(int profile, int line, int dsi) {
        return static_cast<std::uint32_t>(dsi << 12 | profile << 9 | line);
    }
    std::size_t Home(std::uint32_t key) const { return (key * 0x9E3779B1U) >> shift_; }
    std::size_t Next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }
    std::size_t Distance(std::size_t from, std::size_t to) const {
        return (to - from) & (slots_.size() - 1);
    }
    void Place(Slot entry) {
        std::size_t slot = Home(entry.Key);
        while (slots_[slot].Key != 0) slot = Next(slot);
        slots_[slot] = entry;
    }
    void Grow() {
        const std::vector<Slot> before = std::move(slots_);
        slots_.assign(2 * before.size(), {});
        --shift_;
        for (const Slot& entry : before) {
            if (entry.Key != 0) Place(entry);
        }
    }

    static constexpr int FirstBits = 10;
    std::vector<Slot> slots_ = std::vector<Slot>(std::size_t{1} << FirstBits);
    int shift_ = 32 - FirstBits;
    std::size_t count_ = 0;
};

}  // namespace zintra
