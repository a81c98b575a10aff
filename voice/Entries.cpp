#include "VoiceThread.h"

// The entries by which the client reaches the library. All return at once but the last one.
#define ENTRY extern "C" __attribute__((visibility("default")))
#define COMMAND(name, method)                                                                                          \
    ENTRY void name() { VoiceThread::Instance().Do(&Session::method); }
#define COMMAND_WITH(name, method)                                                                                     \
    ENTRY void name(const char *aText)                                                                                 \
    {                                                                                                                  \
        VoiceThread::Instance().Do([text = std::string(aText)](Session &aSession) { aSession.method(text); });         \
    }

/// What phones tell by the app's context: the folder of its files. To be called first.
ENTRY void setContext(const char *aFiles) { VoiceThread::Instance().Files = aFiles; }
ENTRY void initVoice(const char *aAppKey, const char *aAppSecret, const char *aPlayer, Listener aListener)
{
    VoiceThread::Instance().Begin({aAppKey, aAppSecret, aPlayer}, aListener);
}
COMMAND(startRecord, StartRecord)
COMMAND(stopRecord, StopRecord)
COMMAND(cancelRecord, CancelRecord)
COMMAND_WITH(downloadVoice, Download)
COMMAND_WITH(playVoice, Play)
COMMAND(stopPlay, StopPlay)
ENTRY void onVoicePause()
{
    VoiceThread::Instance().Do([](Session &aSession) { aSession.Pause(true); });
}
ENTRY void onVoiceResume()
{
    VoiceThread::Instance().Do([](Session &aSession) { aSession.Pause(false); });
}
ENTRY void quitVoice() { VoiceThread::Instance().End(); }
