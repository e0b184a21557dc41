// What holds parts of a Lua state and lets go of them at a known moment.
#pragma once

#include "base/log.h"

class UnmanagedObject {
public:
    virtual ~UnmanagedObject() = default;  // whoever wasn't disposed lets go of everything now

    void Dispose() {
        if (m_disposed) return base::log::Error("Invalid dispose!");
        m_disposed = true;
        Release();
    }

protected:
    virtual void Release() = 0;

private:
    bool m_disposed = false;
};

// Disposes what is there and leaves nothing: a script, a function, a table, a state.
template <class T>
void SafeDispose(T& target) {
    if (!target) return;
    if constexpr (requires { target->Dispose(); }) target->Dispose();
    target = T();
}
