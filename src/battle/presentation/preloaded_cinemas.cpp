/*
 * Holds cutscenes by key and shares them with its callers, but destroys them itself in Drop and
 * Clear, whoever still has a pointer.
 */
#include "battle/presentation/preloaded_cinemas.h"

namespace Client::Battle {

PreloadedCinemas::CinemaRef PreloadedCinemas::Make(const std::string& key) {
    return cinemas_[key] = Cinema::LuaCinemaUnit::Create();
}

PreloadedCinemas::CinemaRef PreloadedCinemas::Find(const std::string& key) const {
    auto cinema = cinemas_.find(key);
    return cinema == cinemas_.end() ? nullptr : cinema->second;
}

void PreloadedCinemas::Drop(const std::string& key) {
    if (auto cinema = cinemas_.extract(key)) cinema.mapped()->Destroy();
}

float PreloadedCinemas::Progress() const {
    const auto ready = std::count_if(cinemas_.begin(), cinemas_.end(), [](auto& entry) {
        return entry.second->IsDone() || !entry.second->Error().empty();
    });
    // Of four cutscenes, two loaded and one failed give 0.75. An empty list counts as complete,
    // which also avoids dividing by zero.
    return cinemas_.empty() ? 1 : float(ready) / float(cinemas_.size());
}

void PreloadedCinemas::Clear() {
    for (auto& [key, cinema] : std::exchange(cinemas_, {})) cinema->Destroy();
}

}  // namespace Client::Battle
