#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "engine/ui/Label.h"

#include <functional>
#include <string>
#include <thread>

/// For a scene in which a developer tries `ZipHelper`: its buttons pack the folder "atlas" of the app's own files, and
/// unpack it beside. The text "LogText" tells how long that took.
class ZipTest : public Engine::Component
{
public:
    static inline Engine::Ref<Engine::Label> textCom;
    std::string orgPath, zipPath, unZipPath;

    void OnStart() override;

    // Beside the main thread, one after another.
    void OnClickZip();
    void OnClickUnZip();
    void OnClickClearLog();

    /// Unpacks "UI.zip" of the package into the system's folder for passing files.
    Engine::Routine AndroidUnZip();

    /// From any thread.
    static void WriteLog(const std::string &aLog);

private:
    void Run(std::function<void()> aRun);

    std::jthread mLatestRun; // the component waits for it, and each run for the one before
};
