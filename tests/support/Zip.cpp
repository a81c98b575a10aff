/*
 * Packs entries into an archive in memory, in the order of their names as the map sorts them, then
 * writes it in one go.
 */
#include "tests/support/Zip.h"

#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"

void WriteZip(const std::filesystem::path &aFile, const std::map<std::string, Engine::Bytes> &aEntries)
{
    Engine::ZipWriter archive;
    for (const auto &[name, content] : aEntries) archive.Add(name, content);
    Engine::Files::Write(aFile, archive.Finish());
}
