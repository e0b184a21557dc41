#include "utils/variable_table.h"

#include "engine/engine.h"
#include "framework/pool.h"

namespace {

// Records of all tables that wait to be used again.
template <class Record>
struct ParameterPool : Framework::Pool<Record> {
    ParameterPool() : Framework::Pool<Record>(Framework::Pool<Record>::UNLIMITED) {}
};

}  // namespace

VariableTable::Record VariableTable::Spawn(Type type) {
    Record record = engine::Current().Service<ParameterPool<Record>>().Spawn();
    if (!record) record = std::make_unique<VariableValue>();
    record->ValueType = type;
    return record;
}

void VariableTable::Clear() {
    for (auto& [name, record] : _parameterDict) {
        record->slots = {};
        engine::Current().Service<ParameterPool<Record>>().Recycle(std::move(record));
    }
    _parameterDict.Clear();
}

DESCRIBE(VariableTable, "VariableTable") {
    using Table = VariableTable;
    type.constructor<>();
    type.property("IsEmpty", &Table::IsEmpty);
    type.method("HasParameter", &Table::HasParameter).method("Clear", &Table::Clear).method("Dispose", &Table::Dispose);
    type.method("SetIntegerParameter", &Table::SetIntegerParameter);
    type.method("SetFloatParameter", &Table::SetFloatParameter);
    type.method("SetBoolParameter", &Table::SetBoolParameter);
    type.method("SetStringParameter", &Table::SetStringParameter);
    type.method("SetActionParameter", &Table::SetActionParameter);
    type.method("SetLuaFunctionParameter", &Table::SetLuaFunctionParameter);
    type.method("GetObjectParameter", &Table::GetObjectParameter);
    type.method("GetIntegerParameter", &Table::GetIntegerParameter);
    type.method("GetFloatParameter", &Table::GetFloatParameter);
    type.method("GetBoolParameter", &Table::GetBoolParameter);
    type.method("GetStringParameter", &Table::GetStringParameter);
    type.method("GetActionParameter", &Table::GetActionParameter);
    type.method("GetLuaFunctionParameter", &Table::GetLuaFunctionParameter);
    type.method("HasObjectParameter", &Table::HasObjectParameter);
    type.method("HasIntegerParameter", &Table::HasIntegerParameter);
    type.method("HasFloatParameter", &Table::HasFloatParameter);
    type.method("HasBoolParameter", &Table::HasBoolParameter);
    type.method("HasStringParameter", &Table::HasStringParameter);
    type.method("HasActionParameter", &Table::HasActionParameter);
    type.method("HasLuaFunctionParameter", &Table::HasLuaFunctionParameter);
}
