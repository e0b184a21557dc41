// For objects that may be released in the middle of their own callbacks.
#pragma once

#include <memory>

namespace engine {

// Keeps the object alive at least until the end of the frame.
void KeepThisFrame(std::shared_ptr<const void> object);

}  // namespace engine
