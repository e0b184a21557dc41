// Converts the position of a tap into an object's local space.
#pragma once

#include "base/maths.h"
#include "engine/component.h"

namespace Framework {

class CoorTrans final : public engine::Component {
public:
    base::Matrix4 GetWorldToLocalMatrix(const base::Vector3& position, const base::Quaternion& rotation,
                                        const base::Vector3& scale) const;
    // The tapped point in the local space of the object with the name `obj`. Works only with an orthographic camera and
    // unscaled parents of the object. Zero unless the pointer went down in this frame.
    base::Vector3 WorldToObject(const std::string& obj) const;
};

}  // namespace Framework
