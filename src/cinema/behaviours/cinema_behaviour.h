// Base of components that take part in the cinema to which their object belongs.
#pragma once

#include "cinema/cinema_unit.h"

namespace Cinema {

class CinemaBehaviour : public engine::Component {
public:
    // Called by the cinema when everything is loaded.
    void Init(const std::shared_ptr<CinemaUnit>& cinemaUnit);
    std::shared_ptr<CinemaUnit> GetCinemaUnit() const { return cinemaUnit_.lock(); }

protected:
    virtual void OnInternalInit() {}
    virtual void OnInternalFini() {}
    // Add and remove the handlers of events and commands. Init() and OnEnable() add them, OnDisable() removes them.
    virtual void Register(CinemaUnit& cinemaUnit) { (void)cinemaUnit; }
    virtual void UnRegister(CinemaUnit& cinemaUnit) { (void)cinemaUnit; }

    void OnEnable() override { SetRegistered(true); }
    void OnDisable() override { SetRegistered(false); }
    void OnDestroy() override;

private:
    void SetRegistered(bool isRegistered);

    std::weak_ptr<CinemaUnit> cinemaUnit_;
    bool isRegistered_ = false;
};

}  // namespace Cinema
