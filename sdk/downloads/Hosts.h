#pragma once

#include <chrono>
#include <mutex>
#include <random>
#include <set>
#include <string>
#include <vector>

/// Servers that all offer the same files. Fast and cheap ones are taken more often. From any thread.
class Hosts
{
public:
    /// The address begins with `aPrefix`, which may also be a folder of this machine. Of one that is there already,
    /// speed and price are new.
    void Add(std::string aPrefix, int32_t aSpeed, int32_t aPrice);
    /// Gives the beginning of the address, or an empty text if there are only those that don't count.
    std::string Pick(const std::set<std::string> &aWithout);
    /// One has failed: for a while it is taken only where the others have failed too.
    void Avoid(const std::string &aPrefix);

private:
    using Clock = std::chrono::steady_clock;
    struct Host
    {
        std::string Prefix;
        double Weight = 0;
        Clock::time_point IsAvoidedUntil;
    };

    std::mutex mMutex;
    std::vector<Host> mHosts;
    std::minstd_rand mRandom{std::random_device()()};
};
