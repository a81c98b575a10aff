#pragma once

#include <cstdint>
#include <string>

namespace Quillmark::AssetTool
{
/// Where a game may count what it loads. The client itself keeps no statistics.
struct AssetStatistics
{
    static void Init() {}
    static void Asset(const std::string & /*aAssetName*/, int32_t /*aTimes*/) {}
    static void Bundle(const std::string & /*aAssetName*/, int32_t /*aTimes*/) {}
};
}
