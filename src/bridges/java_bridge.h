// The phone's own services (channel login, store, push messages) are Java classes with static methods.
#pragma once

#include "base/json.h"

class JavaBridge {
public:
    // Answers with nothing where the method has no result. Several arguments come as a list, none as nothing.
    virtual base::Json CallStatic(const std::string& className, const std::string& method,
                                  const base::Json& argument) = 0;
    virtual ~JavaBridge() = default;
    virtual bool HasPhone() const { return true; }

    static JavaBridge& Instance();  // when none was set, a ScriptedJava that plays "Phone/answers.json" of the data
    static void SetInstance(std::shared_ptr<JavaBridge> bridge);
};

// A class on the other side.
class JavaClass {
public:
    explicit JavaClass(std::string name) : name_(std::move(name)) {}

    template <class... Arguments>
    void Call(const char* method, const Arguments&... arguments) const {
        JavaBridge::Instance().CallStatic(name_, method, Together(arguments...));
    }
    // An answer of another kind is as good as none.
    template <class Result, class... Arguments>
    Result Get(const char* method, Result otherwise = {}, const Arguments&... arguments) const {
        base::Json answer = JavaBridge::Instance().CallStatic(name_, method, Together(arguments...));
        const base::Json& wanted = otherwise;
        const bool isWhole = answer.is_number_integer() && wanted.is_number_integer();  // with and without a sign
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

// Stands in where there is no phone: gives the answers that it was told, and keeps what it was asked.
class ScriptedJava final : public JavaBridge {
public:
    base::Json CallStatic(const std::string& className, const std::string& method, const base::Json& argument) override;
    bool HasPhone() const override { return !after.empty(); }

    // By method. A list holds the answers of the next calls, one each, and nothing after them.
    std::map<std::string, base::Json> answers;
    // What the answers are from then on that a method has been called. Its argument's members may stand in them:
    // "{doid}".
    std::map<std::string, base::Json> after;

    struct Question {
        std::string method;
        base::Json argument;
        bool operator==(const Question&) const = default;
    };
    std::vector<Question> asked;
    int Count(const std::string& method) const;
};
