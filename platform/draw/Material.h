// How a mesh looks: a packaged shader with textures and colours by name. Materials are shared; to change one, clone it.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "base/Geometry.h"
#include "draw/Fingerprint.h"
#include "draw/Texture.h"

namespace Vantrel::Draw {

class Material final : public Counted {
public:
    // The packaged material of this name, the same one every time; null when there is none.
    static Handle<Material> Find(std::string_view name);
    Handle<Material> Clone() const;

    void SetTexture(std::string_view name, Handle<Texture> texture);
    void SetColor(std::string_view name, Color color);

    // The drawing order within the camera's picture: meshes whose materials have lower numbers lie behind.
    int Order() const;
    // Draws the next triangles with this material. The view maps world units to the picture: two factors, then two offsets.
    void Use(const Matrix4x4& place, const Vector4& view) const;
    // Adds everything that affects how it looks.
    void AddTo(Fingerprint& print) const;

private:
    struct Shader;
    static Shader shaders_[];

    explicit Material(Shader* shader) : shader_(shader) {}

    Shader* shader_;
    std::vector<std::pair<std::string, Handle<Texture>>> textures_;
    std::vector<std::pair<std::string, Color>> colors_;
};

// Numbers that every shader can read by name; 0 until set.
void SetGlobalFloat(std::string_view name, float value);

}  // namespace Vantrel::Draw
