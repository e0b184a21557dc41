/*
 * Gives scripts helpers for listing files, walking through script values, comparing enumerations
 * and hashing text. The helpers that take a Slot look at its kind before they read it, since a
 * script can pass any value. Enumerations go through one conversion, EnumToInt, which throws for
 * anything but an integer. The DESCRIBE blocks register the types and members under the names that
 * scripts use.
 */
#include "utils/script_utilities.h"

#include <fnmatch.h>

#include <filesystem>

#include "base/log.h"
#include "base/text.h"
#include "engine/files.h"
#include "engine/storage.h"
#include "net/security/digest.h"

using base::Slot;
using base::ValueKind;

namespace Framework {

static constexpr const char* SKIP_GUIDE = "Local_Editor_SkipGuide";

bool LuaHelperUtil::SkipGuide() {
    // Without a stored setting this reads 0, so guides are shown; SetSkipGuide stores 1 or 0.
    return engine::Storage::GetInt(SKIP_GUIDE, 0) > 0;
}
void LuaHelperUtil::SetSkipGuide(bool skip) {
    engine::Storage::SetInt(SKIP_GUIDE, skip);
}

std::vector<std::string> LuaHelperUtil::GetFilesAtPath(const std::string& path, const std::string& searchPattern,
                                                       bool recursive) {
    // For example, "a[1]*" becomes "a[[]1]*", which matches "a[1].txt"; unescaped, it would match
    // "a1.txt" instead.
    const std::string pattern = base::Replace(searchPattern, "[", "[[]");  // escapes "[": only * and ? are wildcards
    std::vector<std::string> files;
    auto options = std::filesystem::directory_options::skip_permission_denied;
    std::filesystem::recursive_directory_iterator entry(engine::Files::Own(path), options), end;
    for (; entry != end; ++entry) {
        // Has to be repeated for each entry, because advancing the iterator turns recursion on
        // again.
        if (!recursive) entry.disable_recursion_pending();
        if (entry->is_regular_file() && fnmatch(pattern.c_str(), entry->path().filename().c_str(), FNM_NOESCAPE) == 0)
            files.push_back(std::filesystem::absolute(entry->path()).lexically_normal());
    }
    // Directories are iterated in an unspecified order; sorting makes the result repeatable.
    std::sort(files.begin(), files.end());
    return files;
}

void LuaHelperUtil::EnumerableForEach(Slot enumerable, base::Callback<void(Slot)> action) {
    ValueKind kind = enumerable.Kind();
    if (kind != ValueKind::List && kind != ValueKind::Record) enumerable.Refuse("a list or map");
    // The first argument is dropped: the action gets only the value, as a slot of the same store.
    enumerable.values->ForEach(enumerable.at, [&](int, int value) { action(Slot{enumerable.values, value}); });
}

base::Pushed LuaHelperUtil::GetListValue(Slot list, int index) {
    if (list.Kind() != ValueKind::List) list.Refuse("a list");
    size_t length = list.values->Length(list.at);
    // With 3 elements, 0 to 2 are valid and 3 throws "index 3 of 3". The sign is tested before the
    // cast, which would turn -1 into a huge number.
    if (index < 0 || size_t(index) >= length)
        throw std::out_of_range("index " + std::to_string(index) + " of " + std::to_string(length));
    list.values->Element(list.at, size_t(index));
    return {};
}

// In scripts, the values of enumerations are plain integers.
bool LuaHelperUtil::IsEqualEnum(Slot a, Slot b) {
    // Nil or a non-integer on either side throws instead of comparing as unequal.
    return EnumUtility::EnumToInt(a) == EnumUtility::EnumToInt(b);
}

bool LuaHelperUtil::IsNullObj(Slot obj) {
    if (obj.Kind() == ValueKind::Null) return true;
    // IsMissing is asked only if the object has a type; one without a type counts as not null.
    return obj.Kind() == ValueKind::Object && obj.values->GetObject(obj.at).type &&
           obj.values->GetObject(obj.at).IsMissing();
}

std::string Md5UtilsForLua::str_tolower_Md532(const std::string& str) {
    // An empty text gives an empty result, not the MD5 digest of zero bytes.
    if (str.empty()) {
        base::log::Info("input str in function str_tolower_Md532 IsNullOrEmpty! ");
        return "";
    }
    return Vortel::Common::Security::MD5Hash::Digest(std::string_view(str)).ToString();
}

int EnumUtility::EnumToInt(Slot e) {
    if (e.Kind() == ValueKind::Null) throw base::ValueError("EnumToInt param is nil.");
    if (e.Kind() != ValueKind::Integer) throw base::ValueError("EnumToInt param is not enum.");
    return base::Convert<int>::Read(*e.values, e.at);
}

DESCRIBE(LuaHelperUtil, "Framework.LuaHelperUtil") {
    using Util = LuaHelperUtil;
    type.constructor<>();
    MEMBERS(GetFilesAtPath, EnumerableForEach, GetListValue, IsEqualEnum, LongToDouble, IsNullObj);
    PROPERTIES(IsQarnEditor);
    type.staticProperty("SkipGuide", &Util::SkipGuide, &Util::SetSkipGuide);
}
DESCRIBE(Md5UtilsForLua, "Framework.Md5UtilsForLua") {
    type.constructor<>();
    MEMBERS(str_tolower_Md532);
}
DESCRIBE(EnumUtility, "Framework.EnumUtility") {
    type.constructor<>();
    MEMBERS(EnumToInt);
}

}  // namespace Framework

void UnitTest::IsTrue(bool isTrue) {
    if (!isTrue) throw std::runtime_error("Failed!");
}
DESCRIBE(UnitTest, "UnitTest") {
    MEMBERS(IsTrue);
}

namespace LogicData {

DESCRIBE(RoleInfoLogicData, "LogicData.RoleInfoLogicData") {
    type.constructor<>();
    MEMBERS(UserID, ZoneId, ServerId, Name, State, PosX, PoxY, Reputation, Influence);
}

}  // namespace LogicData
