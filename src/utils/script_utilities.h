// Small helpers for what is inconvenient in Lua, and records for scripts.
#pragma once

#include "base/describe.h"

namespace Framework {

struct LuaHelperUtil {
    // Whether guides (tutorials) are skipped. The setting is stored on the device.
    static bool SkipGuide();
    static void SetSkipGuide(bool skip);
    static bool IsQarnEditor() { return false; }

    // Full paths of the files whose names match the pattern, in which * stands for any characters and ? for one.
    static std::vector<std::string> GetFilesAtPath(const std::string& path, const std::string& searchPattern,
                                                   bool recursive);
    static void EnumerableForEach(base::Slot enumerable, base::Callback<void(base::Slot)> action);
    static base::Pushed GetListValue(base::Slot list, int index);  // counted from 0
    static bool IsEqualEnum(base::Slot a, base::Slot b);
    static double LongToDouble(int64_t num, double toParam) { return double(num) / toParam; }
    static bool IsNullObj(base::Slot obj);  // true for nil and for a destroyed object
};

struct Md5UtilsForLua {
    static std::string str_tolower_Md532(const std::string& str);  // 32 hexadecimal digits; none for an empty text
};

struct EnumUtility {
    static int EnumToInt(base::Slot e);
};

}  // namespace Framework

struct UnitTest {
    static void IsTrue(bool isTrue);  // throws if it is false
};

namespace LogicData {

// The player's character. Its ids and name are reported to the distribution channel's SDK.
struct RoleInfoLogicData {
    using IsObject = void;
    int64_t UserID = 0;
    int ZoneId = 0;
    int ServerId = 0;
    std::string Name;
    int State = 0;
    int PosX = 0;
    int PoxY = 0;
    int Reputation = 0;
    int Influence = 0;
};

struct SimpleLogicData {
    int id = 0;
};
struct SimpleTable {
    base::OrderedMap<int, SimpleLogicData> dict_;
};

}  // namespace LogicData
