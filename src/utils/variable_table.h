// Named values of fixed types that are handed to code that runs later, such as a widget's script.
#pragma once

#include "lua/binding/lua_references.h"

// A name keeps the type that it was first set with until the table is cleared: setting it with another type has no
// visible effect.
class VariableTable {
public:
    using IsObject = void;  // scripts use the client's table, not a copy
    using Action = base::Callback<void()>;

    VariableTable() = default;
    VariableTable(const VariableTable&) = delete;

    bool IsEmpty() const { return parameterDict_.empty(); }
    bool HasParameter(const std::string& name) const { return parameterDict_.Contains(name); }
    void Clear();
    void Dispose() { Clear(); }

    void SetIntegerParameter(const std::string& name, int value) { Set<Integer>(name, value); }
    void SetFloatParameter(const std::string& name, float value) { Set<Float>(name, value); }
    void SetBoolParameter(const std::string& name, bool value) { Set<Bool>(name, value); }
    void SetStringParameter(const std::string& name, const base::Text& value) { Set<String>(name, value); }
    void SetActionParameter(const std::string& name, const Action& value) { Set<ActionValue>(name, value); }
    void SetLuaFunctionParameter(const std::string& name, const LuaFunction& value) { Set<Function>(name, value); }

    // These throw "invalid parameter: " and the name if the name is missing or has another type. There is no setter for
    // objects.
    const base::Object& GetObjectParameter(const std::string& name) const { return Get<Object>(name); }
    int GetIntegerParameter(const std::string& name) const { return Get<Integer>(name); }
    float GetFloatParameter(const std::string& name) const { return Get<Float>(name); }
    bool GetBoolParameter(const std::string& name) const { return Get<Bool>(name); }
    const base::Text& GetStringParameter(const std::string& name) const { return Get<String>(name); }
    const Action& GetActionParameter(const std::string& name) const { return Get<ActionValue>(name); }
    const LuaFunction& GetLuaFunctionParameter(const std::string& name) const { return Get<Function>(name); }

    bool HasObjectParameter(const std::string& name) const { return Has(name, Object); }
    bool HasIntegerParameter(const std::string& name) const { return Has(name, Integer); }
    bool HasFloatParameter(const std::string& name) const { return Has(name, Float); }
    bool HasBoolParameter(const std::string& name) const { return Has(name, Bool); }
    bool HasStringParameter(const std::string& name) const { return Has(name, String); }
    bool HasActionParameter(const std::string& name) const { return Has(name, ActionValue); }
    bool HasLuaFunctionParameter(const std::string& name) const { return Has(name, Function); }

private:
    enum Type : int { Object, Integer, Float, Bool, String, ActionValue, Function };
    using Slots = std::tuple<base::Object, int, float, bool, base::Text, Action, LuaFunction>;  // indexed by Type
    struct VariableValue {
        Type ValueType;
        Slots slots;
    };
    using Record = std::unique_ptr<VariableValue>;
    static Record Spawn(Type type);

    template <Type TYPE, class Value>
    void Set(const std::string& name, const Value& value) {
        Record& record = parameterDict_[name];
        if (!record) record = Spawn(TYPE);
        std::get<TYPE>(record->slots) = value;
    }
    template <Type TYPE>
    const std::tuple_element_t<TYPE, Slots>& Get(const std::string& name) const {
        if (!Has(name, TYPE)) throw std::invalid_argument("invalid parameter: " + name);
        return std::get<TYPE>((*parameterDict_.Find(name))->slots);
    }
    bool Has(const std::string& name, Type type) const {
        const Record* record = parameterDict_.Find(name);
        return record && (*record)->ValueType == type;
    }

    base::OrderedMap<std::string, Record> parameterDict_;
};
