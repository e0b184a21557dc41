/*
 * Drives the voice message state machine with a scripted phone instead of a real one. An Update
 * moves to the next step once the phone says that the current one is done, and start and end are
 * reported through callbacks, which the fixture writes into one string. The state machine is a
 * single shared instance, so a test has to leave it ready for the next one.
 */
#include "bridges/voice_message.h"

#include "base/log.h"
#include "engine/files.h"
#include "engine/test_host.h"

namespace {

using Stage = VoiceMessage::Stage;
using State = VoiceMessage::State;

class Voice : public testing::Test {
protected:
    Voice() {
        JavaBridge::SetInstance(java);
        voice.Init({.recorderAppId = "app", .recorderRegion = "region", .translatorLanguage = "en_us"});
        // A plain value instead of the one-element array that Answer uses, so the first call
        // doesn't use it up.
        java->answers["IsInited"] = 1;
        voice.Update();
    }

    bool Record() {
        return voice.BeginRecord([this] { story += "start "; },
                                 [this](State state, const base::Text& text, const base::Text& url, float length) {
                                     story += std::to_string(int(state)) + ":" + text + ":" + url + ":" +
                                              std::to_string(int(length * 1000)) + " ";
                                     // The stage is reset before the callback runs, so a callback
                                     // finds the voice free again.
                                     EXPECT_EQ(voice.GetStage(), Stage::Ready);
                                 });
    }
    bool Play(const std::string& url) {
        return voice.BeginPlay(
            url, [this] { story += "start "; }, [this](State state) { story += std::to_string(int(state)) + " "; });
    }
    // The phone gives this answer to the next call of the method, but not to later ones.
    void Answer(const std::string& method, const base::Json& answer) {
        java->answers[method] = base::Json::array({answer});
        voice.Update();
    }
    std::string Take() { return std::exchange(story, ""); }
    static std::string Outcome(State state) { return std::to_string(int(state)); }

