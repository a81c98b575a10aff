#pragma once

#include "client/core/EnvPath.h"
#include "client/sdk/SdkEntry.h"

namespace Voice
{
/// What the voice library tells, by its number. Each comes with a JSON: "code" is 0 if all went well.
enum class CallBackType : int32_t
{
    OnInit = 0,
    OnStartRecord = 1,
    OnStopRecord = 2,
    OnCancelRecord = 3,
    OnDownloadFile = 4,
    OnPlayComplete = 5,
    OnStopPlay = 6,
    OnQuit = 7,
};

/// The door to the voice library, which is loaded by the first call. `init` throws `Engine::MissingEntry` if the
/// library or that entry isn't there.
class QMVoice
{
    template <class... Args>
    using Entry = const SDK::PublishersEntry<void(Args...)>;
    using Text = const char *;

public:
    static constexpr const char *libName = "qmvoice";
    /// Called on the library's thread.
    using VoiceCallBackDelegate = void (*)(int32_t aBackType, Text aJson);

    /// Tells the library where the app keeps its files, as Android's context does, if it wants to know.
    static void setAndroidContext()
    {
        static constinit Entry<Text> setContext{libName, "setContext"};
        if (SDK::HasEntry(libName, "setContext"))
            setContext(Quillmark::Framework::Enviornment::EnvPath::PersistData().c_str());
    }

    /// With the game's key and secret, and the player's id.
    static inline constinit const Engine::Entry<void(Text, Text, Text, VoiceCallBackDelegate)> init{libName,
                                                                                                    "initVoice"};
    static inline constinit Entry<> startRecord{libName, "startRecord"};
    static inline constinit Entry<> stopRecord{libName, "stopRecord"};
    static inline constinit Entry<> cancelRecord{libName, "cancelRecord"};
    static inline constinit Entry<Text> downloadVoice{libName, "downloadVoice"};
    static inline constinit Entry<Text> playVoice{libName, "playVoice"};
    static inline constinit Entry<> stopPlay{libName, "stopPlay"};
    static inline constinit Entry<> onVoicePause{libName, "onVoicePause"};
    static inline constinit Entry<> onVoiceResume{libName, "onVoiceResume"};
    static inline constinit Entry<> quit{libName, "quitVoice"};
};
}
