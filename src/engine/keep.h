// Objects that may be given up in the middle of their own callbacks.
#pragma once

#include <memory>

namespace engine {

// Lives on at least to the end of the frame.
void KeepThisFrame(std::shared_ptr<const void> object);

}  // namespace engine
