// The container that .xls files lie in: a small file system with named streams.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace zintra {

// A container with one stream.
std::string WriteCompoundFile(std::string_view name, std::string_view stream);

// Refers to the content and keeps no copy. Whatever is wrong with the file raises BadFileContent.
class CompoundFile {
  public:
    static bool IsOne(std::string_view content);  // by its first bytes

    explicit CompoundFile(std::string_view content);
    ~CompoundFile();

    bool Holds(std::string_view name) const;  // a stream or a folder
    std::optional<std::string> Stream(std::string_view name) const;

  private:
    struct Library;
    std::unique_ptr<Library> library_;
};

}  // namespace zintra
