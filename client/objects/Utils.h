#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace Quillmark::Game
{
class Version
{
public:
    static constexpr uint32_t mMajor = 0, mMinor = 0, mRevision = 0;

    /// "0.0.0"
    static std::string GetVersion();
};
}

namespace Quillmark::Framework
{
/// What scripts want to know of the device, as texts.
class Utils
{
public:
    static std::string GetComputerName();
    /// "192.168.0.17": in the network that it has joined by cable or by air. Empty if there is none.
    static std::string GetInternalIP();
    /// "2024-03-05 07:05", by its own clock.
    static std::string GetTime();
    static std::string GetYear();

    /// Removes an element and puts the last one in its place: quick, where the order doesn't matter.
    template <class T>
    static void RemoveAtLast(std::vector<T> &aList, int32_t i)
    {
        const auto last = std::ssize(aList) - 1;
        if (last <= 0) return aList.clear();
        if (i != last) std::swap(aList.at(size_t(i)), aList.back());
        aList.pop_back();
    }
};
}
