#pragma once

#include <string>
#include <vector>

namespace Engine
{
/// Named layers that lie over each other: all of one is drawn before anything of the next. "Default" is the lowest.
class SortingLayer
{
public:
    /// From the lowest up, without "Default".
    static void SetNames(std::vector<std::string> aNames);

    SortingLayer() = default;
    /// Throws `std::invalid_argument` if there is no such layer.
    explicit SortingLayer(const std::string &aName);

    const std::string &Name() const;
    int32_t Rank() const { return mRank; }

private:
    int32_t mRank = 0;
};
}
