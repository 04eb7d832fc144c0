#include "draw/Gpu.h"

#include <GLES3/gl3.h>

#include "base/Error.h"
#include "draw/Texture.h"

namespace Vantrel::Draw::Gpu {

static int openContext = 0, lastContext = 0;

void Open() {
    openContext = ++lastContext;
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);  // colours are premultiplied by their alpha
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}
void Close() { openContext = 0; }
bool IsOpen() { return openContext != 0; }
bool IsSoftware() {
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer && std::string_view(renderer).starts_with("llvmpipe");
}

bool Resource::Exists() const { return name_ != 0 && context_ == openContext; }

uint32_t Resource::Make() {
    uint32_t name = 0;
    switch (kind_) {
        case Kind::Texture: glGenTextures(1, &name); break;
        case Kind::Buffer: glGenBuffers(1, &name); break;
        case Kind::VertexArray: glGenVertexArrays(1, &name); break;
        case Kind::Program: name = glCreateProgram(); break;
        case Kind::Framebuffer: glGenFramebuffers(1, &name); break;
        case Kind::Renderbuffer: glGenRenderbuffers(1, &name); break;
    }
    Free();
    context_ = openContext;
    return name_ = name;
}

void Resource::Free() {
    uint32_t name = std::exchange(name_, 0);
    if (name == 0 || context_ != openContext) return;
    switch (kind_) {
        case Kind::Texture: return glDeleteTextures(1, &name);
        case Kind::Buffer: return glDeleteBuffers(1, &name);
        case Kind::VertexArray: return glDeleteVertexArrays(1, &name);
        case Kind::Program: return glDeleteProgram(name);
        case Kind::Framebuffer: return glDeleteFramebuffers(1, &name);
        case Kind::Renderbuffer: return glDeleteRenderbuffers(1, &name);
    }
}

void VertexBuffer::SetLayout(std::span<const VertexAttribute> layout) {
    glBindVertexArray(array_.Make());
    glBindBuffer(GL_ARRAY_BUFFER, vertices_.Make());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexes_.Make());
    size_t stride = 0, offset = 0;
    for (const VertexAttribute& attribute : layout) stride += attribute.Size();
    for (const VertexAttribute& attribute : layout) {
        auto location = static_cast<GLuint>(attribute.attribute);
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, attribute.dimension, attribute.isBytes ? GL_UNSIGNED_BYTE : GL_FLOAT,
            attribute.isBytes, static_cast<GLsizei>(stride), reinterpret_cast<const void*>(offset));
        offset += attribute.Size();
    }
}

void VertexBuffer::SetVertices(std::span<const std::byte> vertices) {
    glBindBuffer(GL_ARRAY_BUFFER, vertices_.Name());
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size()), vertices.data(), GL_STREAM_DRAW);
}

void VertexBuffer::SetIndexes(std::span<const uint32_t> indexes) {
    glBindVertexArray(array_.Name());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexes.size_bytes()), indexes.data(), GL_STREAM_DRAW);
}

void VertexBuffer::DrawTriangles(int firstIndex, int count) const {
    glBindVertexArray(array_.Name());
    glDrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT, reinterpret_cast<const void*>(firstIndex * sizeof(uint32_t)));
}

Program::Program(std::string_view source) {
    GLuint program = program_.Make();
    for (auto [stage, name] : {std::pair{GL_VERTEX_SHADER, "VERTEX"}, {GL_FRAGMENT_SHADER, "FRAGMENT"}}) {
        std::string text = std::string("#version 300 es\nprecision highp float;\n#define ") + name + "\n" + std::string(source);
        const char* start = text.c_str();
        GLuint shader = glCreateShader(stage);
        glShaderSource(shader, 1, &start, nullptr);
        glCompileShader(shader);
        GLint isFine = 0;
        glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
        char log[1000] = "";
        if (!isFine) glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        glAttachShader(program, shader);
        glDeleteShader(shader);
        if (!isFine) throw Error(std::string("A shader does not compile: ") + log);
    }
    glLinkProgram(program);
    GLint isFine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isFine);
    if (!isFine) throw Error("A shader does not link");
}

int Program::FindUniform(const char* name) const { return glGetUniformLocation(program_.Name(), name); }
void Program::Use() const { glUseProgram(program_.Name()); }
void Program::Set(const char* name, float value) const { glUniform1f(FindUniform(name), value); }
void Program::Set(const char* name, const Vector4& value) const {
    glUniform4f(FindUniform(name), value.x, value.y, value.z, value.w);
}
void Program::Set(const char* name, const Matrix4x4& value) const {
    glUniformMatrix4fv(FindUniform(name), 1, GL_TRUE, &value.at[0][0]);
}
void Program::Set(const char* name, const Texture* texture, int unit) const {
    int location = FindUniform(name);
    if (location < 0) return;
    glUniform1i(location, unit);
    Bind(texture, unit);
}

