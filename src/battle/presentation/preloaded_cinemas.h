// Cinemas that a battle may play, loaded before it begins. One that fails to load holds nothing up.
#pragma once

#include "cinema/cinema_manager.h"

namespace Client::Battle {

class PreloadedCinemas {
public:
    using CinemaRef = std::shared_ptr<Cinema::LuaCinemaUnit>;

    CinemaRef Make(const std::string& key);        // for the caller to load
    CinemaRef Find(const std::string& key) const;  // loaded or not
    void Drop(const std::string& key);
    float Progress() const;  // how many are loaded, or have failed: 1 for all
    void Clear();

private:
    std::map<std::string, CinemaRef> cinemas_;
};

}  // namespace Client::Battle
