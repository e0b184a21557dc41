/*
 * Runs a command's handlers, and logs its name if there are none.
 */
#include "cinema/registries.h"

namespace Cinema {

void CmdParse::ExeCmd(const std::string& name, const std::vector<base::Value>& args) const {
    if (!Call(name, args)) base::log::Info("<color=green>影片内未支持命令处理 : " + name + "</color>");
}

}  // namespace Cinema