    engine::TestEngine engine;
    base::LogCapture log;
    std::shared_ptr<ScriptedJava> java = std::make_shared<ScriptedJava>();
    VoiceMessage& voice = VoiceMessage::Instance();
    std::string story;
};

TEST_F(Voice, IsRecordedSentAndWrittenDown) {
    EXPECT_FALSE(voice.EndRecord() || voice.CancelRecord() || voice.CancelPlay());
    ASSERT_TRUE(Record());
    EXPECT_FALSE(Record() || Play("url") || voice.EndRecord());
    Answer("IsPrepared", 1);
    EXPECT_EQ(Take(), "start ");
    EXPECT_TRUE(voice.EndRecord());
    // The scripted phone records nothing, so the test puts the raw file in place before IsRecorded
    // reports the recording as finished.
    engine::Files::Write(engine.GetHost().WritableFolder() + "/voice/voice_raw", std::string(16000, 'x'));
    Answer("IsRecorded", 1);
    EXPECT_EQ(voice.GetStage(), Stage::Uploading);
    // Translation is requested while the upload is still running, not after it.
    EXPECT_EQ(java->asked.back(), (ScriptedJava::Question{"Translate", {"voice_raw", "16000", "en_us", nullptr}}));
    Answer("IsUploaded", 1);
    // The two results have to be there first, as the Update inside the next Answer ends the
    // message with them.
    java->answers["GetResult"] = "hello";
    java->answers["GetLastUploadedVoiceUrl"] = "there";
    Answer("IsTranslated", 1);
    EXPECT_EQ(Take(), Outcome(State::RecordSucceed) + ":hello:there:500 ");
}

TEST_F(Voice, EveryStepMayFailAndTakeTooLong) {
    struct Step {
        const char* isDone;
        double timeout;
        State failed, timedOut;
    };
    const std::vector<Step> steps{{"IsPrepared", 10, State::PrepareFailed, State::PrepareTimeout},
                                  {"IsRecorded", 30, State::RecordFailed, State::RecordTimeout},
                                  {"IsUploaded", 10, State::UploadFailed, State::UploadTimeout},
                                  {"IsTranslated", 10, State::TranslateFailed, State::TranslateTimeout}};
    // Each run answers the steps before i with success and then lets step i fail or run out of
    // time. For IsUploaded that means two good answers first, and the recording moves on without
    // EndRecord.
    for (size_t i = 0; i < steps.size(); ++i)
        for (bool fails : {true, false}) {
            ASSERT_TRUE(Record());
            for (size_t before = 0; before < i; ++before) Answer(steps[before].isDone, 1);
            Take();
            if (fails) {
                Answer(steps[i].isDone, -1);
            } else {
                // Exactly at the limit nothing happens yet; 0.1 later the step times out.
                engine.Step(steps[i].timeout);
                voice.Update();
                EXPECT_EQ(Take(), "");
                engine.Step(0.1);
                voice.Update();
            }
            EXPECT_EQ(Take(), Outcome(fails ? steps[i].failed : steps[i].timedOut) + ":::0 ");
        }
}

TEST_F(Voice, ACancelledOneEndsWhenItCan) {
    ASSERT_TRUE(Record());
    EXPECT_TRUE(voice.CancelRecord());
    voice.Update();
    EXPECT_EQ(Take(), "");
    // A cancel during preparation waits for the phone's answer, so the end comes only now, and
    // without a start.
    Answer("IsPrepared", 1);
    EXPECT_EQ(Take(), Outcome(State::RecordCanceled) + ":::0 ");

    ASSERT_TRUE(Record());
    Answer("IsPrepared", 1);
    voice.CancelRecord();
    voice.Update();
    EXPECT_EQ(Take(), "start " + Outcome(State::RecordCanceled) + ":::0 ");
}

TEST_F(Voice, IsFetchedOnceAndPlayed) {
    ASSERT_TRUE(Play("url"));
    EXPECT_EQ(java->asked.back(),
              (ScriptedJava::Question{"DownloadVoice", {"url", "572D4E421E5E6B9BC11D815E8A027112"}}));
    Answer("IsDownloaded", -1);
    EXPECT_EQ(Take(), Outcome(State::DownloadFailed) + " ");

    ASSERT_TRUE(Play("url"));
    Answer("IsDownloaded", 1);
    Answer("IsPlayFinished", 1);
    EXPECT_EQ(Take(), "start " + Outcome(State::PlaySucceed) + " ");
    // The file fetched by the second attempt is used again, so playback starts at once. The failed
    // first attempt has to be repeated, hence two downloads in all.
    ASSERT_TRUE(Play("url"));
    EXPECT_EQ(Take(), "start ");
    EXPECT_TRUE(voice.CancelPlay());
    voice.Update();
    EXPECT_EQ(Take(), Outcome(State::PlayCanceled) + " ");
    EXPECT_EQ(java->Count("DownloadVoice"), 2);
}

TEST_F(Voice, ARecordingIsHalvedAndTrimmed) {
    const std::string path = engine.GetHost().WritableFolder() + "/voice/raw";
    auto samples = [](size_t count, int16_t value) {
        std::string bytes;
        while (count-- > 0) bytes += {char(value & 0xFF), char(value >> 8 & 0xFF)};
        return bytes;
    };
    // Halving gives 5000 quiet, 100 loud and 5000 quiet samples, and trimming leaves 1250 quiet
    // ones on each side. The mean -9000 becomes -8999.5 and then -8999; 5 becomes 5.5 and then 5
    // again.
    engine::Files::Write(path, samples(10000, 5) + samples(200, -9000) + samples(10000, 5));
    EXPECT_EQ(voice.CompressVoice("raw", 16000), 8000);
    // The mean of two samples is increased by a half and then truncated.
    EXPECT_EQ(engine::Files::Read(path), samples(1250, 5) + samples(100, -8999) + samples(1250, 5));
    // An odd number of bytes can't be a row of 16-bit samples, so the file keeps its size and the
    // number passed in is returned, as it is for a missing file.
    engine::Files::Write(path, std::string(10001, 'x'));
    EXPECT_EQ(voice.CompressVoice("raw", 16000), 16000);
    EXPECT_EQ(engine::Files::Read(path).size(), 10001u);
    EXPECT_EQ(voice.CompressVoice("none", 16000), 16000);
}

}  // namespace
