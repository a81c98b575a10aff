#pragma once

#include <memory>

/// Base of plain classes of which there is one at a time. Main thread only. `class VideoPlayManager : public
/// TSingleton<VideoPlayManager>`.
template <class T>
class TSingleton
{
public:
    /// Made when it is first asked for.
    static std::shared_ptr<T> GetInstance()
    {
        if (!s_Instance) s_Instance = std::make_shared<T>();
        return s_Instance;
    }
    /// Forgets it: the next call makes a new one. The old one ends with its last user.
    static void DestroyInstance() { s_Instance = nullptr; }

private:
    static inline std::shared_ptr<T> s_Instance;
};
