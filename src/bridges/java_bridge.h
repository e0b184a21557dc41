// Access to the phone's own services (channel login, store, push messages), which are Java classes with static methods.
#pragma once

#include "base/json.h"

class JavaBridge {
public:
    // Returns null if the method has no result. `argument` is a list for several arguments, and null for none.
    virtual base::Json CallStatic(const std::string& className, const std::string& method,
                                  const base::Json& argument) = 0;
    virtual ~JavaBridge() = default;
    virtual bool HasPhone() const { return true; }

    static JavaBridge& Instance();  // by default a ScriptedJava with the data folder's "Phone/answers.json"
    static void SetInstance(std::shared_ptr<JavaBridge> bridge);
};

// Calls the methods of one Java class.
class JavaClass {
public:
    explicit JavaClass(std::string name) : name_(std::move(name)) {}

    template <class... Arguments>
    void Call(const char* method, const Arguments&... arguments) const {
        JavaBridge::Instance().CallStatic(name_, method, Together(arguments...));
    }
    // Returns `otherwise` if there is no answer, or one of another type.
    template <class Result, class... Arguments>
    Result Get(const char* method, Result otherwise = {}, const Arguments&... arguments) const {
        base::Json answer = JavaBridge::Instance().CallStatic(name_, method, Together(arguments...));
        const base::Json& wanted = otherwise;
        // Signed and unsigned integers match, although type() tells them apart.
        const bool isWhole = answer.is_number_integer() && wanted.is_number_integer();
        return isWhole || answer.type() == wanted.type() ? answer.get<Result>() : otherwise;
    }

private:
    template <class... Arguments>
    static base::Json Together(const Arguments&... arguments) {
        if constexpr (sizeof...(arguments) == 0)
            return nullptr;
        else if constexpr (sizeof...(arguments) == 1)
            return base::Json(arguments...);
        else
            return base::Json::array({base::Json(arguments)...});
    }

    std::string name_;
};

// Replaces the phone where there is none: returns prepared answers, and records the latest calls.
class ScriptedJava final : public JavaBridge {
public:
    base::Json CallStatic(const std::string& className, const std::string& method, const base::Json& argument) override;
    bool HasPhone() const override { return !after.empty(); }

    // The answers by method. A list holds one answer for each of the next calls; the calls after them return null.
    std::map<std::string, base::Json> answers;
    // By method: new entries for `answers`, which take effect when the method is called. A placeholder in them, such as
    // "{doid}", is replaced by that member of the call's argument.
    std::map<std::string, base::Json> after;

    struct Question {
        std::string method;
        base::Json argument;
        bool operator==(const Question&) const = default;
    };
    std::vector<Question> asked;
    int Count(const std::string& method) const;
};
