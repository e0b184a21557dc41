// Sounds of the sample data, made of sines and noise.
#pragma once

#include <string>

namespace art {

void WriteSounds(const std::string& folder);

}  // namespace art
