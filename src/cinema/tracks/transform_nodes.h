// Tracks that show, place and turn objects, and hang them on one another. They leave things as their last key says.
#pragma once

#include "cinema/tracks/track_node.h"

namespace Cinema {

class TransformEnableTrackNode final : public TrackNodeOf<BoolParamData> {
protected:
    void Apply(const BoolParamData& value) override;
};

class TransformLayerTrackNode final : public TrackNodeOf<StringParamData> {
protected:
    void Apply(const StringParamData& value) override;
};

class TransformPositionTrackNode final : public TrackNodeOf<TransformPositionParamData> {
protected:
    void Apply(const TransformPositionParamData& value) override;
    bool CanBlend() const override { return true; }
    void SetBetween(const ParamData& first, const ParamData& second, float rate) override;

};

class TransformRotationTrackNode final : public TrackNodeOf<TransformRotationParamData> {
protected:
    void Apply(const TransformRotationParamData& value) override;
    bool CanBlend() const override { return true; }
    void SetBetween(const ParamData& first, const ParamData& second, float rate) override;

};

class TransformZoomTrackNode final : public TrackNodeOf<TransformZoomParamData> {
protected:
    void Apply(const TransformZoomParamData& value) override;
    bool CanBlend() const override { return true; }
    void SetBetween(const ParamData& first, const ParamData& second, float rate) override;

};

// Hangs the object on another one, or on the cinema's root. Its placement there is the one that it had before.
class TransformParentTrackNode final : public TrackNodeOf<TransformParamData> {
protected:
    void Apply(const TransformParamData& value) override;
};

}  // namespace Cinema
