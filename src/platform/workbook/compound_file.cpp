#include "platform/workbook/compound_file.h"

#include <algorithm>
#include <cstring>

#include "platform/bytes.h"
#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr std::string_view kMark("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
constexpr std::size_t kSector = 512;  // of files that we write
constexpr std::size_t kHeaderSize = 512;
constexpr std::size_t kNumbersInSector = kSector / 4;
constexpr std::size_t kEntrySize = 128;
// Smaller streams lie in sectors of 64 bytes within a stream of their own.
constexpr std::size_t kSmallStream = 4096;
constexpr std::size_t kSmallSector = 64;
// The header lists so many sectors of the sector table; further ones are listed in a chain.
constexpr std::size_t kListedInHeader = 109;

constexpr std::int32_t kTableSector = -3;
constexpr std::int32_t kListSector = -4;
constexpr std::int32_t kEndOfChain = -2;
constexpr std::int32_t kFree = -1;

constexpr std::uint8_t kStreamEntry = 2;
constexpr std::uint8_t kRootEntry = 5;

[[noreturn]] void Refuse() {
    throw RuntimeError(ErrorNumber::BadFileContent, "The workbook file is damaged");
}

std::size_t SectorsFor(std::size_t size, std::size_t sector = kSector) {
    return (size + sector - 1) / sector;
}

std::uint32_t NumberAt(std::string_view bytes, std::size_t at) {
    std::uint32_t number = 0;
    if (at + sizeof number > bytes.size()) Refuse();
    std::memcpy(&number, bytes.data() + at, sizeof number);
    return number;
}

void WriteEntry(ByteWriter& out, std::string_view name, std::uint8_t type, long child, long start,
                std::size_t size) {
    for (std::size_t i = 0; i < 32; ++i) out.Int16(i < name.size() ? name[i] : 0);
    out.Int16(name.empty() ? 0 : static_cast<long>(2 * (name.size() + 1)));
    out.Int16(type | 0x100);  // a black knot of the name tree
    for (const long knot : {-1L, -1L, child}) out.Int32(knot);
    out.Bytes(std::string(36, '\0'));  // class, state and times
    out.Int32(start);
    out.Int32(static_cast<long>(size));
    out.Int32(0);
}

// Where everything lies: the stream, the folder, the sector table, the list of its further sectors.
struct Layout {
    std::size_t Stream;
    std::size_t Folder = 1;
    std::size_t Table = 1;
    std::size_t Lists = 0;

    explicit Layout(std::size_t streamSize) : Stream(SectorsFor(streamSize)) {
        // The table describes itself and its lists, too, so it may have to grow for them.
        while (Table * kNumbersInSector < Count()) {
            ++Table;
            Lists = Table <= kListedInHeader
                        ? 0
                        : SectorsFor(Table - kListedInHeader, kNumbersInSector - 1);
        }
    }
    std::size_t Count() const { return Stream + Folder + Table + Lists; }
    std::size_t TableStart() const { return Stream + Folder; }
    std::size_t ListStart() const { return TableStart() + Table; }
};

void WriteHeader(ByteWriter& out, const Layout& layout) {
    out.Bytes(kMark);
    out.Bytes(std::string(16, '\0'));
    for (const long number : {0x3E, 3, -2, 9, 6}) out.Int16(number);  // version, order, sizes
    out.Bytes(std::string(10, '\0'));
    out.Int32(static_cast<long>(layout.Table));
    out.Int32(static_cast<long>(layout.Stream));  // the folder follows the stream
    out.Int32(0);
    out.Int32(kSmallStream);
    out.Int32(kEndOfChain);
    out.Int32(0);
    out.Int32(layout.Lists == 0 ? kEndOfChain : static_cast<long>(layout.ListStart()));
    out.Int32(static_cast<long>(layout.Lists));
    for (std::size_t i = 0; i < kListedInHeader; ++i) {
        out.Int32(i < layout.Table ? static_cast<long>(layout.TableStart() + i) : kFree);
    }
}

void WriteTable(ByteWriter& out, const Layout& layout) {
    const auto chain = [&out](std::size_t start, std::size_t count) {
        for (std::size_t i = 1; i < count; ++i) out.Int32(static_cast<long>(start + i));
        out.Int32(kEndOfChain);
    };
    chain(0, layout.Stream);
    chain(layout.Stream, layout.Folder);
    for (std::size_t i = 0; i < layout.Table; ++i) out.Int32(kTableSector);
    for (std::size_t i = 0; i < layout.Lists; ++i) out.Int32(kListSector);
    for (std::size_t i = layout.Count(); i < layout.Table * kNumbersInSector; ++i) out.Int32(kFree);
}

void WriteLists(ByteWriter& out, const Layout& layout) {
    std::size_t listed = kListedInHeader;
    for (std::size_t list = 1; list <= layout.Lists; ++list) {
        for (std::size_t i = 1; i < kNumbersInSector; ++i, ++listed) {
            out.Int32(listed < layout.Table ? static_cast<long>(layout.TableStart() + listed)
                                            : kFree);
        }
        out.Int32(list < layout.Lists ? static_cast<long>(layout.ListStart() + list) : kEndOfChain);
    }
}

}  // namespace

