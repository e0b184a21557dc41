// A console mode that shows the log, and mails it to the developers together with the player's comment.
#include "base/date_time.h"
#include "base/format.h"
#include "console/console_log.h"
#include "console/console_mode.h"
#include "console/log_mail.h"
#include "engine/engine.h"
#include "engine/time.h"

namespace DebugConsole {

namespace {

class ConsoleLogMode final : public WorldCoveringMode {
public:
    std::string GetName() const override { return "控制台"; }
    bool ShowButtonPanel() const override { return false; }
    std::string InputPlaceholderText() const override { return "描述日志内容，并发送邮件给开发者。"; }
    std::string InputButtonText() const override { return "发送"; }
    void OnEnable() override { ConsoleLog::Get().MaxLogAmount = 300; }

    int GetStartTextSerial() const override { return ConsoleLog::Get().textStartSerial; }
    int GetEndTextSerial() const override { return ConsoleLog::Get().textEndSerial; }
    std::string GetText(int serial) const override {
        const auto& entries = ConsoleLog::Get();
        if (serial < entries.textStartSerial || serial > entries.textEndSerial) return "";
        return entries.ConsoleOutput[size_t(serial - entries.textStartSerial)];
    }
    int GetStartButtonSerial() const override { return 0; }
    int GetEndButtonSerial() const override { return -1; }
    std::string GetButtonName(int) const override { return ""; }
    void OnButton(int) override {}

    void OnTextInput(const std::string& input) override {
        std::string content = base::Format("玩家反馈： {0} \r\n\r\nLog : \r\n", input);
        for (const std::string& entry : ConsoleLog::Get().ConsoleOutput) content += "\r\n" + entry;
        sendEmail(content);
        // Also opens the player's own mail program, whether or not the mail above was sent.
        engine::Current().GetHost().OpenUrl(
            base::Format("mailto:{0}?cc={1}&subject={2}&body={3}", LogMailSettings::Get().contact, "",
                         PercentEncode("Sign me up for the Beta!"), PercentEncode(content)));
    }

private:
    static void sendEmail(const std::string& content) {
        const int64_t utc = engine::Time::UtcTicks();
        const int minutes = engine::Current().GetHost().LocalOffsetMinutes(utc);
        const base::DateTime now = base::DateTime(utc) + base::TimeSpan{minutes * 60 * base::TICKS_PER_SECOND};
        try {
            SendMail(LogMailSettings::Get(), "Log : " + now.Text("yyyy-MM-dd HH:mm"), content);
        } catch (const std::exception& error) {
            base::log::Info(base::Format("Exception caught in send e-mail: {0}", error));
        }
    }
};
const CustomModeAttribute LOG_MODE(2, &std::make_unique<ConsoleLogMode>);

}  // namespace

}  // namespace DebugConsole
