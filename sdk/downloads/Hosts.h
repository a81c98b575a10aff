#pragma once

#include <chrono>
#include <map>
#include <mutex>
#include <random>
#include <string>
#include <vector>

/// Servers that all offer the same files. Fast and cheap ones come first more often. From any thread.
class Hosts
{
public:
    /// The address begins with `aPrefix`, which may also be a folder of this machine.
    void Add(std::string aPrefix, int32_t aSpeed, int32_t aPrice);
    /// In the order in which a file is to be asked for.
    std::vector<std::string> InOrder();
    /// One has failed: for a while it seldom comes first, unless the others have failed too.
    void Avoid(const std::string &aPrefix);

private:
    using Clock = std::chrono::steady_clock;
    struct Host
    {
        double Weight = 0;
        Clock::time_point AvoidedUntil{};
    };

    std::mutex mMutex;
    std::map<std::string, Host> mHosts; // by their prefixes
    std::minstd_rand mRandom{std::random_device()()};
};
