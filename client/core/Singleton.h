#pragma once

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
