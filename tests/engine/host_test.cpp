/*
 * Checks the system host on the real machine: its clock across a device's sleep, and its log line
 * for an event with broken text.
 */
#include "engine/host.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/wait.h>

#include <ctime>
#include <fstream>

#include "base/log.h"

namespace engine {
namespace {

// A time namespace simulates the sleep: in it, the clock that includes sleep is far ahead of the one that doesn't.
TEST(SystemHost, TimeGoesOnWhileTheDeviceSleeps) {
    enum { Yes, No, CantBeTold };
    const pid_t child = fork();
    if (child == 0) {
        if (unshare(CLONE_NEWTIME) != 0) _exit(CantBeTold);
        if (!(std::ofstream("/proc/self/timens_offsets") << "boottime 1000000 0").flush()) _exit(CantBeTold);
        // unshare() moves only children made after it into the new time namespace, so a second
        // process has to read the clocks. The offset must be written before that process is born.
        const pid_t sleeper = fork();
        if (sleeper == 0) {
            timespec awake{};
            clock_gettime(CLOCK_MONOTONIC, &awake);
            _exit(MakeSystemHost("", "")->SteadySeconds() > double(awake.tv_sec) + 900000 ? Yes : No);
        }
        int status = 0;
        waitpid(sleeper, &status, 0);
        _exit(WIFEXITED(status) ? WEXITSTATUS(status) : No);
    }
    int status = 0;
    ASSERT_EQ(waitpid(child, &status, 0), child);
    if (WEXITSTATUS(status) == CantBeTold) GTEST_SKIP() << "Only those who may set clocks can try it";
    EXPECT_EQ(WEXITSTATUS(status), Yes);
}

TEST(SystemHost, LogsAnEventWhoseTextIsCutInsideALetter) {
    base::LogCapture log;
    // The text ends in the first two of the three bytes of a UTF-8 letter. The expected text stops
    // before them, so what stands in their place is left open.
    MakeSystemHost("", "")->CustomEvent("Button", {{"Name", "city \xE5\x9F"}});
    EXPECT_TRUE(log.Has(base::LogLevel::Info, "Analytics event Button: {\"Name\":\"city "));
}

}  // namespace
}  // namespace engine
