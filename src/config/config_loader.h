// Holds the bytes of the table files of the current data version. Where they come from is for the derived loaders.
#pragma once

#include "base/callback.h"
#include "config/coded_stream.h"

class ConfigLoader : public std::enable_shared_from_this<ConfigLoader> {
public:
    virtual ~ConfigLoader() = default;

    // The current loader; an EditorConfigLoader when none was made.
    static ConfigLoader& Instance();
    // Ends the loader that was current.
    static void SetInstance(std::shared_ptr<ConfigLoader> loader);
    template <class Loader>
    static std::shared_ptr<Loader> Make() {
        auto loader = std::make_shared<Loader>();
        SetInstance(loader);
        return loader;
    }

    virtual std::string GetRootPath() const { return {}; }
    virtual std::string GetListFilePath() const { return {}; }

    // Starts gathering the files, which may take many frames.
    void Init() { OnInit(); }
    virtual bool IsValid() const = 0;
    // Forgets all files, and those that are on their way.
    void Fini() {
        OnFini();
        datas_.clear();
    }

    // The file of that name (the record's class in lower case), or none.
    std::shared_ptr<const std::string> Find(std::string_view name) const;
    // The same for scripts: does nothing when there is no such file.
    using Parse = base::Callback<void(std::shared_ptr<CodedInputStream>)>;
    void LoadConfigData(std::string_view name, const Parse& parse) const;

protected:
    virtual void OnInit() = 0;
    virtual void OnFini() = 0;

    std::map<std::string, std::shared_ptr<const std::string>, std::less<>> datas_;
};
