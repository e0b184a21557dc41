// Tracks that set members described with DESCRIBE. When the cinema ends, such a member gets its old value back, unless
// it holds an asset, or held an object outside of the cinema's actors.
#pragma once

#include "base/value_list.h"
#include "cinema/tracks/track_node.h"

namespace Cinema {

// Reads and writes one member of one component.
class MemberAccess {
public:
    // False if the object lacks the component, or the component the member.
    bool Bind(const engine::Transform* object, const TrackData& track);
    explicit operator bool() const { return bool(component_); }

    template <class Value>
    Value Get() const {
        base::ValueList values;
        member_->get(self_, values);
        return base::Convert<Value>::Read(values, 0);
    }
    // Called every frame, so values that consist of floats are written directly.
    template <class Value>
    void Set(const Value& value) {
        if constexpr (base::Floats<Value>)
            if (directType_ == &typeid(Value)) return member_->write(self_, &value);
        if (!values_) values_ = std::make_unique<base::ValueList>();
        values_->Drop(0);
        base::Convert<Value>::Write(*values_, value);
        member_->set(self_, *values_, 0);
    }
    const base::Type* MemberType() const { return member_->value.type; }

private:
    base::Ref<engine::Component> component_;
    const base::Member* member_ = nullptr;
    void* self_ = nullptr;                        // the component, cast to the class that has the member
    const std::type_info* directType_ = nullptr;  // the type that can be written directly, if any
    std::unique_ptr<base::ValueList> values_;     // kept, since creating one takes longer than using it
};

// Interpolates between two values. Numbers are also extrapolated, when `rate` is outside of 0..1.
inline int32_t Blend(int32_t a, int32_t b, float rate) {
    auto way = int32_t(uint32_t(b) - uint32_t(a));
    return int32_t(std::clamp(double(float(way) * rate + float(a)), -2147483648.0, 2147483647.0));
}
inline float Blend(float a, float b, float rate) {
    return base::LerpUnclamped(a, b, rate);
}
template <class Value>
requires requires(const Value& a, float t) {
    base::Lerp(a, a, t);
}
Value Blend(const Value& a, const Value& b, float rate) {
    return base::Lerp(a, b, rate);
}

// Stores the member's value in `param`, like the value of a key. Returns false if the member holds an asset.
template <class Param>
requires requires {
    typename Param::Held;
}
bool ReadMember(const MemberAccess& member, Param& param, const CinemaUnit&) {
    param.mVal = member.Get<typename Param::Held>();
    return true;
}
bool ReadMember(const MemberAccess& member, EnumParamData& param, const CinemaUnit& unit);
bool ReadMember(const MemberAccess& member, ObjectParamData& param, const CinemaUnit& unit);
bool ReadMember(const MemberAccess& member, TransformParamData& param, const CinemaUnit& unit);
bool ReadMember(const MemberAccess& member, AssetParamData& param, const CinemaUnit& unit);

template <class Param>
requires requires {
    typename Param::Held;
}
void WriteMember(MemberAccess& member, const Param& param, const CinemaUnit&) {
    member.Set(param.mVal);
}
void WriteMember(MemberAccess& member, const EnumParamData& param, const CinemaUnit& unit);
void WriteMember(MemberAccess& member, const ObjectParamData& param, const CinemaUnit& unit);
void WriteMember(MemberAccess& member, const TransformParamData& param, const CinemaUnit& unit);
void WriteMember(MemberAccess& member, const AssetParamData& param, const CinemaUnit& unit);

template <class Param>
class ReflectNode : public TrackNodeOf<Param> {
public:
    void StartPlay() override {
        origin_.emplace();
        if (!member_ || !Read(*origin_)) origin_.reset();
    }
    void EndPlay() override {
        TrackNode::EndPlay();
        if (origin_) Apply(*origin_);
    }

protected:
    bool InitComponent() override { return member_.Bind(this->mDependNode.Get(), *this->mData); }

    virtual bool Read(Param& param) { return ReadMember(member_, param, *this->mCinemaUnit); }
    virtual void Write(const Param& param) { WriteMember(member_, param, *this->mCinemaUnit); }

    void Apply(const Param& value) override {
        blended_ = nullptr;
        if (member_) Write(OriginOr(value));
    }

    static constexpr bool HOLDS = requires { typename Param::Held; };
    static constexpr bool BLENDS =
        HOLDS && !std::is_same_v<Param, BoolParamData> && !std::is_same_v<Param, StringParamData>;
    bool CanBlend() const override { return BLENDS; }
    void SetBetween(const ParamData& first, const ParamData& second, float rate) override {
        if constexpr (BLENDS) {
            if (!member_) return;
            if (std::exchange(blended_, &first) != &first) {
                from_ = OriginOr(static_cast<const Param&>(first)).mVal;
                to_ = OriginOr(static_cast<const Param&>(second)).mVal;
            }
            between_.mVal = Blend(from_, to_, rate);
            Write(between_);
        }
    }

private:
    const Param& OriginOr(const Param& value) const { return value.mUsedOriginValue && origin_ ? *origin_ : value; }

    template <class P>
    struct HeldBy {
        using Type = char;
    };
    template <class P>
    requires requires { typename P::Held; }
    struct HeldBy<P> {
        using Type = typename P::Held;
    };

    MemberAccess member_;
    const ParamData* blended_ = nullptr;  // the key for which `from_` and `to_` are set
    typename HeldBy<Param>::Type from_{}, to_{};
    Param between_;
    std::optional<Param> origin_;  // the member's value before the cinema began
};

}  // namespace Cinema
