#include "engine/core/FunctionNames.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <link.h>
#include <memory>
#include <span>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Engine
{
namespace
{
/// The program's own names lie in its file, in the table that the linker leaves there for debuggers. To export them
/// instead would make the program larger by a quarter, and slower to start.
class ProgramFile
{
public:
    ProgramFile()
    {
        const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
        struct stat status;
        if (file < 0) return;
        void *content =
            fstat(file, &status) ? MAP_FAILED : mmap(nullptr, status.st_size, PROT_READ, MAP_SHARED, file, 0);
        close(file);
        if (content == MAP_FAILED) return;

        mContent = static_cast<const char *>(content);
        const auto &header = *At<ElfW(Ehdr)>(0);
        const std::span sections(At<ElfW(Shdr)>(header.e_shoff), header.e_shnum);
        for (const auto &section : sections)
            if (section.sh_type == SHT_SYMTAB)
            {
                mSymbols = {At<ElfW(Sym)>(section.sh_offset), section.sh_size / sizeof(ElfW(Sym))};
                mNames = At<char>(sections[section.sh_link].sh_offset);
            }
    }

    /// Of the function at that address, as the file counts them.
    std::string Find(uintptr_t aAddress) const
    {
        for (const auto &symbol : mSymbols)
            if (ELF64_ST_TYPE(symbol.st_info) == STT_FUNC && aAddress - symbol.st_value < symbol.st_size)
                return mNames + symbol.st_name;
        return {};
    }

private:
    template <class T>
    const T *At(size_t aOffset) const
    {
        return reinterpret_cast<const T *>(mContent + aOffset);
    }

    const char *mContent = nullptr;
    std::span<const ElfW(Sym)> mSymbols;
    const char *mNames = nullptr;
};

std::string SymbolAt(void *aPlace)
{
    Dl_info place;
    link_map *file = nullptr;
    if (!dladdr1(aPlace, &place, reinterpret_cast<void **>(&file), RTLD_DL_LINKMAP)) return {};
    if (place.dli_sname) return place.dli_sname;
    if (*file->l_name) return {}; // a library
    static const ProgramFile program;
    const std::string name = program.Find(reinterpret_cast<uintptr_t>(aPlace) - file->l_addr);
    return name.substr(0, name.find('.')); // without the mark of a part that the compiler has split off
}
}

std::string ReadableName(const std::string &aSymbol)
{
    int status = 0;
    const std::unique_ptr<char, void (*)(void *)> readable(
        abi::__cxa_demangle(aSymbol.c_str(), nullptr, nullptr, &status), std::free);
    return readable ? readable.get() : aSymbol;
}

std::string FunctionNameAt(void *aPlace)
{
    constexpr std::pair<std::string_view, const char *> BRIEF[] = {
        {"std::__cxx11::basic_string<char, std::char_traits<char>, std::allocator<char> >", "std::string"},
        {"std::basic_string_view<char, std::char_traits<char> >", "std::string_view"}};
    std::string name = ReadableName(SymbolAt(aPlace));
    for (const auto &[whole, brief] : BRIEF)
        for (size_t at; (at = name.find(whole)) != name.npos;) name.replace(at, whole.size(), brief);
    return name;
}
}
