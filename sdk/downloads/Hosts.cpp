#include "Hosts.h"

#include "../Settings.h"

#include <algorithm>
#include <filesystem>
#include <ranges>

static constexpr double LEAST = 1e-9; // a weight that is as good as none, as long as there is a better host

void Hosts::Add(std::string aPrefix, int32_t aSpeed, int32_t aPrice)
{
    if (aPrefix.empty()) return;
    std::error_code error;
    const std::filesystem::path folder = LibraryFolder() / std::filesystem::path(aPrefix);
    if (std::filesystem::is_directory(folder, error)) aPrefix = "file://" + std::filesystem::canonical(folder).string();
    while (aPrefix.ends_with('/')) aPrefix.pop_back();
    const std::lock_guard lock(mMutex);
    mHosts[aPrefix].Weight = std::max(aSpeed / double(std::max(aPrice, 1)), LEAST);
}

std::vector<std::string> Hosts::InOrder()
{
    const std::lock_guard lock(mMutex);
    std::multimap<double, std::string> order; // of clocks that ring by chance: the first as often as its weight says
    for (const auto &[prefix, host] : mHosts)
    {
        const double weight = host.Weight * (Clock::now() < host.AvoidedUntil ? LEAST : 1);
        order.emplace(std::exponential_distribution(weight)(mRandom), prefix);
    }
    const auto prefixes = order | std::views::values;
    return {prefixes.begin(), prefixes.end()};
}

void Hosts::Avoid(const std::string &aPrefix)
{
    constexpr std::chrono::seconds WHILE{30};
    const std::lock_guard lock(mMutex);
    mHosts[aPrefix].AvoidedUntil = Clock::now() + WHILE;
}