std::string WriteCompoundFile(std::string_view name, std::string_view stream) {
    const std::size_t size = std::max(stream.size(), kSmallStream);
    const Layout layout(size);
    ByteWriter out;
    out.Content().reserve(kHeaderSize + layout.Count() * kSector);
    WriteHeader(out, layout);
    out.Bytes(stream);
    out.Content().resize(kHeaderSize + layout.Stream * kSector);
    WriteEntry(out, "Root Entry", kRootEntry, 1, kEndOfChain, 0);
    WriteEntry(out, name, kStreamEntry, -1, 0, size);
    WriteEntry(out, "", 0, -1, 0, 0);
    WriteEntry(out, "", 0, -1, 0, 0);
    WriteTable(out, layout);
    WriteLists(out, layout);
    return std::move(out.Content());
}

bool CompoundFile::IsOne(std::string_view content) {
    return content.starts_with(kMark);
}

CompoundFile::CompoundFile(std::string_view content) : content_(content) {
    if (!IsOne(content) || content.size() < kHeaderSize) Refuse();
    const std::string_view header = content.substr(0, kHeaderSize);
    const std::uint32_t shift = NumberAt(header, 30) & 0xFFFF;
    if (shift != 9 && shift != 12) Refuse();
    sectorSize_ = std::size_t{1} << shift;
    smallTableStart_ = NumberAt(header, 60);
    ReadSectorTable(header);
    ReadFolder(NumberAt(header, 48));
}

// The last sector may be cut short.
std::string_view CompoundFile::Sector(std::uint32_t sector) const {
    const std::size_t start = (std::size_t{sector} + 1) * sectorSize_;
    if (start >= content_.size()) Refuse();
    return content_.substr(start, sectorSize_);
}

void CompoundFile::ReadSectorTable(std::string_view header) {
    const std::size_t sectors = content_.size() / sectorSize_;
    const std::size_t inSector = sectorSize_ / 4;
    const std::size_t count = NumberAt(header, 44);
    if (count > sectors) Refuse();
    std::vector<std::uint32_t> table;
    for (std::size_t i = 0; i < std::min(count, kListedInHeader); ++i) {
        table.push_back(NumberAt(header, 76 + 4 * i));
    }
    std::uint32_t list = NumberAt(header, 68);
    while (table.size() < count) {  // ends: each list adds sectors, and there are no more than that
        const std::string_view further = Sector(list);
        for (std::size_t i = 0; i + 1 < inSector && table.size() < count; ++i) {
            table.push_back(NumberAt(further, 4 * i));
        }
        list = NumberAt(further, sectorSize_ - 4);
    }
    next_.reserve(count * inSector);
    for (const std::uint32_t sector : table) {
        const std::string_view numbers = Sector(sector);
        for (std::size_t at = 0; at + 4 <= numbers.size(); at += 4) {
            next_.push_back(NumberAt(numbers, at));
        }
    }
}

std::string CompoundFile::ReadChain(std::uint32_t start) const {
    std::string bytes;
    for (std::uint32_t sector = start; sector != static_cast<std::uint32_t>(kEndOfChain);) {
        // A chain that is longer than the file runs in a circle.
        if (sector >= next_.size() || bytes.size() > content_.size()) Refuse();
        bytes += Sector(sector);
        sector = next_[sector];
    }
    return bytes;
}

void CompoundFile::ReadFolder(std::uint32_t start) {
    const std::string folder = ReadChain(start);
    for (std::size_t at = 0; at + kEntrySize <= folder.size(); at += kEntrySize) {
        const std::string_view bytes = std::string_view(folder).substr(at, kEntrySize);
        Entry entry{
            {}, static_cast<std::uint8_t>(bytes[66]), NumberAt(bytes, 116), NumberAt(bytes, 120)};
        for (std::size_t i = 0; i < 64 && (bytes[i] != 0 || bytes[i + 1] != 0); i += 2) {
            entry.Name += bytes[i + 1] == 0 ? bytes[i] : '?';
        }
        if (entry.Type != 0) entries_.push_back(std::move(entry));
    }
    if (entries_.empty() || entries_.front().Type != kRootEntry) Refuse();
}

bool CompoundFile::Holds(std::string_view name) const {
    return std::any_of(entries_.begin(), entries_.end(),
                       [&](const Entry& entry) { return SameText(entry.Name, name); });
}

std::optional<std::string> CompoundFile::Stream(std::string_view name) const {
    for (const Entry& entry : entries_) {
        if (entry.Type != kStreamEntry || !SameText(entry.Name, name)) continue;
        if (entry.Size < kSmallStream) return ReadSmallStream(entry);
        std::string stream = ReadChain(entry.Start);
        if (entry.Size > stream.size()) Refuse();
        stream.resize(entry.Size);
        return stream;
    }
    return {};
}

std::string CompoundFile::ReadSmallStream(const Entry& entry) const {
    if (entry.Size == 0) return {};
    const std::string all = ReadChain(entries_.front().Start);
    const std::string table = ReadChain(smallTableStart_);
    std::string stream;
    for (std::uint32_t sector = entry.Start; stream.size() < entry.Size;) {
        const std::size_t at = sector * kSmallSector;
        if (at >= all.size()) Refuse();
        stream += std::string_view(all).substr(at, kSmallSector);
        sector = NumberAt(table, std::size_t{sector} * 4);
    }
    stream.resize(entry.Size);
    return stream;
}

}  // namespace zintra
