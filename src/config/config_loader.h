// Holds the bytes of the table files of the current data version. Where they come from is for the derived loaders.
#pragma once

#include "base/common.h"

class ConfigLoader {
public:
    virtual ~ConfigLoader() = default;

    // The current loader, or none.
    static const std::shared_ptr<ConfigLoader>& Instance() { return instance_; }
    static void SetInstance(std::shared_ptr<ConfigLoader> loader) { instance_ = std::move(loader); }

    // Starts gathering the files, which may take many frames.
    void Init() { OnInit(); }
    virtual bool IsValid() const = 0;
    // Forgets all files.
    void Fini() {
        OnFini();
        datas_.clear();
    }

    // The file of that name (the record's class in lower case), or none.
    const std::vector<uint8_t>* Find(std::string_view name) const {
        auto found = datas_.find(name);
        return found == datas_.end() ? nullptr : &found->second;
    }

protected:
    virtual void OnInit() = 0;
    virtual void OnFini() = 0;

    std::map<std::string, std::vector<uint8_t>, std::less<>> datas_;

private:
    static inline std::shared_ptr<ConfigLoader> instance_;
};
