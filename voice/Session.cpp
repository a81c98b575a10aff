#include "Session.h"

#include "Refusal.h"
#include "Settings.h"
#include "engine/core/Files.h"

#include <cmath>
#include <regex>

using Engine::Files;

namespace
{
constexpr double SHORTEST = 0.5, LONGEST = 60; // seconds

bool IsFile(const std::string &aPath)
{
    std::error_code ignored; // such as of a name that no file could have
    return std::filesystem::is_regular_file(aPath, ignored);
}

void Check(const Account &aAccount)
{
    if (!std::regex_match(aAccount.Key, std::regex("[A-Za-z]{5}[0-9A-F]{40}")))
        throw Refusal(ERefusal::WRONG_KEY, "the app key must be 5 letters and 40 digits of 16, in upper case");
    if (!std::regex_match(aAccount.Secret, std::regex("[A-Za-z0-9+/=]{176}")))
        throw Refusal(ERefusal::WRONG_KEY, "the app secret must be 176 letters of Base64");
}

/// What nobody has heard for long would fill the device, and can be fetched again.
void RemoveOld(const std::filesystem::path &aFolder)
{
    constexpr auto LONG = std::chrono::hours(24 * 30);
    std::error_code ignored;
    const auto oldest = std::filesystem::file_time_type::clock::now() - LONG;
    for (std::filesystem::directory_iterator file(aFolder, ignored), end; file != end; file.increment(ignored))
        if (file->last_write_time(ignored) < oldest) std::filesystem::remove(*file, ignored);
}
}

Session::Session(std::filesystem::path aFolder, const Account &aAccount, Listener aListener)
    : mFolder(std::move(aFolder)), mListener(aListener), mSettings(ReadSettings("qmvoice", "VESPER_VOICE"))
{
    Check(aAccount);
    RemoveOld(mFolder);
    const std::string server = Setting("server");
    mServer = VoiceServer::At(server.empty() ? "voices" : server, aAccount);
}

std::string Session::Setting(const char *aName) const
{
    const auto setting = mSettings.find(aName);
    return setting != mSettings.end() && setting->is_string() ? setting->get<std::string>() : "";
}

std::string Session::PathOf(const std::string &aText) const
{
    return mFolder / (std::to_string(std::hash<std::string>()(aText)) + ".ogg");
}

void Session::Tell(EAnswer aAnswer, Json aMore) const
{
    Json answer = {{"code", 0}};
    answer.update(aMore);
    mListener(int32_t(aAnswer), answer.dump(-1, ' ', false, Json::error_handler_t::replace).c_str());
}

bool Session::Try(EAnswer aAnswer, const std::function<void()> &aStep, Json aAbout) const
{
    const auto refuse = [&](ERefusal aCode, const char *aReason)
    {
        aAbout.update({{"code", int32_t(aCode)}, {"reason", aReason}});
        Tell(aAnswer, aAbout);
        return false;
    };
    try
    {
        aStep();
        return true;
    }
    catch (const Refusal &refusal)
    {
        return refuse(refusal.Code, refusal.what());
    }
    catch (const std::filesystem::filesystem_error &error)
    {
        return refuse(ERefusal::CANT_WRITE, error.what());
    }
}

void Session::StartRecord()
{
    if (mRecording) return;
    StopPlay(); // or it would be heard in it
    if (Try(EAnswer::START_RECORD, [&] { mRecording.emplace(Microphone::Open(Setting("microphone"))); }))
        Tell(EAnswer::START_RECORD);
}

void Session::StopRecord()
{
    if (!mRecording) return;
    Hear(); // the last word
    const double seconds = std::round(double(mRecording->To.Count()) * 10 / RATE) / 10;
    const std::string message = mRecording->To.Finish(), path = PathOf(message);
    mRecording.reset();
    const auto keep = [&]
    {
        if (seconds < SHORTEST) throw Refusal(ERefusal::TOO_SHORT, "there is hardly anything to hear");
        Files::Write(path, message);
    };
    const auto onSent = [=, this](const VoiceServer::Answer &aAnswer)
    {
        std::string url;
        if (Try(EAnswer::STOP_RECORD, [&] { url = aAnswer(); }, {{"path", path}}))
            Tell(EAnswer::STOP_RECORD, {{"url", url}, {"path", path}, {"seconds", seconds}});
    };
    if (Try(EAnswer::STOP_RECORD, keep)) mServer->Send(message, onSent);
}

void Session::CancelRecord()
{
    if (!mRecording) return;
    mRecording.reset();
    Tell(EAnswer::CANCEL_RECORD);
}

void Session::Download(const std::string &aUrl)
{
    const std::string path = PathOf(aUrl);
    const auto tell = [=, this] { Tell(EAnswer::DOWNLOAD, {{"url", aUrl}, {"path", path}}); };
    if (IsFile(path)) return tell();
    const auto onFetched = [=, this](const VoiceServer::Answer &aAnswer)
    {
        const auto keep = [&]
        {
            const std::string message = aAnswer();
            if (!message.starts_with("OggS")) throw Refusal(ERefusal::DAMAGED, "it is no message");
            const VoiceReader check(message);
            Files::Write(path, message);
        };
        if (Try(EAnswer::DOWNLOAD, keep, {{"url", aUrl}})) tell();
    };
    mServer->Fetch(aUrl, onFetched);
}

Session::Playing::Playing(const std::string &aFile, const std::string &aLoudspeakers)
    : File(aFile), From(Files::ReadText(aFile)), To(Loudspeakers::Open(aLoudspeakers))
{
}

void Session::Play(const std::string &aFile)
{
    StopPlay();
    const auto begin = [&]
    {
        if (mRecording) throw Refusal(ERefusal::RECORDING, "nothing is played while the microphone is on");
        if (!IsFile(aFile)) throw Refusal(ERefusal::UNKNOWN, "there is no file " + aFile);
        mPlaying.emplace(aFile, Setting("loudspeakers"));
    };
    Try(EAnswer::PLAY, begin, {{"path", aFile}});
}

void Session::StopPlay()
{
    if (!mPlaying) return;
    mPlaying.reset();
    Tell(EAnswer::STOP_PLAY);
}

void Session::Pause(bool aPaused)
{
    if (mRecording) mRecording->From->Pause(aPaused);
    if (mPlaying) mPlaying->To->Pause(aPaused);
}

bool Session::Advance()
{
    if (mRecording && !Hear()) StopRecord();
    if (mPlaying) Speak();
    const bool isServerBusy = mServer->Advance();
    return isServerBusy || mRecording || mPlaying;
}

bool Session::Hear()
{
    const auto longest = mSettings.find("longest");
    const bool isSet = longest != mSettings.end() && longest->is_number();
    const auto most = size_t(RATE * (isSet ? std::clamp(longest->get<double>(), 0.0, LONGEST) : LONGEST));
    std::vector<float> heard = mRecording->From->Hear();
    heard.resize(std::min(heard.size(), most - mRecording->To.Count()));
    mRecording->To.Add(heard);
    return mRecording->To.Count() < most;
}

void Session::Speak()
{
    auto &[file, from, to] = *mPlaying;
    const size_t room = to->Room();
    const std::vector<float> samples = from.Read(room);
    to->Play(samples);
    if (samples.size() == room || !to->IsSilent()) return;
    const std::string path = file;
    mPlaying.reset();
    Tell(EAnswer::PLAY, {{"path", path}});
}
