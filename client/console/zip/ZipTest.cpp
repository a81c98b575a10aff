/*
 * Times packing and unpacking of a folder from buttons in a scene. OnStart finds the label and
 * sets the paths; the two click handlers hand their work to Run, which does it on a thread of its
 * own. RunTime passes every entry, measures the time and reports through WriteLog, which brings
 * the text back to the main thread. AndroidUnZip instead downloads an archive first and unpacks it
 * where the routine resumes.
 */
#include "client/console/zip/ZipTest.h"

#include "client/console/zip/ZipHelper.h"
#include "client/core/EnvPath.h"
#include "engine/core/Describe.h"
#include "engine/core/MainThread.h"
#include "engine/core/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/WebRequest.h"

#include <filesystem>

using namespace Engine;
using Quillmark::Framework::Enviornment::EnvPath;
namespace fs = std::filesystem;

static const auto description = Describe<ZipTest, Component>("ZipTest")
                                    .Members<&ZipTest::OnClickZip, &ZipTest::OnClickUnZip, &ZipTest::OnClickClearLog>();

namespace
{
/// Tells how long a run took, in units of 100 ns.
class RunTime : public ZipHelper::ZipCallback, public ZipHelper::UnzipCallback
{
public:
    explicit RunTime(const char *aWhat) : mWhat(aWhat) {}

    bool OnPreZip(const ZipEntry &) override { return true; }
    void OnPostZip(const ZipEntry &) override {}
    bool OnPreUnzip(const ZipEntry &) override { return true; }
    void OnPostUnzip(const ZipEntry &) override {}
    void OnFinished(bool aResult) override
    {
        // A quarter of a second gives 2500000. The clock starts when this object is made, so it
        // has to be made right before the work.
        const auto ticks = int64_t((Time::Real() - mBegin) * 1e7);
        ZipTest::WriteLog(mWhat + (aResult ? " Finished : " + std::to_string(ticks) : " failed"));
    }

private:
    const std::string mWhat;
    const double mBegin = Time::Real();
};
}

void ZipTest::OnStart()
{
    if (SceneObject *object = SceneObject::Find("LogText")) textCom = object->Get<Label>();
    OnClickClearLog();
    orgPath = EnvPath::PersistData() + "/atlas";
    zipPath = EnvPath::PersistData() + "/test_atlas.zip";
    unZipPath = EnvPath::PersistData() + "/test_atlas";
    for (const std::string &path : {orgPath, zipPath, unZipPath}) Console::Info(path);
}

void ZipTest::OnClickZip()
{
    // The paths are copied into the function, which runs later on another thread and so doesn't
    // depend on this component's fields.
    Run(
        [from = orgPath, to = zipPath]
        {
            RunTime result("Zip");
            ZipHelper::Zip({from}, to, "", &result, 6);
        });
}

void ZipTest::OnClickUnZip()
{
    Run(
        [from = zipPath, to = unZipPath]
        {
            RunTime result("UnZip");
            ZipHelper::UnzipFile(from, to, "", &result);
        });
}

// The new thread owns the previous one and waits for it, so a click never blocks the caller.
// Moving mLatestRun out first also leaves nothing for the assignment to join.
void ZipTest::Run(std::function<void()> aRun)
{
    for (const std::string &path : {orgPath, zipPath, unZipPath})
        Console::Info(path + "   " + (fs::exists(path) ? "True" : "False"));
    // One after another, for they write the same files.
    mLatestRun = std::jthread(
        [before = std::move(mLatestRun), run = std::move(aRun)]() mutable
        {
            if (before.joinable()) before.join();
            run();
        });
}

void ZipTest::OnClickClearLog()
{
    if (textCom) textCom->SetText("");
}

Routine ZipTest::AndroidUnZip()
{
    const auto request = WebRequest::Get(EnvPath::StreamingData() + "/UI.zip");
    co_await request;
    RunTime result("UnZip");
    ZipHelper::UnzipFile(request->Body(), fs::temp_directory_path(), "", &result);
}

void ZipTest::WriteLog(const std::string &aLog)
{
    MainThread::Post(
        [aLog]
        {
            // The label is tested when the posted function runs, not when the result came in.
            if (textCom) textCom->SetText(textCom->Text() + aLog + "\n");
        });
}
