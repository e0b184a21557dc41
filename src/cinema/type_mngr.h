// Finds the component members that a track can animate, by their names. Most are described with DESCRIBE; a few classes
// have additional ones, which only cinemas know.
#pragma once

#include <deque>

#include "base/type.h"

namespace Cinema {

struct ClassInfo {
    const base::Type* type;
    std::string displayName;  // the class's name in old cinema files

    // A member with a type of track of its own, such as "PlayClip" of Animation. Tracks may use either name.
    struct Method {
        std::string name, internalName;
        int32_t paramType;
    };
    std::vector<Method> methods;
    std::vector<std::string_view> hidden = {};  // members that FindMember() ignores, even if DESCRIBE lists them

    // The type of track that animates the member: DataType::NONE if none can, nullopt if the member is neither in
    // `methods` nor found by FindMember().
    std::optional<int32_t> FindParamType(std::string_view member) const;
    // A member of the class description; nullptr for one that is hidden, obsolete, read-only or write-only.
    const base::Member* FindMember(std::string_view member) const;
};

class TypeMngr {
public:
    static TypeMngr& Instance();

    void Register(const base::Type& type);                            // does nothing for a known class
    void Register(const base::Type& type, ClassInfo::Method method);  // for a game's own tracks; see object_maker.h
    // Takes the class's name without its namespace. If several classes have it, the first registered one is found.
    const ClassInfo* FindClassInfo(std::string_view className) const;
    const ClassInfo* FindClassInfoByName(std::string_view displayName) const;

private:
    TypeMngr();
    ClassInfo& InfoOf(const base::Type& type);
    std::deque<ClassInfo> classes_;
};

}  // namespace Cinema
