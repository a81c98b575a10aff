#pragma once

#include <cstdint>
#include <string_view>

/// The editor's debug log. In the client it is silent whatever its switches say, so calls of it can stay in the code.
class EditorDebug
{
public:
    enum class DebugLevel : int32_t
    {
        normal,
        pool,
        warning,
        error,
        net,
        res,
        sdkLogin,
    };

    static inline bool m_showLog = false, m_debugNormalEnable = false, m_debugPoolEnable = false,
                       m_debugWarning = false, m_debugError = false, m_debugNet = false, m_debugRes = false,
                       m_cheatCheck = false;

    static void Log(std::string_view) {}
    static void LogWarning(std::string_view) {}
    static void Error(std::string_view) {}
    static void Net(std::string_view) {}
    static void Res(std::string_view) {}

    template <class... Args>
    static void LogFormat(std::string_view, const Args &...)
    {
    }
    template <class... Args>
    static void NetFormat(std::string_view, const Args &...)
    {
    }
};
