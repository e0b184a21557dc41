// Singletons, created at first use.
#pragma once

#include "base/class_name.h"
#include "base/format.h"
#include "base/log.h"

namespace base {

// T derives from Singleton<T>, makes it a friend and has a private constructor without arguments, so that nothing else
// can create one. The first call may come from any thread. The instance lives until the process ends.
template <class T>
class Singleton {
public:
    // An exception of the constructor is logged and rethrown; the next call tries again.
    static T& Instance() {
        static T* const instance = Make();
        return *instance;
    }

private:
    static T* Make() {
        static_assert(!std::is_default_constructible_v<T>, "The constructor of a singleton is private");
        try {
            return new T;
        } catch (const std::exception& error) {
            log::Error(Format("游戏内部错误。单例 Singleton<{0}> 创建失败：{1}", ClassName(typeid(T)), error));
            throw;
        }
    }
};
template <class T>
using SingletonThreadSafe = Singleton<T>;

}  // namespace base
