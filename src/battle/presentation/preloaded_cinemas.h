// Cutscenes that a battle may play, mostly loaded before it begins. One that fails to load doesn't hold the battle up.
#pragma once

#include "cinema/cinema_manager.h"

namespace Client::Battle {

class PreloadedCinemas {
public:
    using CinemaRef = std::shared_ptr<Cinema::LuaCinemaUnit>;

    CinemaRef Make(const std::string& key);        // adds a cutscene, which the caller loads
    CinemaRef Find(const std::string& key) const;  // null if there is none; perhaps not loaded yet
    void Drop(const std::string& key);
    float Progress() const;  // the share that is loaded or has failed, from 0 to 1
    void Clear();

private:
    std::map<std::string, CinemaRef> cinemas_;
};

}  // namespace Client::Battle
