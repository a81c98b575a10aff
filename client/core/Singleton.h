#pragma once

#include <memory>
#include <utility>

namespace Quillmark::Framework
{
/// Base of plain managers: there is one of each, made when it is first asked for, on the main thread, and kept to the
/// end. `class InputInterface : public Singleton<InputInterface>`.
template <class T>
class Singleton
{
public:
    Singleton(const Singleton &) = delete;

    static T &Instance()
    {
        if (sInstance) return *sInstance;
        sInstance = new T; // before `Init`, which may ask for it
        try
        {
            sInstance->Init(false);
        }
        catch (...)
        {
            delete std::exchange(sInstance, nullptr);
            throw;
        }
        return *sInstance;
    }

    /// As `Instance`, but makes none.
    static T *Existing() { return sInstance; }

    /// Once when it is made, unforced; and whenever somebody forces it.
    virtual void Init(bool /*aForced*/) {}

protected:
    Singleton() = default;
    virtual ~Singleton() = default;

private:
    static inline T *sInstance = nullptr;
};
}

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
    /// As `GetInstance`, but makes none.
    static std::shared_ptr<T> Existing() { return s_Instance; }
    /// Forgets it: the next call makes a new one. The old one ends with its last user.
    static void DestroyInstance() { s_Instance = nullptr; }

private:
    static inline std::shared_ptr<T> s_Instance;
};
