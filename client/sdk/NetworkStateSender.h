#pragma once

#include <string>
#include <vector>

/// Gathers what went wrong with requests to the platform, and reports it together with a look at the network. Main
/// thread only.
class NetworkStateSender
{
public:
    static NetworkStateSender &GetInst();

    void AddToBuffer(const std::string &aInfo) { mInfos.push_back(aInfo); }
    /// Each frame, if the configuration wants reports: asks for that look as soon as there is something to report.
    void Update();
    void BeginToGet();
    void OnGetResult(const std::string &aJson);

private:
    std::vector<std::string> mInfos;
    bool mIsGetting = false;
};
