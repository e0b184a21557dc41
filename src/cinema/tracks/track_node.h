// A track at work: it finds the object that it moves, and gives it the value that each frame has.
#pragma once

#include "cinema/file/cinema_data.h"
#include "engine/scene_object.h"

namespace Cinema {

class CinemaUnit;

class TrackNode {
public:
    virtual ~TrackNode() = default;

    // False when what it moves isn't there. Again when another object takes an actor's place.
    virtual bool Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data);
    virtual void Fini() {}

    virtual void StartPlay() {}
    virtual void EndPlay();
    // The seconds since the frame and since the cinema began.
    virtual void Update(int32_t frameIdx, float modTime, float lifeTime);

    // Moves another object instead; its own one is hidden meanwhile.
    bool Bind(engine::Transform* target);
    bool UnBind();

    const std::shared_ptr<TrackData>& Data() const { return mData; }
    engine::Transform* GetTransform() const { return mDependNode.Get(); }
    // Whether what it moves is the actor's node or stands below it.
    bool InActor(const engine::Transform& actor) const;

protected:
    virtual bool InitComponent() { return true; }

    // Tracks that can move from one value to the next say what lies between them.
    virtual bool CanBlend() const { return false; }
    virtual const ParamData& Between(const ParamData& first, const ParamData& second, float rate);

    virtual bool Accepts(const ParamData& value) const = 0;  // all others get nothing else
    virtual void SetNodeParam(const ParamData& value) = 0;
    virtual void SetBetweenParam(const ParamData& value) { SetNodeParam(value); }
    virtual void SetNodeElapse(float seconds) { (void)seconds; }  // since the key's frame

    CinemaUnit* mCinemaUnit = nullptr;
    std::shared_ptr<TrackData> mData;
    base::Ref<engine::Transform> mDependNode;

private:
    static constexpr size_t NONE = ~size_t(0);

    // From each key to the frame before the next.
    size_t FindSegment(int32_t frameIdx) const;
    void OnEnter(int32_t frameIdx, float modTime, float lifeTime);
    void OnTick(int32_t frameIdx, float modTime, float lifeTime);
    bool IsBlending() const;
    float SecondsSinceKey(int32_t frameIdx, float modTime) const;
    void Blend(float elapsed);

    size_t segment_ = NONE;   // the key that counts now
    float segmentBegan_ = 0;  // in seconds of the cinema
    base::Ref<engine::Transform> originNode_;
};

// A track whose keys have values of one class.
template <class Param, class Base = TrackNode>
class TrackNodeOf : public Base {
protected:
    virtual void Apply(const Param& value) = 0;

    bool Accepts(const ParamData& value) const override { return dynamic_cast<const Param*>(&value); }
    void SetNodeParam(const ParamData& value) override { Apply(static_cast<const Param&>(value)); }
};

}  // namespace Cinema
