/*
 * Carries logs out of the client and takes the native library's lines in. Single lines come from
 * Log through SendLog and go to the Service hook as JSON, spaced out by name. Log files and
 * reports are posted to Log::LogServerUrl, and an empty address stops them. UploadLogFile puts
 * device details and the chosen files into one form; UploadLog posts a message and then calls
 * UploadLogFile. Both rely on CheckInit, which fills the shared device details once.
 */
#include "client/core/LogUpload.h"

#include "client/core/LocalTime.h"
#include "client/core/LogFile.h"
#include "client/core/Utf16.h"
#include "engine/core/Console.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Library.h"
#include "engine/web/WebRequest.h"
#include "native/Native.h"

#include <algorithm>
#include <chrono>
#include <nlohmann/json.hpp>
#include <random>
#include <unordered_map>

using namespace Engine;
namespace fs = std::filesystem;

namespace Quillmark::Framework
{
Hook<void(const std::string &)> LogUpload::Service{"the platform's log service"};
Hook<std::string()> LogUpload::HotfixVersion{"the version of the resources"};
Hook<std::string()> LogUpload::PackageVersion{"the version of the package"};
Hook<bool()> LogUpload::HasConsole{"the debug console"};

namespace
{
std::string deviceInfo; // a JSON text

std::string ToText(const Json &aRecord, int aIndent)
{
    return aRecord.dump(aIndent, ' ', false, Json::error_handler_t::replace); // lines may hold any bytes
}
}

void LogUpload::SendLog(const std::string &aEnv, const std::string &aName, const std::string &aMsg)
{
    // Comes before the interval check, so a line that is held back still marks the run.
    LogFile::MarkFatal();
    using Clock = std::chrono::steady_clock;
    static std::unordered_map<std::string, Clock::time_point> lastOfName;
    const auto now = Clock::now();
    const auto [last, isNew] = lastOfName.try_emplace(aName, now);
    const std::chrono::duration<float, std::milli> passed = now - last->second;
    // A new name passes at once. With an interval of 1000, lines of one name at 0, 400 and 1200 ms
    // let the first and third through, since a dropped line doesn't move the stored time.
    if (!isNew && passed.count() <= Log::UploadInterval) return;
    last->second = now;
    try
    {
        Service(ToText({{"env", aEnv}, {"name", aName}, {"detail", aMsg}, {"scriptVersion", HotfixVersion()}}, 4));
    }
    catch (const std::exception &error)
    {
        Log::Warn("SDK SendLog Failed !!! " + std::string(error.what()));
    }
}

void LogUpload::CheckInit()
{
    // The text is its own flag and is built once, so Log::VersionType has to be set before the
    // first upload; later changes don't show.
    if (!deviceInfo.empty()) return;
    deviceInfo = ToText({{"DeviceName", Device::Name()},
                         {"DeviceType", Device::Kind()},
                         {"DeviceModel", Device::Model()},
                         {"DeviceOS", Device::System()},
                         {"Identifier", Device::Id()},
                         {"RamSize", std::to_string(Device::Memory())},
                         {"GRamSize", std::to_string(Device::GraphicsMemory())},
                         {"Ip", ""},
                         {"GameVersion", Log::VersionType + "_" + PackageVersion()}},
                        4);
}

namespace
{
constexpr const char *STAMP = "%Y.%m.%d-%H.%M.%S";

/// The time that a file's name tells, "2024.03.05-07.05.09", or none.
std::optional<time_t> StampIn(std::string_view aName)
{
    constexpr std::string_view FORM = "0000.00.00-00.00.00";
    const auto fits = [](char aLetter, char aPlace)
    { return aPlace == '0' ? aLetter >= '0' && aLetter <= '9' : aLetter == aPlace; };
    // A 0 in the form stands for one digit, other characters for themselves, so the stamp in
    // game_backup_2024.03.05-07.05.09-2.log is found between prefix and ending.
    const auto found = std::search(aName.begin(), aName.end(), FORM.begin(), FORM.end(), fits);
    if (found == aName.end()) return std::nullopt;
    tm time{};
    time.tm_isdst = -1;
    const bool isTime = strptime(std::string(found, found + FORM.size()).c_str(), STAMP, &time);
    // Digits that are no date, such as month 13, give 0 and not nullopt: the file counts as
    // stamped but long past, and IsWanted turns it down.
    return isTime ? std::mktime(&time) : 0;
}

bool IsWanted(const std::string &aName, bool aOnlyLastFile)
{
    constexpr time_t RECENT = 15 * 60;
    if (aName.ends_with("game.log")) return true;
    // Having a stamp decides here, even one of 0. At 12:00:00 a backup of 11:45:00 is wanted and
    // one of 11:44:59 isn't; with aOnlyLastFile neither is.
    if (const auto stamp = StampIn(aName)) return !aOnlyLastFile && *stamp >= std::time(nullptr) - RECENT;
    return aName.find("record_battle_") != aName.npos;
}

std::vector<fs::path> WantedFiles(bool aOnlyLastFile)
{
    std::vector<fs::path> files;
    std::error_code none; // no folder, no files
    for (const fs::directory_entry &entry : fs::directory_iterator(fs::path(Log::LogPath()), none))
        if (entry.is_regular_file(none) && IsWanted(entry.path().filename(), aOnlyLastFile))
            files.push_back(entry.path());
    // Directory order is unspecified. By name, game.log comes before the game_backup_ files, and
    // those run from old to new, as their stamps begin with the year.
    std::ranges::sort(files);
    return files;
}

std::string RandomBoundary()
{
    constexpr std::string_view LETTERS = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::random_device random;
    std::uniform_int_distribution<size_t> any(0, LETTERS.size() - 1);
    std::string boundary(40, ' ');
    // The contents aren't searched for the boundary; forty random characters make a match in them
    // all but impossible.
    for (char &letter : boundary) letter = LETTERS[any(random)];
    return boundary;
}

/// A form as the log server takes it: without the two dashes that usually end the last line.
class Form
{
public:
    // The boundary line opens the form and AddPart repeats it behind its content, so a part stands
    // between two of them.
    explicit Form(const std::string &aBoundary) : mLine("--" + aBoundary + "\r\n") { Add(mLine); }

