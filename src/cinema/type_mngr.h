// Which members of components cinemas animate, by the names that their tracks give. The classes' descriptions say what
// members there are; some classes have more that only cinemas know.
#pragma once

#include <deque>

#include "base/type.h"

namespace Cinema {

struct ClassInfo {
    const base::Type* type;
    std::string displayName;  // what old cinemas call it

    // What the cinema does in its own way, by either name.
    struct Method {
        std::string name, internalName;
        int32_t paramType;
    };
    std::vector<Method> methods;
    std::vector<std::string_view> hidden = {};  // members that would be in the way of these

    // The kind of track that animates the member: DataType::NONE when none does, nothing when there is no such member.
    std::optional<int32_t> FindParamType(std::string_view member) const;
    // A member of the description that can be read and written.
    const base::Member* FindMember(std::string_view member) const;
};

class TypeMngr {
public:
    static TypeMngr& Instance();

    void Register(const base::Type& type);                            // once is enough
    void Register(const base::Type& type, ClassInfo::Method method);  // a game's own; see object_maker.h
    // By the class's short name. The first registered one has it.
    const ClassInfo* FindClassInfo(std::string_view className) const;
    const ClassInfo* FindClassInfoByName(std::string_view displayName) const;

private:
    TypeMngr();
    ClassInfo& InfoOf(const base::Type& type);
    std::deque<ClassInfo> classes_;
};

}  // namespace Cinema
