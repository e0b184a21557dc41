// Home is the world map with its page (XUIMainCity). Whatever the player has done, he can return there, and must find
// everything as it was before.
#pragma once

#include <set>

#include "engine/canvas/selectable.h"

namespace fuzz {

base::Vector2 At(double x, double y);  // a point of the screen; x and y go from 0 to 1
base::Vector2 MiddleOf(const engine::Selectable& control);
std::string CoverOf(const engine::Selectable& control);  // what a tap on its middle hits instead, if anything
std::vector<engine::Selectable*> Reached();              // the controls that a tap can hit

std::string CurrentState();  // name of the game's state
std::string WhyNotHome();    // empty if the player is at home

// The poses of all animated figures as they were last drawn, and the time of each looping clip.
struct Figures {
    std::set<std::string> drawn;
    std::map<const engine::Component*, float> times;
};
Figures LookAtFigures();
bool DoesAnyStandStill(const Figures& before, const Figures& now);  // although its clip plays on

using Measures = std::map<std::string, double>;
Measures Sight();  // what the player sees and hears; compare with a tolerance, since light follows the time of day
Measures Stock();  // all existing objects and assets, and the memory of the scripts

}  // namespace fuzz
