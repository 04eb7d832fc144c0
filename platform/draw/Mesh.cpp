#include "draw/Mesh.h"

#include <numeric>

namespace Vantrel::Draw {

Mesh::Mesh(std::vector<VertexAttribute> layout) : layout_(std::move(layout)) {
    for (const VertexAttribute& attribute : layout_) stride_ += attribute.Size();
}

bool Mesh::TryUpload() {
    if (!Gpu::IsOpen()) return false;
    if (!buffer_.Exists()) {
        buffer_.SetLayout(layout_);
        if (indexes_.empty()) indexCount_ = quadCapacity_ = 0;  // the indexes were lost with an earlier context
        buffer_.SetVertices(std::exchange(vertices_, {}));
        buffer_.SetIndexes(std::exchange(indexes_, {}));
    }
    return true;
}

void Mesh::SetVertexBytes(std::span<const std::byte> vertices) {
    vertexPrint_ = {};
    vertexPrint_.Add(vertices);
    if (TryUpload()) buffer_.SetVertices(vertices);
    else vertices_.assign(vertices.begin(), vertices.end());
}

void Mesh::SetQuadCount(int count) {
    TryUpload();  // resets quadCapacity_ if the indexes were lost with their context
    if (count > quadCapacity_) {
        int capacity = std::max(count, quadCapacity_ * 2);
        std::vector<uint32_t> all(capacity);
        std::iota(all.begin(), all.end(), 0);
        SetQuads(all);
        quadCapacity_ = capacity;
    }
    indexCount_ = count * 6;
}

void Mesh::SetQuads(std::span<const uint32_t> quads) {
    std::vector<uint32_t> indexes;
    indexes.reserve(quads.size() * 6);
    for (uint32_t quad : quads) {
        for (uint32_t corner : {0, 1, 2, 2, 3, 0}) indexes.push_back(quad * 4 + corner);
    }
    SetIndexes(indexes);
}

void Mesh::SetIndexes(std::span<const uint32_t> indexes) {
    bool isUploaded = TryUpload();
    ++indexChanges_;
    indexCount_ = static_cast<int>(indexes.size());
    quadCapacity_ = 0;
    if (isUploaded) buffer_.SetIndexes(indexes);
    else indexes_.assign(indexes.begin(), indexes.end());
}

void Mesh::DrawTriangles(int firstIndex, int count) {
    if (count > 0 && TryUpload()) buffer_.DrawTriangles(firstIndex, count);
}

void Mesh::AddTo(Fingerprint& print) const {
    print.Add(this);
    print.Add(vertexPrint_.Value());
    print.Add(std::array{indexCount_, indexChanges_});
}

}  // namespace Vantrel::Draw