    void AddPart(const std::string &aDisposition, const Bytes &aContent)
    {
        Add("Content-Disposition: form-data; " + aDisposition + "\r\nContent-Type: text/plain\r\n\r\n");
        mBody.insert(mBody.end(), aContent.begin(), aContent.end());
        Add("\r\n" + mLine);
    }
    Bytes Body() && { return std::move(mBody); }

private:
    void Add(const std::string &aText) { mBody.insert(mBody.end(), aText.begin(), aText.end()); }

    std::string mLine;
    Bytes mBody;
};

void AddFile(Form &aForm, const fs::path &aFile)
{
    const Bytes content = Files::Read(aFile);
    if (content.empty()) return;
    std::string name = aFile.filename();
    if (name == "game.log") name = "game_" + LocalTime(STAMP) + ".log";
    // A quote or line break would cut the header line short. The cast keeps UTF-8 bytes from 128
    // up from counting as negative and being replaced.
    std::ranges::replace_if(
        name, [](char aLetter) { return aLetter == '"' || uint8_t(aLetter) < ' '; }, '?');
    aForm.AddPart("name=file; filename=\"" + ToAscii(name) + "\"", content);
}

/// The text without so many characters at its front.
std::string_view WithoutFirst(std::string_view aText, int aCount)
{
    // Counts the first bytes of UTF-8 characters and passes over continuation bytes, whose top
    // bits are 10. With a count of 2, "aéb" gives "b"; a text no longer than the count gives
    // nothing.
    const auto isRest = [&](char aByte) { return (aByte & 0xC0) != 0x80 && aCount-- == 0; };
    return {std::ranges::find_if(aText, isRest), aText.end()};
}

bool HasServer()
{
    if (Log::LogServerUrl.empty()) Console::Info("upload nothing, logServerUrl is empty.");
    return !Log::LogServerUrl.empty();
}
}

void LogUpload::UploadLogFile(const Delegate<void(bool)> &aCallback, bool aOnlyLastFile)
{
    Console::Info("UploadLogFile ----------------------");
    if (!HasServer()) return;
    CheckInit();
    // Waiting lines must be on disk before game.log is read below.
    LogFile::FlushToFile();

    const std::string boundary = RandomBoundary(), device = ToAscii(deviceInfo);
    Form form(boundary);
    form.AddPart("name=deviceInfo", Bytes(device.begin(), device.end()));
    std::string names;
    for (const fs::path &file : WantedFiles(aOnlyLastFile))
    {
        // A Guard for each file, so that one failure doesn't keep the others out of the form.
        Guard("a log file is not uploaded", [&] { AddFile(form, file); });
        names += (names.empty() ? "" : ", ") + file.string();
    }

    const auto report = [aCallback, names](const WebRequest &aRequest)
    {
        const bool failed = aRequest.Result() != WebRequest::EResult::SUCCESS;
        if (failed)
            Console::Warn("upload failed:url:" + aRequest.Address() + " code:" + std::to_string(aRequest.Code()) +
                          " err:" + aRequest.Error() + " ");
        else Console::Info("upload done. files:" + deviceInfo + " " + names);
        aCallback(failed);
    };
    WebRequest::Post(Log::LogServerUrl + "/logfile", std::move(form).Body(),
                     {{"Content-Type", "multipart/form-data; boundary=" + boundary}}, report);
}

void LogUpload::UploadLog(const std::string &, const std::string &aLogMsg)
{
    if (!HasServer()) return;
    if (!HasConsole()) return Console::Info("UtilsConsole not init.");
    CheckInit();

    // deviceInfo goes in as a string, so the server gets JSON text within JSON. The indent of -1
    // puts the report on one line.
    const std::string report = ToText(
        {{"stamp", LocalTime("%Y%m%d %H:%M:%S")}, {"deviceInfo", deviceInfo}, {"logStr", WithoutFirst(aLogMsg, 15)}},
        -1);
    WebRequest::Post(Log::LogServerUrl + "/logmsg", Bytes(report.begin(), report.end()),
                     {{"Content-Type", "application/json"}});
    // True leaves stamped files out; game.log goes along, and so does an unstamped battle record.
    UploadLogFile({}, true);
}

void LogUpload::InitNativeLog(Log::LogLevel aLevel)
{
    static constexpr Entry<decltype(InitCLog)> TakeLines{"native", "InitCLog"};
    Log::NativeLogLevel = aLevel;
    Log::Info("InitNativeLog level:{0}");
    TakeLines(&LogUpload::LogFuncForNative, int32_t(aLevel));
}

void LogUpload::LogFuncForNative(int32_t aLogLevel, const char *aMsg)
{
    const auto level = Log::LogLevel(aLogLevel);
    // Debug, None and numbers outside the enum end here; the rest must still pass OutputLevel.
    if (level < Log::LogLevel::Info || level > Log::LogLevel::Fatal) return;
    // Native lines bear this one place as their name, so they share a single UploadInterval in
    // SendLog.
    Log::LogInternal(aMsg, level, Log::Caller::Here());
}
}
