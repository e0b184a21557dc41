// Components that take part in the cinema whose objects they stand on.
#pragma once

#include "cinema/cinema_unit.h"

namespace Cinema {

class CinemaBehaviour : public engine::Component {
public:
    // The cinema it belongs to calls this once all is loaded.
    void Init(const std::shared_ptr<CinemaUnit>& cinemaUnit);
    std::shared_ptr<CinemaUnit> GetCinemaUnit() const { return cinemaUnit_.lock(); }

protected:
    virtual void OnInternalInit() {}
    virtual void OnInternalFini() {}
    // What it listens to and which commands it takes, while it is enabled.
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
