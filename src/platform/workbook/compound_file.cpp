#include "platform/workbook/compound_file.h"

#include <gsf/gsf-infile-msole.h>
#include <gsf/gsf-input-memory.h>
#include <gsf/gsf-outfile-msole.h>
#include <gsf/gsf-output-memory.h>

#include "platform/error.h"
#include "platform/text.h"

namespace zintra {

namespace {

constexpr std::string_view kMark("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);

struct Release {
    void operator()(gpointer object) const { g_object_unref(object); }
};
template <class Type>
using Owned = std::unique_ptr<Type, Release>;

[[noreturn]] void Refuse() {
    throw RuntimeError(ErrorNumber::BadFileContent, "The workbook file is damaged");
}

const guint8* Bytes(std::string_view text) {
    return reinterpret_cast<const guint8*>(text.data());
}

}  // namespace

std::string WriteCompoundFile(std::string_view name, std::string_view stream) {
    const Owned<GsfOutput> memory(gsf_output_memory_new());
    const Owned<GsfOutfile> container(gsf_outfile_msole_new(memory.get()));
    const Owned<GsfOutput> inside(
        gsf_outfile_new_child(container.get(), std::string(name).c_str(), FALSE));
    const bool written = gsf_output_write(inside.get(), stream.size(), Bytes(stream)) &&
                         gsf_output_close(inside.get()) &&
                         gsf_output_close(GSF_OUTPUT(container.get()));
    if (!written) throw RuntimeError(ErrorNumber::DeviceIo, "The workbook could not be made");
    auto* result = GSF_OUTPUT_MEMORY(memory.get());
    return {reinterpret_cast<const char*>(gsf_output_memory_get_bytes(result)),
            static_cast<std::size_t>(gsf_output_size(memory.get()))};
}

struct CompoundFile::Library {
    Owned<GsfInput> Content;
    Owned<GsfInfile> Folder;

    // The number of an entry, or -1.
    int Find(std::string_view name) const {
        for (int i = 0; i < gsf_infile_num_children(Folder.get()); ++i) {
            const char* entry = gsf_infile_name_by_index(Folder.get(), i);
            if (entry != nullptr && SameText(entry, name)) return i;
        }
        return -1;
    }
};

bool CompoundFile::IsOne(std::string_view content) {
    return content.starts_with(kMark);
}

CompoundFile::CompoundFile(std::string_view content) : library_(std::make_unique<Library>()) {
    if (!IsOne(content)) Refuse();
    library_->Content.reset(
        gsf_input_memory_new(Bytes(content), static_cast<gsf_off_t>(content.size()), FALSE));
    library_->Folder.reset(gsf_infile_msole_new(library_->Content.get(), nullptr));
    if (!library_->Folder) Refuse();
}

CompoundFile::~CompoundFile() = default;

bool CompoundFile::Holds(std::string_view name) const {
    return library_->Find(name) >= 0;
}

std::optional<std::string> CompoundFile::Stream(std::string_view name) const {
    const int entry = library_->Find(name);
    if (entry < 0) return {};
    const Owned<GsfInput> stream(gsf_infile_child_by_index(library_->Folder.get(), entry));
    if (!stream) Refuse();
    const auto size = static_cast<std::size_t>(gsf_input_size(stream.get()));
    if (size > static_cast<std::size_t>(gsf_input_size(library_->Content.get()))) Refuse();
    std::string bytes(size, '\0');
    if (size > 0 &&
        gsf_input_read(stream.get(), size, reinterpret_cast<guint8*>(bytes.data())) == nullptr) {
        Refuse();
    }
    return bytes;
}

}  // namespace zintra
