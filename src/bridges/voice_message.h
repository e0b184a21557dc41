// Short voice messages. They are recorded, uploaded to the voice service and transcribed by the speech service, or
// downloaded and played. Only one is handled at a time.
#pragma once

#include <set>

#include "base/callback.h"
#include "base/nullable.h"
#include "bridges/java_bridge.h"
#include "engine/engine.h"

class VoiceMessage {
public:
    using IsObject = void;
    static VoiceMessage& Instance() { return engine::Current().Service<VoiceMessage>(); }

    enum class Stage { Uninit, Ready, Preparing, Recording, Uploading, Translating, Downloading, Playing };
    enum class State {
        RecordSucceed,
        RecordCanceled,
        PlaySucceed,
        PlayCanceled,
        PrepareFailed,
        PrepareTimeout,
        RecordFailed,
        RecordTimeout,
        UploadFailed,
        UploadTimeout,
        TranslateFailed,
        TranslateTimeout,
        TranslateNoData,
        DownloadFailed,
        DownloadTimeout,
        PlayFailed,
        PlayTimeout
    };
    using OnRecordStart = base::Callback<void()>;
    // `text` is the transcription and `url` the address of the recording, null if missing. `length` is in seconds.
    using OnRecordFinished = base::Callback<void(State state, base::Text text, base::Text url, float length)>;
    using OnPlayStart = base::Callback<void()>;
    using OnPlayFinished = base::Callback<void(State state)>;

    // Accounts with the two services, and the language that the player speaks.
    struct Services {
        std::string recorderAppId, recorderAppCredential, recorderRegion;
        std::string translatorAppId, translatorLanguage;
        base::Json translatorAccent;
    };
    void Init(const Services& services);

    // Each does nothing and returns false if it isn't possible in the current stage.
    bool BeginRecord(OnRecordStart started, OnRecordFinished finished);
    bool EndRecord();
    bool CancelRecord();
    bool BeginPlay(const std::string& url, OnPlayStart started, OnPlayFinished finished);
    bool CancelPlay();

    Stage GetStage() const { return stage_; }
    void ClearCallback();
    void Update();  // to be called ten times a second

    // The name of a recording's file in the voice folder.
    static std::string UrlToName(const std::string& url);
    // The length, in seconds, of a file with 16-bit samples in the voice folder.
    float GetVoiceLength(const std::string& rawName, int sampleRate) const;
    // Halves the sample rate of such a file and cuts off the silence around the voice. Returns the file's rate.
    int CompressVoice(const std::string& rawName, int sampleRate) const;

private:
    struct Step;
    static const Step STEPS[];

    void Enter(Stage stage);
    void Finish(State state, const base::Text& text = nullptr, const base::Text& url = nullptr, float length = 0);
    void Prepared();
    void Recorded();
    void Uploaded();
    void Translated();
    void Downloaded();
    void Play();
    void Played();

    JavaClass recorder_{"helper.ArcVoiceRecorder"};
    JavaClass translator_{"helper.IFlyTranslator"};
    std::string language_;
    base::Json accent_;  // null for some languages
    std::string folder_;

    Stage stage_ = Stage::Uninit;
    double time_ = 0;  // when the stage began
    bool isCanceled_ = false;
    OnRecordStart recordStart_;
    OnRecordFinished recordFinished_;
    OnPlayStart playStart_;
    OnPlayFinished playFinished_;
    float recordedLength_ = 0;
    std::string playedUrl_;
    std::set<std::string> files_;  // URLs of the recordings that were downloaded
};
