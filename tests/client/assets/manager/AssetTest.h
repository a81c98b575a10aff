#pragma once

#include "client/assets/list/AssetList.h"
#include "client/assets/list/ResourceProviderImpl.h"
#include "client/assets/manager/AssetMgr.h"
#include "client/assets/manager/BundleFileStream.h"
#include "client/assets/manager/Log.h"
#include "engine/assets/TextAsset.h"
#include "engine/coding/ZipWriter.h"
#include "engine/core/Files.h"
#include "engine/core/Library.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "native/Native.h"
#include "tests/support/Console.h"
#include "tests/support/Folder.h"
#include "tests/support/WaitUntil.h"

#include <gtest/gtest.h>

using namespace Quillmark::AssetManager;

/// An asset manager over enciphered bundles in a folder. The test runs the frames, and must leave no count behind.
class AssetTest : public testing::Test
{
protected:
    using Counts = std::map<std::string, int32_t>;

    AssetTest()
    {
        static const Engine::Entry<decltype(::Encrypt_SetKey)> setKey{"native", "Encrypt_SetKey"};
        setKey(7);
        Log::IsDebugWanted = [] { return false; };
        AssetMgr::CreateAssetMgrInstance("AssetMgr");
    }
    ~AssetTest() override
    {
        Engine::Frame::Run(0);
        EXPECT_EQ(AssetCounts(), Counts());
        AssetMgr::Instance->ResetSync();
        EXPECT_EQ(BundleFileStream::OpenFileNum(), 0);
        Engine::Application::End();
    }

    /// The files' texts by their paths. Of an ".atlas", each line is the name of a sub-asset.
    void AddBundle(const std::string &aName, const std::map<std::string, std::string> &aFiles,
                   const std::vector<std::string> &aNeeds = {})
    {
        Engine::ZipWriter archive;
        auto info = std::make_shared<ResourceProvider::BundleFileInfo>();
        for (const auto &[path, text] : aFiles)
        {
            archive.Add(path, {reinterpret_cast<const uint8_t *>(text.data()), text.size()});
            info->AssetSubPathArr.push_back(path);
        }
        info->DepBundles = aNeeds;
        mBundles[aName] = info;

        static const Engine::Entry<decltype(::Encrypt_File)> encipher{"native", "Encrypt_File"};
        const Engine::Bytes clear = archive.Finish();
        Engine::Bytes coded(clear.size() + 16);
        ASSERT_EQ(encipher(clear.data(), int64_t(clear.size()), coded.data()), int64_t(coded.size()));
        Engine::Files::Write(mFolder / aName, coded);
    }
    /// To be called once all bundles are there, and after each reset.
    void Init()
    {
        const auto list = std::make_shared<ResourceProvider::AssetList>();
        list->SetBundleFileMap(mBundles);
        ASSERT_TRUE(list->UpdateRuntimeData());
        const auto provider = std::make_shared<ResourceProviderImpl>(list);
        provider->AddBundleProvider(std::make_unique<ResourceProvider::BundleProviderHotUpdate>(mFolder / "", true));
        AssetMgr::Instance->Init(provider);
    }

    /// Frames that take no game time, until it is so.
    static void RunUntil(const std::function<bool()> &aIsSo)
    {
        WaitUntil(aIsSo, [] { Engine::Frame::Run(0); });
    }

    static Counts AssetCounts() { return Usage().first; }
    static Counts BundleCounts() { return Usage().second; }
    static std::string TextOf(const AssetReferencePtr &aReference)
    {
        const auto *text = dynamic_cast<const Engine::TextAsset *>(aReference->Asset());
        return text ? text->text() : NameOf(aReference->Errno());
    }

    const Folder mFolder;
    ResourceProvider::BundleFileMap mBundles;

private:
    static std::pair<Counts, Counts> Usage()
    {
        RuntimeResourceStore::Usage assets, bundles;
        AssetMgr::Instance->RuntimeResStore()->ReportAssetUsage(assets, bundles);
        return {Counts(assets.begin(), assets.end()), Counts(bundles.begin(), bundles.end())};
    }
};
