#include "Hosts.h"

#include "../Settings.h"

#include <algorithm>
#include <filesystem>

void Hosts::Add(std::string aPrefix, int32_t aSpeed, int32_t aPrice)
{
    std::error_code error;
    const std::filesystem::path folder = LibraryFolder() / std::filesystem::path(aPrefix);
    if (!aPrefix.empty() && std::filesystem::is_directory(folder, error))
        aPrefix = "file://" + std::filesystem::canonical(folder).string();
    while (aPrefix.ends_with('/')) aPrefix.pop_back();
    const std::lock_guard lock(mMutex);
    auto host = std::ranges::find(mHosts, aPrefix, &Host::Prefix);
    if (host == mHosts.end()) host = mHosts.insert(host, {std::move(aPrefix), 0, {}});
    host->Weight = std::max(aSpeed, 0) / double(std::max(aPrice, 1));
}

std::string Hosts::Pick(const std::set<std::string> &aWithout)
{
    constexpr double SELDOM = 1e-9; // as good as never, as long as there is a better one
    const std::lock_guard lock(mMutex);
    std::vector<double> weights;
    const auto now = Clock::now();
    for (const Host &host : mHosts)
        weights.push_back(aWithout.contains(host.Prefix)
                              ? 0
                              : std::max(host.Weight, SELDOM) * (now < host.IsAvoidedUntil ? SELDOM : 1));
    if (std::ranges::count(weights, 0) == std::ssize(weights)) return {};
    return mHosts[std::discrete_distribution<size_t>(weights.begin(), weights.end())(mRandom)].Prefix;
}

void Hosts::Avoid(const std::string &aPrefix)
{
    constexpr std::chrono::seconds WHILE{30};
    const std::lock_guard lock(mMutex);
    const auto host = std::ranges::find(mHosts, aPrefix, &Host::Prefix);
    if (host != mHosts.end()) host->IsAvoidedUntil = Clock::now() + WHILE;
}
