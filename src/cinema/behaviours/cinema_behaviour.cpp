/*
 * Links a component to its cinema by a weak pointer, and uses a flag so that repeated calls don't
 * register its handlers twice.
 */
#include "cinema/behaviours/cinema_behaviour.h"

namespace Cinema {

void CinemaBehaviour::Init(const std::shared_ptr<CinemaUnit>& cinemaUnit) {
    SetRegistered(false);
    cinemaUnit_ = cinemaUnit;
    OnInternalInit();
    SetRegistered(true);
}

void CinemaBehaviour::OnDestroy() {
    if (!cinemaUnit_.expired()) OnInternalFini();
}

void CinemaBehaviour::SetRegistered(bool isRegistered) {
    auto unit = GetCinemaUnit();
    // Without a cinema the flag stays untouched, so a component enabled before Init() is
    // registered by Init().
    if (!unit || isRegistered == std::exchange(isRegistered_, isRegistered)) return;
    isRegistered ? Register(*unit) : UnRegister(*unit);
}

DESCRIBE(CinemaBehaviour, "Cinema.CinemaBehaviour") {
    type.base<engine::Component>();
}

}  // namespace Cinema
