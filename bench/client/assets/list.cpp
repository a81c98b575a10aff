/*
 * Measures reading a 16 MB file from an enciphered zip bundle, and loading a list of 50,000
 * assets, each against a bare equivalent. A Bundle packs and enciphers its content once, then
 * reads it either through BundleFiles or through pread, OpenSSL and libdeflate, into buffers
 * allocated beforehand. One content is noise and the other is repetitive script, so that deflating
 * matters only for the second. The verdicts are gathered in one flag, so a missed aim does not
 * keep later comparisons from running.
 */
#include "client/assets/list/AssetList.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/assets/manager/Native.h"
#include "engine/assets/BundleFiles.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Console.h"
#include "engine/core/Files.h"
#include "support/Compare.h"

#include <cstdlib>
#include <fcntl.h>
#include <libdeflate.h>
#include <openssl/evp.h>
#include <random>
#include <unistd.h>

using namespace Engine;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::AssetManager::ResourceProvider::AssetList;

namespace
{
// Both are in bytes: 16 MiB of content, and 64 KiB for each bare read.
constexpr size_t SIZE = 16 << 20, PIECE = 64 << 10;

/// A bundle of one large file, read by us and by bare calls.
class Bundle
{
public:
    explicit Bundle(const Bytes &aContent) : mTarget(aContent.size()), mPacked(aContent.size())
    {
        ZipWriter archive;
        archive.Add("Assets/large.txt", aContent);
        const Bytes clear = archive.Finish();
        Bytes coded(clear.size() + 16);
        const Entry<decltype(Encrypt_SetKey)> setKey{"native", "Encrypt_SetKey"};
        const Entry<decltype(Encrypt_File)> encipher{"native", "Encrypt_File"};
        setKey(1);
        encipher(clear.data(), int64_t(clear.size()), coded.data());
        Files::Write(mPath, coded);

        const auto stream = std::make_shared<BundleFileStream>();
        // Opening has to succeed here, since all later reads of Ours go through this stream.
        if (!stream->OpenFile(mPath, true, false, false)) std::abort();
        mFiles = std::make_unique<BundleFiles>(stream);
        mPackedSize = clear.size() - 100; // but for the archive's own records
        mFile = open(mPath.c_str(), O_RDONLY | O_CLOEXEC);
        const uint8_t key[16] = {1};
        // In counter mode enciphering and deciphering are the same operation, an XOR with a key
        // stream, so encrypt calls can measure the cost of deciphering. The context is set up once
        // and simply goes on from round to round.
        EVP_EncryptInit_ex(mCipher, EVP_aes_128_ctr(), nullptr, key, key);
    }
    ~Bundle()
    {
        close(mFile);
        EVP_CIPHER_CTX_free(mCipher);
        libdeflate_free_decompressor(mInflater);
        std::filesystem::remove(mPath);
    }
    // A copy would close the file and free the cipher and the inflater a second time.
    Bundle(const Bundle &) = delete;

    void Ours() { mFiles->Read("Assets/large.txt", mTarget); }

