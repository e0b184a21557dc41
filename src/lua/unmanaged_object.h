// Base of objects that hold references into a Lua state and release them at a known moment.
#pragma once

#include "base/log.h"

class UnmanagedObject {
public:
    virtual ~UnmanagedObject() = default;  // releases the references if Dispose() wasn't called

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

// Releases a script, function, table or state, and leaves the variable empty.
template <class T>
void SafeDispose(T& target) {
    if (!target) return;
    if constexpr (requires { target->Dispose(); }) target->Dispose();
    target = T();
}
