#pragma once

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
    /// One has failed: from now on it seldom comes first, unless the others fail as often.
    void Avoid(const std::string &aPrefix);

private:
    std::mutex mMutex;
    std::map<std::string, double> mWeights; // by their prefixes
    std::minstd_rand mRandom{std::random_device()()};
};
