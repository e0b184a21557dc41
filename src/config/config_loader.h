// Holds the bytes of the current data version's table files. Derived loaders define where they come from.
#pragma once

#include "base/callback.h"
#include "config/coded_stream.h"

class ConfigLoader : public std::enable_shared_from_this<ConfigLoader> {
public:
    virtual ~ConfigLoader() = default;

    // The current loader; an EditorConfigLoader if none was set.
    static ConfigLoader& Instance();
    // Replaces the current loader and ends the earlier one.
    static void SetInstance(std::shared_ptr<ConfigLoader> loader);
    template <class Loader>
    static std::shared_ptr<Loader> Make() {
        auto loader = std::make_shared<Loader>();
        SetInstance(loader);
        return loader;
    }

    virtual std::string GetRootPath() const { return {}; }
    virtual std::string GetListFilePath() const { return {}; }

    // Starts loading the files, which may take many frames.
    void Init() { OnInit(); }
    virtual bool IsValid() const = 0;
    // Releases all files, and cancels those that are still loading.
    void Fini() {
        OnFini();
        datas_.clear();
    }

    // Returns the table file of that name, or null. A file is named after the class of its records, in lower case.
    std::shared_ptr<const std::string> Find(std::string_view name) const;
    // The same for scripts: calls `parse` with a reader of the file, if there is one.
    using Parse = base::Callback<void(std::shared_ptr<CodedInputStream>)>;
    void LoadConfigData(std::string_view name, const Parse& parse) const;

protected:
    virtual void OnInit() = 0;
    virtual void OnFini() = 0;

    std::map<std::string, std::shared_ptr<const std::string>, std::less<>> datas_;
};
