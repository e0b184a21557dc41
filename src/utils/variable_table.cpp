/*
 * Takes the records of a table from a pool that all tables share, and returns them when the table
 * is cleared, so that they can be used again.
 */
#include "utils/variable_table.h"

#include "engine/engine.h"
#include "framework/pool.h"

namespace {

// Pool of unused records, shared by all tables.
template <class Record>
struct ParameterPool : Framework::Pool<Record> {
    ParameterPool() : Framework::Pool<Record>(Framework::Pool<Record>::UNLIMITED) {}
};

}  // namespace

VariableTable::Record VariableTable::Spawn(Type type) {
    Record record = engine::Current().Service<ParameterPool<Record>>().Spawn();
    if (!record) record = std::make_unique<VariableValue>();
    // A reused record still has its old type, so the type is set in either case.
    record->ValueType = type;
    return record;
}

void VariableTable::Clear() {
    for (auto& [name, record] : parameterDict_) {
        // Resets all slots, not just the one of the record's type, because Set also writes when
        // the type differs. This drops the table's hold on objects and callbacks before the record
        // is pooled.
        record->slots = {};
        engine::Current().Service<ParameterPool<Record>>().Recycle(std::move(record));
    }
    // The entries now hold null records, which Has would dereference.
    parameterDict_.Clear();
}

DESCRIBE(VariableTable, "VariableTable") {
    type.constructor<>();
    MEMBERS(HasParameter, Clear, Dispose, SetIntegerParameter, SetFloatParameter, SetBoolParameter, SetStringParameter,
            SetActionParameter, SetLuaFunctionParameter, GetObjectParameter, GetIntegerParameter, GetFloatParameter,
            GetBoolParameter, GetStringParameter, GetActionParameter, GetLuaFunctionParameter, HasObjectParameter,
            HasIntegerParameter, HasFloatParameter, HasBoolParameter, HasStringParameter, HasActionParameter,
            HasLuaFunctionParameter);
    PROPERTIES(IsEmpty);
}
