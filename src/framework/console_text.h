// Formats lines for the log: "[frame=1200, time=37.512] " and the message.
#pragma once

#include "base/format.h"

namespace Framework::ConsoleText {

bool& IsDetailedMessage();  // whether lines begin with frame and time; true by default

// A null message, std::string_view(), is logged as such.
std::string FormatMessage(std::string_view message);

template <class Message>
requires(!std::is_convertible_v<const Message&, std::string_view>) std::string FormatMessage(const Message& message) {
    return FormatMessage(base::Format("{0}", message));
}
template <class First, class... More>
std::string FormatMessage(std::string_view format, const First& first, const More&... more) {
    return FormatMessage(format.data() ? base::Format(format, first, more...) : "null format (-__-)");
}

// The same as FormatMessage, because no call stack is available here.
template <class... Args>
std::string FormatMessageAppendStack(const Args&... args) {
    return FormatMessage(args...);
}

}  // namespace Framework::ConsoleText