// Multiplies the colours of four-byte pixels by their alpha, as shaders expect them.
static std::vector<uint8_t> MultiplyAlpha(std::span<const uint8_t> pixels) {
    std::vector<uint8_t> multiplied(pixels.size());
    for (size_t i = 0; i < pixels.size(); i += 4) {
        uint32_t alpha = pixels[i + 3];
        for (size_t k = i; k < i + 3; ++k) multiplied[k] = static_cast<uint8_t>((pixels[k] * alpha + 127) / 255);
        multiplied[i + 3] = pixels[i + 3];
    }
    return multiplied;
}

void Bind(const Texture* texture, int unit) {
    [[clang::no_destroy]] static const Handle<Texture> white = [] {
        auto made = New<Texture>(1, 1);
        std::ranges::fill(made->Pixels(), 255);
        return made;
    }();
    if (!texture || !texture->Exists()) texture = white.Get();
    const auto& [width, height, pixelFormat, textureFilter, textureWrap] = texture->shape_;
    auto& [pixels, left, bottom, right, top, uploaded, isRemembered] = *texture->content_;
    glActiveTexture(GL_TEXTURE0 + unit);
    bool isNew = !uploaded.Exists();
    glBindTexture(GL_TEXTURE_2D, isNew ? uploaded.Make() : uploaded.Name());
    if (!isNew && left == right) return;

    bool isCoverage = pixelFormat == PixelFormat::Coverage;
    GLenum format = isCoverage ? GL_RED : GL_RGBA;
    auto set = [](GLenum what, GLint value) { glTexParameteri(GL_TEXTURE_2D, what, value); };
    size_t rowSize = static_cast<size_t>(width) * texture->BytesPerPixel();
    std::span<const uint8_t> rows = pixels;
    if (!isNew) rows = rows.subspan(bottom * rowSize, (top - bottom) * rowSize);
    std::vector<uint8_t> multiplied;
    if (!isCoverage) rows = multiplied = MultiplyAlpha(rows);
    if (isNew) {
        glTexImage2D(GL_TEXTURE_2D, 0, isCoverage ? GL_R8 : GL_RGBA8, width, height, 0, format, GL_UNSIGNED_BYTE, rows.data());
        GLint filter = textureFilter == Filter::Nearest ? GL_NEAREST : GL_LINEAR;
        set(GL_TEXTURE_MAG_FILTER, filter);
        set(GL_TEXTURE_MIN_FILTER, textureFilter == Filter::Smooth ? GL_LINEAR_MIPMAP_LINEAR : filter);
        GLint wrap = textureWrap == Wrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
        set(GL_TEXTURE_WRAP_S, wrap);
        set(GL_TEXTURE_WRAP_T, wrap);
        if (isCoverage) {
            for (GLenum channel : {GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A}) set(channel, GL_RED);
        }
    } else {
        glPixelStorei(GL_UNPACK_ROW_LENGTH, width);
        glTexSubImage2D(GL_TEXTURE_2D, 0, left, bottom, right - left, top - bottom, format, GL_UNSIGNED_BYTE,
            rows.data() + left * texture->BytesPerPixel());
        glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    }
    if (textureFilter == Filter::Smooth) glGenerateMipmap(GL_TEXTURE_2D);
    left = right = 0;
}

void Surface::Resize(int width, int height, int samples) {
    if (framebuffer_.Exists() && width_ == width && height_ == height && samples_ == samples) return;
    width_ = width;
    height_ = height;
    samples_ = samples;
    glBindRenderbuffer(GL_RENDERBUFFER, pixels_.Make());
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples > 1 ? samples : 0, GL_RGBA8, width, height);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Make());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, pixels_.Name());
}

void Surface::Use() const {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Name());
    glViewport(0, 0, width_, height_);
}

void Surface::BecomeWindow(int width, int height) {
    framebuffer_.Free();
    pixels_.Free();
    width_ = width;
    height_ = height;
}

void Surface::CopyTo(const Surface& other) const {
    CopyTo(other, {0, 0, static_cast<float>(other.width_), static_cast<float>(other.height_)});
}
void Surface::CopyTo(const Surface& other, Rect place) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_.Name());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.framebuffer_.Name());
    auto round = [](float pixel) { return static_cast<GLint>(std::lround(pixel)); };
    GLint left = round(place.x), bottom = round(place.y), right = round(place.Max().x), top = round(place.Max().y);
    bool isStretched = right - left != width_ || top - bottom != height_;
    glBlitFramebuffer(0, 0, width_, height_, left, bottom, right, top, GL_COLOR_BUFFER_BIT, isStretched ? GL_LINEAR : GL_NEAREST);
}

std::vector<uint8_t> Surface::Read() const {
    std::vector<uint8_t> pixels(static_cast<size_t>(width_) * height_ * 4);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_.Name());
    glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

void Clear(Color color) {
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

ClipArea::ClipArea(const Rect& place) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(static_cast<GLint>(place.x), static_cast<GLint>(place.y), static_cast<GLsizei>(place.width),
        static_cast<GLsizei>(place.height));
}
ClipArea::~ClipArea() { glDisable(GL_SCISSOR_TEST); }

void Finish() { glFinish(); }

}  // namespace Vantrel::Draw::Gpu
