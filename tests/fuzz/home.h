// Where a player comes back to, whatever he did: the map with its page. All must be there as it was.
#pragma once

#include <set>

#include "engine/canvas/selectable.h"

namespace fuzz {

base::Vector2 At(double x, double y);  // a place of the screen: 0 to 1 each way
base::Vector2 MiddleOf(const engine::Selectable& control);
std::string CoverOf(const engine::Selectable& control);  // what a finger meets at its middle in its place
std::vector<engine::Selectable*> Reached();              // the controls that a finger meets

std::string CurrentState();  // of the game
std::string WhyNotHome();    // nothing when he is there

// Figures as they were last drawn, and how far each has come in a clip without end.
struct Figures {
    std::set<std::string> drawn;
    std::map<const engine::Component*, float> times;
};
Figures LookAtFigures();
bool DoesAnyStandStill(const Figures& before, const Figures& now);  // though its clip goes on

using Measures = std::map<std::string, double>;
Measures Sight();  // what the player sees and hears; light changes a little with the time of the day
Measures Stock();  // all objects and assets there are, seen or not, and the memory of the scripts

}  // namespace fuzz
