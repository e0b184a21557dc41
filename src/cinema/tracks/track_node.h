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
    // The track follows the actor to his new name.
    void RenameActor(const engine::Transform& actor, const std::string& name);

protected:
    virtual bool InitComponent() { return true; }

    virtual bool Accepts(const ParamData& value) const = 0;  // all others get nothing else
    virtual void SetNodeParam(const ParamData& value) = 0;
    // Tracks that can move from one value to the next apply what lies between them.
    virtual bool CanBlend() const { return false; }
    virtual void SetBetween(const ParamData& from, const ParamData& to, float rate);
    virtual void SetNodeElapse(float seconds) { (void)seconds; }  // since the key's frame

    CinemaUnit* mCinemaUnit = nullptr;
    std::shared_ptr<TrackData> mData;
    base::Ref<engine::Transform> mDependNode;

private:
    // From a key to the frame before the next one. In front of the first key no value counts.
    struct Segment {
        int64_t begin = 0, end = 0;
        const ParamData* from = nullptr;
        const ParamData* to = nullptr;  // when the value moves on
        bool isStraight = false;        // as fast at the end as at the beginning
        float fps = 0;
        float length = 0;  // in seconds

        float SecondsAt(int32_t frameIdx, float modTime) const { return float(frameIdx - begin) / fps + modTime; }
    };
    Segment FindSegment(int32_t frameIdx) const;
    void OnEnter(int32_t frameIdx, float modTime, float lifeTime);
    void OnTick(int32_t frameIdx, float modTime, float lifeTime);

    Segment segment_;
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

// One that drives a component of its object.
template <class Param, class Component>
class ComponentTrackNode : public TrackNodeOf<Param> {
protected:
    bool InitComponent() override {
        component_ = this->mDependNode ? this->mDependNode->GetObject().template Get<Component>() : nullptr;
        return bool(this->mDependNode);
    }
    base::Ref<Component> component_;
};

}  // namespace Cinema
