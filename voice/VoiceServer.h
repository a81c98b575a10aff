#pragma once

#include <functional>
#include <memory>
#include <string>

/// Who sends messages: the game's key and secret, and the player.
struct Account
{
    std::string Key, Secret, Player;
};

/// Keeps messages, and gives them to whoever knows their address.
class VoiceServer
{
public:
    /// Gives the answer, or throws `Refusal`.
    using Answer = std::function<std::string()>;
    using Listener = std::function<void(const Answer &aAnswer)>;

    /// An address on the web, or a folder that stands for one.
    static std::unique_ptr<VoiceServer> At(const std::string &aPlace, const Account &aAccount);
    virtual ~VoiceServer() = default;

    /// The answer is its address.
    virtual void Send(const std::string &aMessage, Listener aListener) = 0;
    /// The answer is the message.
    virtual void Fetch(const std::string &aAddress, Listener aListener) = 0;

    /// Goes on with what is under way, and tells the listeners. False if there is nothing.
    virtual bool Advance() { return false; }
};
