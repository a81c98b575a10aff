#pragma once

#include "client/core/IApp.h"
#include "client/update/ObbLayer.h"
#include "tests/client/assets/Shop.h"
#include "tests/support/ContentServer.h"

/// A player's device with a package that updates itself, two content servers that can have faults, and a platform that
/// leads there.
class Updating : public Shop, Quillmark::IApp
{
protected:
    Updating();
    ~Updating() override;

    /// Packs it and starts the app. The screen's texts are "text 1" to "text 12".
    void Ship(Content aContent, const std::string &aVersion = "1.0.0");
    /// Puts the other content on both servers, as a newer version, and tells the platform of it.
    void Publish(Content aContent, const std::string &aVersion = "1.1.0");
    /// What the platform answers to the question for the version, and on which network the device is.
    void Answer(const std::string &aVersion, const std::string &aNetwork = "wifi");
    /// The usual answer: to that list on both servers.
    std::string LeadTo(const std::string &aList) const;

    /// Frames until the game begins anew, which it then does.
    bool Finish();
    /// Frames until the player is asked that, who then confirms it.
    static bool Confirm(const std::string &aText);
    /// On the screen, of such a part.
    static std::string Text(const std::string &aPart);

    /// The text of a file outside of bundles, as the game finds it; or of an asset.
    static std::string Read(const std::string &aType, const std::string &aName);
    static std::string Read(const std::string &aAsset);
    /// What was fetched from both servers, without the hashes and the lists, in alphabetical order.
    std::string Fetched() const;
    /// With its hash, as the server has it.
    std::string NameOf(const std::string &aFile) const;

    void Init() override { mHasStarted = true; }
    void RestartGame() override { mHasRestarted = true; }

    ContentServer mMain, mSpare;
    std::string mList;
    bool mHasStarted = false, mHasRestarted = false;
    std::string mLines; // of the console

private:
    const Engine::Delegate<void(const std::string &, const std::string &, Engine::ELine)> mListener =
        [this](const std::string &aText, const std::string &, Engine::ELine) { mLines += aText + "\n"; };
};
