// The container that .xls files lie in: a small file system of sectors, with named streams.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zintra {

// A container with one stream.
std::string WriteCompoundFile(std::string_view name, std::string_view stream);

// Refers to the content and keeps no copy. Whatever is wrong with the file raises BadFileContent;
// memory taken stays within a few times the size of the file.
class CompoundFile {
  public:
    static bool IsOne(std::string_view content);  // by its first bytes

    explicit CompoundFile(std::string_view content);

    bool Holds(std::string_view name) const;  // a stream or a folder, in whatever folder
    std::optional<std::string> Stream(std::string_view name) const;

  private:
    struct Entry {
        std::string Name;
        std::uint8_t Type;
        std::uint32_t Start;
        std::uint32_t Size;
    };

    std::string_view Sector(std::uint32_t sector) const;
    std::string ReadChain(std::uint32_t start) const;
    std::string ReadSmallStream(const Entry& entry) const;
    void ReadSectorTable(std::string_view header);
    void ReadFolder(std::uint32_t start);

    std::string_view content_;
    std::size_t sectorSize_ = 0;
    std::vector<std::uint32_t> next_;  // the sector that follows each sector
    std::uint32_t smallTableStart_ = 0;
    std::vector<Entry> entries_;
};

}  // namespace zintra