    /// Reads and deciphers as many bytes.
    void Decipher(Bytes &aTarget)
    {
        for (size_t place = 0; place < mPackedSize; place += PIECE)
        {
            // The last piece may be shorter: 100,000 bytes would be read as 65,536 and then
            // 34,464.
            const size_t count = std::min(PIECE, mPackedSize - place);
            int done = 0;
            if (pread(mFile, aTarget.data() + place, count, long(place)) != long(count)) std::abort();
            // Counter mode gives as many bytes as it takes, so a piece can be worked on in place.
            EVP_EncryptUpdate(mCipher, aTarget.data() + place, &done, aTarget.data() + place, int(count));
        }
    }
    void Decipher() { Decipher(mTarget); }
    /// What they would unfold to is not theirs, so the same content is inflated from a copy.
    void DecipherAndInflate(const Bytes &aDeflated)
    {
        Decipher(mPacked);
        // Without a place to put the actual size, libdeflate succeeds only if the output fills the
        // target exactly. So the deflated bytes must come from content as long as the one this
        // bundle was made with.
        if (libdeflate_deflate_decompress(mInflater, aDeflated.data(), aDeflated.size(), mTarget.data(), mTarget.size(),
                                          nullptr) != LIBDEFLATE_SUCCESS)
            std::abort();
    }

private:
    const std::filesystem::path mPath =
        std::filesystem::temp_directory_path() / ("bench-bundle-" + std::to_string(getpid()));
    Bytes mTarget, mPacked;
    size_t mPackedSize = 0;
    std::unique_ptr<BundleFiles> mFiles;
    int mFile = -1;
    EVP_CIPHER_CTX *mCipher = EVP_CIPHER_CTX_new();
    libdeflate_decompressor *mInflater = libdeflate_alloc_decompressor();
};

Bytes Deflated(const Bytes &aContent)
{
    Bytes packed(aContent.size());
    libdeflate_compressor *deflater = libdeflate_alloc_compressor(12);
    // The size given back cuts the buffer to what was written. It would be 0 if the result did not
    // fit into as many bytes as the content has, so this is for content that shrinks.
    packed.resize(
        libdeflate_deflate_compress(deflater, aContent.data(), aContent.size(), packed.data(), packed.size()));
    libdeflate_free_compressor(deflater);
    return packed;
}

/// As large games have them: 50,000 assets in 2,000 bundles.
std::string LargeList()
{
    std::string text = "1.0.0\n;Bundle\n";
    for (int i = 0; i < 2000; ++i)
    {
        const std::string number = std::to_string(i);
        // Every bundle also gets the number of the one seven places on, wrapping round at the end:
        // 1,995 gets 2.
        text += "+assets_gameresources_ui_page" + number + ".0123456789abcdef0123456789abcdef.ab 123456 " +
                std::to_string((i + 7) % 2000) + "\nAssets/GameResources/UI/Pages/Page" + number + "\n";
        for (int asset = 0; asset < 25; ++asset) text += "Tile_" + std::to_string(asset) + ".png\n";
    }
    return text;
}
}

int main()
{
    // A fixed seed gives the same noise and the same script in every run, so that results can be
    // compared.
    std::mt19937 random(1);
    Bytes noise(SIZE), script;
    for (uint8_t &byte : noise) byte = uint8_t(random());
    // Whole lines are added, so the script can end slightly above SIZE. Bundle takes its buffer
    // size from the content itself and not from SIZE.
    while (script.size() < SIZE)
    {
        const std::string line = "local ship" + std::to_string(random() % 1000) + " = fleet[" +
                                 std::to_string(random() % 5000) + "] + " + std::to_string(random() % 100) + "\n";
        script.insert(script.end(), line.begin(), line.end());
    }
    Bundle stored(noise), deflated(script);
    const Bytes packed = Deflated(script);
    constexpr double MB = double(SIZE) / (1 << 20);
    bool reached = Compare({"a MB of a stored bundle file", [&] { stored.Ours(); }, "read and deciphered by itself",
                            [&] { stored.Decipher(); }, 1.25, MB});
    reached &= Compare({"a MB of a deflated bundle file", [&] { deflated.Ours(); }, "deciphered and inflated by itself",
                        [&] { deflated.DecipherAndInflate(packed); }, 1.18, MB});

    const std::string text = LargeList();
    const auto load = [&]
    {
        // A new list for each round, so that nothing read in an earlier one can shorten the work.
        AssetList list;
        if (!list.Init(text) || !list.Load()) std::abort();
    };
    const auto split = [&]
    {
        std::unordered_map<std::string, size_t> lines;
        // The value is the place where the line starts. A repeated line keeps its first place, so
        // the tile names shared by all bundles count once: 54,002 lines give 4,027 keys. Every
        // line must end in a line break to be found, as LargeList sees to.
        for (size_t place = 0, end; (end = text.find('\n', place)) != text.npos; place = end + 1)
            lines.emplace(text.substr(place, end - place), place);
        Keep(lines.size());
    };
    reached &= Compare({"a list of 50,000 assets", load, "its lines put into a map", split, 2, 1});
    return reached ? EXIT_SUCCESS : EXIT_FAILURE;
}
