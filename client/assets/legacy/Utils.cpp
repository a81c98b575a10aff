#include "client/assets/legacy/Utils.h"

#include "client/assets/ResourceFiles.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/ciphers/BlockCipher.h"
#include "client/ciphers/Secrets.h"
#include "client/core/Log.h"
#include "client/core/OwnPlace.h"
#include "client/files/FileUtils.h"
#include "engine/coding/Digest.h"
#include "engine/coding/Utf8.h"
#include "engine/core/AsText.h"
#include "engine/core/ByteOrderMark.h"
#include "engine/core/Console.h"
#include "protocol/Codec.h"
#include "protocol/data/manifest.pb.h"

using namespace Engine;
using Quillmark::AssetManager::BundleFileStream;
using Quillmark::Framework::FileUtils;
using Quillmark::Framework::Log;
using Quillmark::Framework::OwnPlace;
using Quillmark::Framework::AssetManager::ResourceFiles;

namespace Quillmark::Asset
{
namespace
{
struct Manifest
{
    pb::ZManifest Records;
    std::unordered_map<std::string_view, const pb::AssetInfo *> Assets;
    std::unordered_map<std::string_view, const pb::BundleInfo *> Bundles;
};
std::unique_ptr<const Manifest> manifest;

template <class Info>
const Info *Find(const std::unordered_map<std::string_view, const Info *> Manifest::*aMap, std::string_view aKey)
{
    if (!manifest) return nullptr;
    const auto found = (*manifest.*aMap).find(aKey);
    return found == (*manifest.*aMap).end() ? nullptr : found->second;
}

/// Tries the client's own file, and then the package's: a download may be damaged. The function takes a stream, or none
/// if the file can't be opened, which is logged; it tells whether that will do.
template <class F>
bool TryFiles(const std::string &aName, bool aEncrypt, F &&aTry)
{
    const auto open = [&](const std::string &aPath, bool aIsShipped)
    {
        const bool isInPack = aIsShipped && (ResourceFiles::UseABB || ResourceFiles::UseOBBSub);
        auto stream = std::make_shared<BundleFileStream>();
        return stream->OpenFile(aPath, aEncrypt, aIsShipped, isInPack) ? stream : nullptr;
    };
    const std::string own = Utils::BUNDLE_FPATH() + aName;
    return (FileUtils::IsFileExist(own, false) && aTry(open(own, false))) ||
           aTry(open(std::string(Utils::FOLDER_NAME) + "/" + aName, true));
}

std::unique_ptr<const Manifest> ReadManifest(const std::shared_ptr<BundleFileStream> &aStream)
{
    if (!aStream) throw std::runtime_error("File doesn't Exists bundles/manifest.bytes");
    Bytes bytes(size_t(aStream->Length()));
    if (bytes.empty() || aStream->Read(bytes, 0, int32_t(bytes.size())) != int32_t(bytes.size()))
        throw std::runtime_error("it is cut off");

    auto read = std::make_unique<Manifest>();
    Protocol::Decode(AsText(bytes), read->Records);
    const auto add = [](auto &aMap, const std::string &aKey, const auto &aInfo)
    {
        if (!aMap.emplace(aKey, &aInfo).second) throw std::runtime_error("it has " + aKey + " twice");
    };
    for (const pb::AssetKV &entry : read->Records.assetmap()) add(read->Assets, entry.key(), entry.assetinfo());
    for (const pb::BundleKV &entry : read->Records.bundlemap()) add(read->Bundles, entry.key(), entry.bundleinfo());
    return read;
}

BlockCipher TextCipher() { return {BlockCipher::EKind::AES_256, Secrets::AssetTextKey, Secrets::AssetTextIV}; }
}

static const OwnPlace folder(Utils::FOLDER_NAME);
std::string Utils::BUNDLE_FPATH() { return folder.Path() / ""; }

void Utils::LoadManifest()
{
    const auto read = [](const std::shared_ptr<BundleFileStream> &aStream)
    { return Guard("load manifest", [&] { manifest = ReadManifest(aStream); }); };
    const bool isRead = TryFiles(std::string(MANIFEST_NAME), false, read);
    if (isRead)
        Console::Info("load manifest successful _assetInfoMap=" + std::to_string(manifest->Assets.size()) +
                      " _bundleInfoMap=" + std::to_string(manifest->Bundles.size()));
}

const pb::AssetInfo *Utils::GetAssetInfo(std::string_view aPath) { return Find(&Manifest::Assets, aPath); }
const pb::BundleInfo *Utils::GetBundleInfo(std::string_view aBundleName)
{
    return Find(&Manifest::Bundles, aBundleName);
}

AssetBundle *Utils::LoadAssetBundle(const std::string &aBundleName)
{
    AssetBundle *bundle = nullptr;
    const auto load = [&](const std::shared_ptr<BundleFileStream> &aStream)
    { return aStream && (bundle = AssetBundle::Load(aStream, aBundleName, "Quillmark.Asset")); };
    if (!TryFiles(aBundleName, true, load)) Log::Fatal("bundle 加载错误 bundleName=" + aBundleName + " is null!");
    return bundle;
}

bool Utils::HasAssetBundle(const std::string &aBundleName)
{
    const pb::BundleInfo *info = GetBundleInfo(aBundleName);
    if (!info) throw std::runtime_error("no bundle name in map");
    return FileUtils::IsFileExist(BUNDLE_FPATH() + aBundleName + "_" + info->hash(), false);
}

bool Utils::HasAssetInHisBundle(const std::string &aAssetPath)
{
    const pb::AssetInfo *info = GetAssetInfo(aAssetPath);
    if (!info) throw std::runtime_error("no asset in assetmap");
    return HasAssetBundle(info->bundlename());
}

Routine Utils::EDownload(std::shared_ptr<WebRequest> aRequest, std::string aBundleName, Delegate<void()> aCallback)
{
    co_await aRequest;
    const std::string path = BUNDLE_FPATH() + aBundleName;
    bool isThere = aRequest->Result() == WebRequest::EResult::SUCCESS && FileUtils::IsFileName(aBundleName);
    if (isThere)
    {
        FileUtils::EnsureDir(path);
        isThere = FileUtils::WriteBytes(path, aRequest->Body());
    }
    if (isThere) Console::Info("download bundle ok" + path);
    else Console::Error("download bundle " + aBundleName + " failed: " + aRequest->Error());
    aCallback();
}

std::string Utils::GetHashFromFile(const std::string &aFileName, HashType aHashType)
{
    constexpr const char *KINDS[] = {"MD5", "SHA256", "SHA1"};
    if (!FileUtils::IsFileExist(aFileName, true)) return {};
    const auto bytes = FileUtils::LoadBytes(aFileName);
    return bytes ? Digest::Of(KINDS[size_t(aHashType)], AsText(*bytes)) : "";
}

bool Utils::HasChinese(std::string_view aText)
{
    constexpr std::u32string_view MARKS = U"（）《》—；，。“”<>！";
    for (const char *at = aText.data(), *end = at + aText.size(); at != end;)
    {
        const char32_t character = NextCharacter(at, end);
        if ((character >= 0x4E00 && character <= 0x9FA5) || MARKS.find(character) != MARKS.npos) return true;
    }
    return false;
}

Bytes Utils::EncryptStringToBytes(std::string_view aPlainText)
{
    if (aPlainText.empty()) throw std::invalid_argument("plainText");
    Bytes result;
    TextCipher().Encipher(aPlainText, result);
    return result;
}

std::string Utils::DecryptStringFromBytes(const Bytes &aCipherText)
{
    if (aCipherText.empty()) throw std::invalid_argument("cipherText");
    Bytes result;
    TextCipher().Decipher(AsText(aCipherText), result);
    return std::string(WithoutByteOrderMark(AsText(result)));
}
}
