#pragma once

#include "client/update/AssetPack.h"
#include "client/update/SpeedMeter.h"
#include "client/update/UpdateFiles.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

namespace Quillmark::Game
{
/// The screen of packages with the file "AndroidAppBundle", whose resources come in two asset packs. It has them
/// brought to the device, and lets the client read bundles and databases out of "bundlepack". The sounds and meta files
/// of "respack" are copied into the client's folder, once for each version of the package.
class AndroidAppBundleHandle : public Engine::Component
{
public:
    /// Made from its template at first use. None, which is logged, if that can't be.
    static AndroidAppBundleHandle *Instance();
    /// True if it has taken over the start: it begins the game in the end. Otherwise the package has all resources, and
    /// the screen goes.
    bool Check();

    // Parts of the template.
    Engine::Ref<Engine::Slider> mSlider;
    Engine::Ref<Engine::Label> mText, mText_Percent;
    Engine::Ref<Engine::Button> mButton;

    /// Tries again what has failed.
    void OnBtnStartDownLoadHandler() { mIsAskedFor = true; }

private:
    /// Does all the steps below, in their order.
    Engine::Routine InitResAssetPack();
    Engine::Routine StartDownload(AssetPack aPack);
    Engine::Routine GetDownloadSize(AssetPack aPack);
    Engine::Routine RequestCellularDataDownload();
    Engine::Routine StartCopyResFile(std::string aArchive);
    Engine::Routine CopyToHotfixDir(std::string aArchive, AssetType aType);
    void Finish(bool aWriteFile);

    /// Waits until the player asks to try again.
    Engine::Routine Retry();
    Engine::Routine Fail(std::string aFault);
    void ShowDownload(float aPart);
    void ShowProgress(float aPart);

    bool mIsAskedFor = false;

    float downloadSize = 0; // bytes
    SpeedMeter mSpeed;
};
}
