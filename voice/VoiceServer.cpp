/*
 * Chooses where messages are kept: a web server for an http or https place, otherwise a folder.
 * The folder's listener is called before Send or Fetch returns, so the inherited Advance has
 * nothing to do. The file is written or read only when the listener calls the answer it is given.
 */
#include "VoiceServer.h"

#include "Refusal.h"
#include "Settings.h"
#include "WebServer.h"
#include "engine/core/Files.h"

namespace
{
/// Serves all who play on this machine.
class FolderServer : public VoiceServer
{
public:
    explicit FolderServer(std::filesystem::path aFolder) : mFolder(std::move(aFolder)) {}

    void Send(const std::string &aMessage, Listener aListener) override
    {
        aListener(
            [&]
            {
                char name[17];
                // Named by content, so the same bytes sent again go to the same file. A hash of
                // 0x2a gives voice:000000000000002a.
                std::snprintf(name, sizeof name, "%016zx", std::hash<std::string>()(aMessage));
                Engine::Files::Write(mFolder / name, aMessage);
                return SCHEME + name;
            });
    }
    void Fetch(const std::string &aAddress, Listener aListener) override
    {
        aListener(
            [&]
            {
                const std::string name = aAddress.starts_with(SCHEME) ? aAddress.substr(SCHEME.size()) : "";
                // Hex digits leave no room for a slash or a dot, so voice:../a is refused.
                const bool isName = !name.empty() && name.find_first_not_of("0123456789abcdef") == name.npos;
                if (!isName || !std::filesystem::exists(mFolder / name))
                    throw Refusal(ERefusal::UNKNOWN, "there is no such message in " + mFolder.string());
                return Engine::Files::ReadText(mFolder / name);
            });
    }

private:
    inline static const std::string SCHEME = "voice:";
    const std::filesystem::path mFolder;
};
}

std::unique_ptr<VoiceServer> VoiceServer::At(const std::string &aPlace, const Account &aAccount)
{
    if (aPlace.starts_with("http://") || aPlace.starts_with("https://"))
        return std::make_unique<Engine::WebServer>(aPlace, aAccount);
    // An absolute place replaces LibraryFolder() when the paths are joined.
    return std::make_unique<FolderServer>(LibraryFolder() / std::filesystem::path(aPlace));
}
