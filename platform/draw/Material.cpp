#include "draw/Material.h"

#include <memory>

#include "draw/PaintIcons.h"

namespace Vantrel::Draw {

// Each shader file is one C++ string literal, so that it can be included here.
static constexpr char Common[] =
#include "../../assets/shaders/Common.glsl"
    ;
static constexpr char Canvas[] =
#include "../../assets/shaders/Canvas.glsl"
    ;
static constexpr char Projected[] =
#include "../../assets/shaders/Projected.glsl"
    ;
static constexpr char SkinStandard[] =
#include "../../assets/shaders/SkinStandard.glsl"
    ;
static constexpr char BackgroundMask[] =
#include "../../assets/shaders/BackgroundMask.glsl"
    ;
static constexpr char Paint[] =
#include "../../assets/shaders/Paint.glsl"
    ;
static constexpr char ParticleCpu[] =
#include "../../assets/shaders/ParticleCpu.glsl"
    ;
static constexpr char ParticleGpu[] =
#include "../../assets/shaders/ParticleGpu.glsl"
    ;

struct Material::Shader {
    const char* name;
    int order;
    const char* source;
    std::unique_ptr<Gpu::Program> program;  // compiled when first used
};

[[clang::no_destroy]] Material::Shader Material::shaders_[] = {
    {"BackgroundImageMaterial", 0, Projected, nullptr},
    {"BackgroundMaskMaterial", 1, BackgroundMask, nullptr},
    {"SkinStandardMaterial", 2, SkinStandard, nullptr},
    {"SkinLightweightMaterial", 2, Projected, nullptr},
    {"ParticleCpuMaterial", 3, ParticleCpu, nullptr},
    {"ParticleGpuMaterial", 3, ParticleGpu, nullptr},
    {"PaintMaterial", 4, Paint, nullptr},
    {"BucketMaterial", 5, Canvas, nullptr},  // holds the texture of icons that the interface draws
    {"Canvas", 5, Canvas, nullptr},
};

template <class Properties> static auto* FindValue(Properties& properties, std::string_view name) {
    auto place = std::ranges::find_if(properties, [&](const auto& property) { return property.first == name; });
    return place == properties.end() ? nullptr : &place->second;
}
static void SetValue(auto& properties, std::string_view name, auto value) {
    if (auto* held = FindValue(properties, name)) *held = std::move(value);
    else properties.emplace_back(name, std::move(value));
}

Handle<Material> Material::Find(std::string_view name) {
    [[clang::no_destroy]] static std::map<const Shader*, Handle<Material>> shared;
    auto* shader = std::ranges::find(shaders_, name, &Shader::name);
    if (shader == std::end(shaders_)) return nullptr;
    Handle<Material>& material = shared[shader];
    if (material) return material;
    material = new Material(shader);
    if (name == "PaintMaterial") material->SetTexture("_MainTex", DrawPaintIcons());
    return material;
}

Handle<Material> Material::Clone() const {
    Handle<Material> clone = new Material(shader_);
    clone->textures_ = textures_;
    clone->colors_ = colors_;
    return clone;
}

void Material::SetTexture(std::string_view name, Handle<Texture> texture) { SetValue(textures_, name, std::move(texture)); }
void Material::SetColor(std::string_view name, Color color) { SetValue(colors_, name, color); }

[[clang::no_destroy]] static std::vector<std::pair<std::string, float>> globals;
void SetGlobalFloat(std::string_view name, float value) { SetValue(globals, name, value); }

int Material::Order() const { return shader_->order; }

void Material::Use(const Matrix4x4& place, const Vector4& view) const {
    if (!shader_->program || !shader_->program->Exists()) {
        shader_->program = std::make_unique<Gpu::Program>(std::string(Common) + shader_->source);
    }
    const Gpu::Program& program = *shader_->program;
    program.Use();
    program.Set("_Model", place);
    program.Set("_View", view);
    int unit = 0;
    for (const auto& [name, texture] : textures_) program.Set(name.c_str(), texture.Get(), unit++);
    for (const auto& [name, color] : colors_) program.Set(name.c_str(), Vector4{color.r, color.g, color.b, color.a});
    for (const auto& [name, value] : globals) program.Set(name.c_str(), value);
}

void Material::AddTo(Fingerprint& print) const {
    print.Add(shader_);
    for (const auto& [name, texture] : textures_) AddTexture(print, texture.Get());
    for (const auto& [name, color] : colors_) print.Add(color);
    for (const auto& [name, value] : globals) print.Add(value);
}

}  // namespace Vantrel::Draw
