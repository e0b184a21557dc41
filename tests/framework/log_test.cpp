/*
 * Checks the text that log lines are given and the way lines from several threads reach the log.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/test_host.h"
#include "framework/console_text.h"
#include "framework/thread_safe_logger.h"

namespace Framework {
namespace {

TEST(ConsoleText, LinesBeginWithFrameAndTime) {
    engine::TestEngine engine;
    // Three frames of 12.504 s add up to 37.512, which is printed with three decimals.
    engine.StepFrames(3, 12.504);
    EXPECT_EQ(ConsoleText::FormatMessage("a{0}", 1), "[frame=3, time=37.512] a1");
    ConsoleText::IsDetailedMessage() = false;
    EXPECT_EQ(ConsoleText::FormatMessage("a{0}", 1), "a1");
    EXPECT_EQ(ConsoleText::FormatMessage(12), "12");
    EXPECT_EQ(ConsoleText::FormatMessage(std::string_view()), "null text (-__-)");
    EXPECT_EQ(ConsoleText::FormatMessage(std::string_view(), 1), "null format (-__-)");
}

TEST(ThreadSafeLogger, WritesTheLinesOfAllThreadsOnce) {
    base::LogCapture log;
    ThreadSafeLogger logger;
    logger.Log("first");
    // Joining before the next call fixes the order of the lines.
    std::thread([&] { logger.LogWarning("second"); }).join();
    logger.LogError("third");
    // Lines are held back until Update, and the second Update must not write them again.
    EXPECT_TRUE(log.Lines().empty());
    logger.Update();
    logger.Update();
    std::string all;
    for (auto& line : log.Lines()) all += line.text + std::to_string(int(line.level)) + " ";
    EXPECT_EQ(all, "first0 second1 third2 ");
}

}  // namespace
}  // namespace Framework
