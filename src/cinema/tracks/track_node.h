// Plays a track: finds the object that it animates, and applies the value of each frame.
#pragma once

#include "cinema/file/cinema_data.h"
#include "engine/scene_object.h"

namespace Cinema {

class CinemaUnit;

class TrackNode {
public:
    virtual ~TrackNode() = default;

    // False if the track's object isn't there, or if Accepts() or InitComponent() refuses the track. Called again when
    // another object replaces the actor's own.
    virtual bool Init(CinemaUnit& cinemaUnit, std::shared_ptr<TrackData> data);
    virtual void Fini() {}

    virtual void StartPlay() {}
    virtual void EndPlay();
    // `modTime` is in seconds since the frame began, `lifeTime` in seconds since the cinema began.
    virtual void Update(int32_t frameIdx, float modTime, float lifeTime);

    // Animates another object instead, and hides the track's own one until UnBind().
    bool Bind(engine::Transform* target);
    bool UnBind();

    const std::shared_ptr<TrackData>& Data() const { return mData; }
    engine::Transform* GetTransform() const { return mDependNode.Get(); }
    // False before the first key, and after a jump over the one that would count now.
    bool HasAppliedKey() const { return segment_.isApplied; }
    // Whether the track's object is the actor's node or below it. Objects attached by a track (MOUNT_NODE) don't count.
    bool InActor(const engine::Transform& actor) const;
    // Puts the actor's new name into the track's path, if the track's object is the actor's node or below it.
    void RenameActor(const engine::Transform& actor, const std::string& name);

protected:
    virtual bool InitComponent() { return true; }

    virtual bool Accepts(const ParamData& value) const = 0;  // Init() refuses tracks with other values
    virtual void SetNodeParam(const ParamData& value) = 0;
    // Tracks that can interpolate between keys override both.
    virtual bool CanBlend() const { return false; }
    virtual void SetBetween(const ParamData& from, const ParamData& to, float rate);
    virtual void SetNodeElapse(float seconds) { (void)seconds; }  // since the frame of the last key that was applied

    CinemaUnit* mCinemaUnit = nullptr;
    std::shared_ptr<TrackData> mData;
    base::Ref<engine::Transform> mDependNode;

private:
    // The frames from a key to the next one, which is excluded. `from` is nullptr before the first key.
    struct Segment {
        int64_t begin = 0, end = 0;
        const ParamData* from = nullptr;
        const ParamData* to = nullptr;  // the next key's value, if the track interpolates
        bool isStraight = false;        // the easing is linear
        float fps = 0;
        float length = 0;  // in seconds
        bool isApplied = false;

        float SecondsAt(int32_t frameIdx, float modTime) const { return float(frameIdx - begin) / fps + modTime; }
    };
    Segment FindSegment(int32_t frameIdx) const;
    void OnEnter(int32_t frameIdx, float modTime, float lifeTime);
    void OnTick(int32_t frameIdx, float modTime, float lifeTime);

    Segment segment_;
    float segmentBegan_ = 0;  // in seconds since the cinema began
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

// A track that controls a component of its object.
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
