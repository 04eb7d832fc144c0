#include "draw/Mesh.h"

namespace Vantrel::Draw {

Mesh::Mesh(std::vector<VertexAttribute> layout) : layout_(std::move(layout)) {
    for (const VertexAttribute& attribute : layout_) stride_ += attribute.Size();
}

bool Mesh::IsUploaded() {
    if (!Gpu::IsOpen()) return false;
    if (!buffer_.Exists()) {
        buffer_.SetLayout(layout_);
        indexCount_ = static_cast<int>(indexes_.size());  // none when the context was closed and another opened
        buffer_.SetVertices(std::exchange(vertices_, {}));
        buffer_.SetIndexes(std::exchange(indexes_, {}));
    }
    return true;
}

void Mesh::SetVertexBytes(std::span<const std::byte> vertices) {
    if (!exists_) return;
    if (IsUploaded()) buffer_.SetVertices(vertices);
    else vertices_.assign(vertices.begin(), vertices.end());
}

void Mesh::SetIndexes(std::span<const uint32_t> indexes) {
    if (!exists_) return;
    indexCount_ = static_cast<int>(indexes.size());
    if (IsUploaded()) buffer_.SetIndexes(indexes);
    else indexes_.assign(indexes.begin(), indexes.end());
}

void Mesh::DrawTriangles(int firstIndex, int count) {
    if (exists_ && count > 0 && IsUploaded()) buffer_.DrawTriangles(firstIndex, count);
}

void Mesh::Destroy() {
    exists_ = false;
    buffer_.Free();
    vertices_.clear();
    indexes_.clear();
}

}  // namespace Vantrel::Draw
