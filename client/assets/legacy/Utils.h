#pragma once

#include "engine/assets/AssetBundle.h"
#include "engine/web/WebRequest.h"

namespace pb
{
class AssetInfo;
class BundleInfo;
}

namespace Quillmark::Asset
{
/// The manifest of the older asset system, the files that it lists, and helpers for what games keep beside them. A file
/// that lies in the client's own folder of bundles comes before the package's.
class Utils
{
public:
    static constexpr std::string_view FOLDER_NAME = "bundles", MANIFEST_NAME = "manifest.bytes";
    /// The client's own folder, with a slash at its end.
    static std::string BUNDLE_FPATH();

    /// Reads the manifest. If it can't be read, that is logged, and the one before stays in force.
    static void LoadManifest();
    /// The manifest's entry of an asset, or none. It holds until the next manifest is loaded.
    static const pb::AssetInfo *GetAssetInfo(std::string_view aPath);
    static const pb::BundleInfo *GetBundleInfo(std::string_view aBundleName);
    /// Loads a bundle. None, which is logged, if it can't be read.
    static Engine::AssetBundle *LoadAssetBundle(const std::string &aBundleName);

    /// Whether the client's folder has that version of the bundle, as "name_hash". Throw if the manifest lacks it.
    static bool HasAssetBundle(const std::string &aBundleName);
    static bool HasAssetInHisBundle(const std::string &aAssetPath);
    /// Puts what the request brings into the client's folder, and calls back; after a failure, only that.
    static Engine::Routine EDownload(std::shared_ptr<Engine::WebRequest> aRequest, std::string aBundleName,
                                     Engine::Delegate<void()> aCallback);

    enum class HashType : int32_t
    {
        MD5,
        SHA256,
        SHA1,
    };
    /// Lower-case hexadecimal digits, or an empty text if there is no such file.
    static std::string GetHashFromFile(const std::string &aFileName, HashType aHashType = HashType::MD5);
    /// Punctuation counts too.
    static bool HasChinese(std::string_view aText);
    /// Throw `std::invalid_argument` for what is empty, and `CipherError` for what was enciphered otherwise.
    static Engine::Bytes EncryptStringToBytes(std::string_view aPlainText);
    static std::string DecryptStringFromBytes(const Engine::Bytes &aCipherText);
    template <class M>
    static M BinaryDeepCopy(const M &aValue)
    {
        return aValue;
    }
};
}
