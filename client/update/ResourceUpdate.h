#pragma once

#include "client/update/SDKVersion.h"
#include "client/update/UpdateRun.h"

#include <array>

namespace Quillmark::Game
{
class ObbLayer;

/// All steps of an update: the platform tells which resources to have, a content server has their list and the files,
/// and in the end the game begins anew with them. The screen shows that, and asks the player where something fails.
class ResourceUpdate
{
public:
    explicit ResourceUpdate(ObbLayer &aScreen) : mScreen(aScreen) {}

    Engine::Routine Run();
    /// Keeps an answer of the platform, by its number, for the step that waits for it.
    void Take(int32_t aBackType, const std::string &aJsonStr) { mAnswers[aBackType] = aJsonStr; }

    const UpdateRun &Files() const { return mRun; }
    /// Whether the platform ends the app, whatever the player answers.
    bool IsLeaving() const { return mIsLeaving; }

private:
    /// Waits until the platform has sent an answer of that number.
    Engine::Wait Answer(int32_t aBackType);
    std::string TakeAnswer(int32_t aBackType);

    // In their order.
    Engine::Routine StartPlatform();
    std::string Language() const;
    Engine::Routine getARMode();
    Engine::Routine getVersionInfo();
    void TakeVersion(const SDKGetVersionHandle &aVersion);
    Engine::Routine LeaveForPackage(std::string aPackageUrl);
    Engine::Routine versionUpdate();
    /// Reads the new version's list, and gives what is wrong with it, or an empty text. Files may go only by a list
    /// whose hash is that in its name.
    std::string TakeList(const Engine::Bytes &aData);
    std::string FaultInHash(const std::string &aList) const;
    /// Keeps the list on the disk until it is put in force. False if it can't be written.
    bool KeepList(Engine::Bytes aData) const;
    /// Finds the files that the new version needs and the client lacks.
    SingleAssets FindMissing();
    Engine::Routine startUpdate();
    void SayWhatIsMissing(const SingleAssets &aMissing) const;
    Engine::Routine FinishUpdate();
    void InstallList() const;

    /// If the disk lacks room for so many bytes, removes what earlier updates left and nobody needs, and then files
    /// that scripts have fetched only in part. If that isn't enough, the player is told.
    Engine::Routine MakeRoom(int64_t aBytes);

    /// Turns to the other content server.
    void selectCDN();
    /// Is called when a step has failed and will be tried again: at once the first few times, then when the player has
    /// read the tip.
    Engine::Routine Retry(int32_t &aCount, std::string aTip);

    ObbLayer &mScreen;
    std::map<int32_t, std::string> mAnswers; // of the platform, by number
    bool mIsLeaving = false;

    std::array<std::string, 2> mCDNUrlArr; // the main content server's address, and the spare one's
    std::string mUpdateUrl, mListName;
    std::shared_ptr<UpdateFiles::AssetList> mTargetList;
    bool mIsLeftOut = false; // the update is older than the package
    int32_t mChangeCDNCount = 0;
    int32_t retryGetAppviewFailedNum = 0, retryGetVersionFailedNum = 0, retryVersionNum = 0, retryNum = 0;
    UpdateRun mRun;
};
}
