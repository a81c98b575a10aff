#pragma once

#include <memory>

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
        static T *instance = nullptr; // set before `Init`, which may ask for it
        if (instance) return *instance;
        instance = new T;
        try
        {
            instance->Init(false);
        }
        catch (...)
        {
            delete instance;
            instance = nullptr;
            throw;
        }
        return *instance;
    }

    /// Once when it is made, unforced; and whenever somebody forces it.
    virtual void Init(bool /*aForced*/) {}

protected:
    Singleton() = default;
    virtual ~Singleton() = default;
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
    /// Forgets it: the next call makes a new one. The old one ends with its last user.
    static void DestroyInstance() { s_Instance = nullptr; }

private:
    static inline std::shared_ptr<T> s_Instance;
};
