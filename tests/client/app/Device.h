/*
 * Keeps a client's settings and data in a folder of its own and runs the client there against a
 * local server. Lead writes the settings, Run starts the client with them, and Whole tells which
 * files of the update have arrived. Data stays between runs, so a run that was cut short can be
 * followed by one that goes on from there; Clear makes the device new.
 */
#pragma once

#include "client/assets/list/AssetListParser.h"
#include "engine/core/Files.h"
#include "tests/support/ContentServer.h"
#include "tests/support/Folder.h"
#include "tests/support/Program.h"

#include <regex>
#include <set>

/// A player's device with a package and a platform, and a server that has updates for it.
class Device
{
public:
    /// The answer is what `publish` prints.
    Device(const std::filesystem::path &aPackage, const std::filesystem::path &aUpdates, std::string aAnswer,
           const std::string &aNetwork = "wifi")
        : mPackage(aPackage), mUpdates(aUpdates), Server(aUpdates)
    {
        Lead(std::move(aAnswer), aNetwork);
        Clear();
    }

    /// Has the platform answer so; without an answer, as in its own settings.
    void Lead(std::string aAnswer, const std::string &aNetwork = "wifi") const
    {
        // The answer names the address that `publish` prints, but this server has its own.
        aAnswer = std::regex_replace(aAnswer, std::regex("http://127.0.0.1:8000"), Server.Address());
        // Starts from the original settings each time, so an earlier answer or network leaves
        // nothing behind.
        std::string settings = Engine::Files::ReadText(Source("sdk/settings.json"));
        // The dot doesn't match line ends, so the entry must be on one line. Its comma and line
        // end are replaced too, and the answer has to bring its own.
        if (!aAnswer.empty())
            settings = std::regex_replace(settings, std::regex("\"getVersionInfo\": \\[.*\\],\n"), aAnswer);
        settings =
            std::regex_replace(settings, std::regex("\"Network\": \"wifi\""), "\"Network\": \"" + aNetwork + "\"");
        // Paths relative to the SDK's folder wouldn't hold in the new place. With the package at
        // /a/b/c, "../packs" becomes "/a/packs".
        for (const char *folder : {"packs", "device"})
            settings = std::regex_replace(settings, std::regex("[.][.]/" + std::string(folder)),
                                          (mPackage.parent_path().parent_path() / folder).string());
        Engine::Files::Write(Platform(), settings);
    }

    const std::filesystem::path &Package() const { return mPackage; }
    std::filesystem::path Platform() const { return mFolder / "sdk.json"; }
    std::filesystem::path Data() const { return mFolder / "data"; }
    void Clear() const
    {
        std::filesystem::remove_all(Data());
        std::filesystem::create_directory(Data());
    }

    Outcome Run(const std::function<bool()> &aIsToDie) const
    {
        // The client is expected beside the running test program, whatever the working directory.
        const std::string client = std::filesystem::read_symlink("/proc/self/exe").replace_filename("vesper");
        // `env` sets the variable for the client alone and leaves the test's own environment as it
        // is.
        return RunProgram("/usr/bin/env",
                          {"VESPER_SDK=" + Platform().string(), client, "--package", mPackage, "--data", Data(),
                           "--headless", "--size", "64x36", "--frames", "1000000"},
                          aIsToDie);
    }

    /// Files of the update that the client has already: fetched, or in their places.
    std::set<std::string> Whole() const
    {
        std::set<std::string> names;
        for (const auto &file : std::filesystem::directory_iterator(mUpdates))
        {
            const std::string name = file.path().filename(),
                              plain = Quillmark::AssetManager::ResourceProvider::AssetListParser::RemoveHashInFileName(
                                  name);
            // Fetched files still have the suffix. In their places they keep the hash in their
            // names, except for audio, which is also looked for without it. The size must match,
            // so a file fetched in part doesn't count; for a missing one the call gives an error
            // and the largest number instead of throwing.
            for (const std::string &copy : {name + "!.update_temp", "audio/" + name + "!.update_temp",
                                            "bundles/" + name, "misc/" + name, "sqlite/" + name, "audio/" + plain})
                if (std::error_code error; std::filesystem::file_size(Data() / "res" / copy, error) == file.file_size())
                    names.insert(name);
        }
        return names;
    }

private:
    const Folder mFolder;
    const std::filesystem::path mPackage, mUpdates;

public:
    ContentServer Server;
};
