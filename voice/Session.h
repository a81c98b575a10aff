#pragma once

#include "Devices.h"
#include "VoiceServer.h"

#include <nlohmann/json.hpp>
#include <optional>

/// What scripts are told of, by its number.
enum class EAnswer : int32_t
{
    INIT = 0,
    START_RECORD = 1,
    STOP_RECORD = 2,
    CANCEL_RECORD = 3,
    DOWNLOAD = 4,
    PLAY = 5, // to the end
    STOP_PLAY = 6,
    QUIT = 7,
};
/// Takes a JSON with "code", 0 if all went well; with a "reason" otherwise.
using Listener = void (*)(int32_t aAnswer, const char *aJson);

/// Records, sends, fetches and plays, from the first use of voices to their end. What there is nothing to stop or
/// cancel for is let pass, without an answer. All of it happens on one thread.
class Session
{
public:
    /// Files go to that folder. Throws `Refusal`.
    Session(std::filesystem::path aFolder, const Account &aAccount, Listener aListener);

    void StartRecord();
    void StopRecord();
    void CancelRecord();
    void Download(const std::string &aUrl);
    /// In place of what plays.
    void Play(const std::string &aFile);
    void StopPlay();
    void Pause(bool aPaused);

    /// Goes on with all that is under way. False if there is nothing.
    bool Advance();

private:
    using Json = nlohmann::ordered_json;
    struct Recording
    {
        std::unique_ptr<Microphone> From;
        VoiceWriter To;
    };
    struct Playing
    {
        Playing(const std::string &aFile, const std::string &aLoudspeakers);

        std::string File;
        VoiceReader From;
        std::unique_ptr<Loudspeakers> To;
    };

    void Tell(EAnswer aAnswer, Json aMore = Json::object()) const;
    /// False if the step refuses: that has been told, with what it was about.
    bool Try(EAnswer aAnswer, const std::function<void()> &aStep, Json aAbout = Json::object()) const;
    std::string Setting(const char *aName) const;
    /// Where a message is kept, by its content or its address.
    std::string PathOf(const std::string &aText) const;
    /// False once the recording is as long as it may be.
    bool Hear();
    void Speak();

    const std::filesystem::path mFolder;
    const Listener mListener;
    const Json mSettings;
    std::unique_ptr<VoiceServer> mServer;
    std::optional<Recording> mRecording;
    std::optional<Playing> mPlaying;
};
