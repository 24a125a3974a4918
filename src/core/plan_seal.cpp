#include "core/plan_seal.h"

#include "core/plan_format.h"
#include "platform/bytes.h"

namespace zintra {

namespace {

constexpr std::size_t kVersionAt = 2;
constexpr std::size_t kSealAt = 70;

constexpr std::size_t kSealEnd = kSealAt + sizeof(Seal);

constexpr std::uint64_t kStart = 0xCBF29CE484222325;

// FNV-1a: each byte changes all that follows, so that no single damage goes unseen.
std::uint64_t AddToChecksum(std::uint64_t sum, std::string_view bytes) {
    constexpr std::uint64_t kPrime = 0x100000001B3;
    for (const char byte : bytes) sum = (sum ^ static_cast<unsigned char>(byte)) * kPrime;
    return sum;
}

Seal SealOf(std::string_view content) {
    const std::uint64_t head = AddToChecksum(kStart, content.substr(0, kSealAt));
    return {content.size(), AddToChecksum(head, content.substr(kSealEnd))};
}

Seal ReadSeal(std::string_view content, std::size_t at) {
    Seal seal;
    std::memcpy(&seal, content.data() + at, sizeof seal);
    return seal;
}

}  // namespace

Seal ContentSeal(std::string_view content) {
    return {content.size(), AddToChecksum(kStart, content)};
}

void SealPlanFile(std::string& content) {
    const Seal seal = SealOf(content);
    std::memcpy(content.data() + kSealAt, &seal, sizeof seal);
}

bool IsPlanFileWhole(std::string_view content) {
    if (content.size() < kSealEnd) return false;
    const Seal seal = ReadSeal(content, kSealAt);
    if (seal == Seal()) {  // never written, or lost
        ByteReader version(content.substr(kVersionAt));
        return version.Single() < PlanFormat::FirstSealedVersion;
    }
    return seal.Length >= kSealEnd && seal.Length <= content.size() &&
           seal == SealOf(content.substr(0, seal.Length));
}

void NameOrigin(std::string& copy, std::string_view planFile) {
    const Seal origin = ContentSeal(planFile);
    copy.append(reinterpret_cast<const char*>(&origin), sizeof origin);
}

bool GoesOnFrom(std::string_view copy, std::string_view planFile) {
    if (copy.size() < kSealEnd || copy.size() != ReadSeal(copy, kSealAt).Length + sizeof(Seal)) {
        return true;
    }
    return ReadSeal(copy, copy.size() - sizeof(Seal)) == ContentSeal(planFile);
}

}  // namespace zintra
