/*
 * Keeps the painted ground of a level, one mask for each kind, and moves it between storage and
 * the field. AfterRead gives the masks that were read their size, Assemble fits them to the field
 * and makes an AutoGeometryLayer from those that can be shown, and Clear takes these down but
 * keeps the masks. An AutoGeometryLayer works on its own copy of the mask, so Paint and
 * SaveGroundBeforePlay copy the ground back into m_data, and RevertGroundFromPlay goes the other
 * way. A width of 0 marks a mask without a usable size, which the other steps pass over.
 */
#include "tools/ground/AutoGeometryNode.h"

#include <algorithm>

#include "base/Log.h"
#include "editor/Assemblage.h"
#include "level/LevelClasses.h"
#include "level/StoredKeys.h"
#include "tools/ground/TileEngineNode.h"

namespace Corbeline {

// The data of the layers needs no entry, since Store makes those objects itself while it reads.
void AddGroundClasses() {
    static constexpr Maker<GraphElement> kNodes[] = {LevelClass<GraphElement, AutoGeometryNode>(),
                                                     LevelClass<GraphElement, TileEngineNode>()};
    static constexpr AssemblageMaker kAssemblages[] = {AssemblageClass<Assemblage>()};
    AddElementClasses(kNodes);
    AddAssemblageClasses(kAssemblages);
}

namespace {

constexpr int kMaximumLayers = 10;

// Checked before a mask is made or a size multiplied, so a mask has at least one square and at
// most 1024 * 1024 = 1048576 bytes.
bool IsFieldSize(IntVector2 size) {
    constexpr int kLongest = 1024;
    return size.x >= 1 && size.y >= 1 && size.x <= kLongest && size.y <= kLongest;
}

}  // namespace

void AutoGeometryNode::Construct(AutoGeometryElement* kind) {
    GraphNode::Construct(GraphNodeType::Invisible, std::string(Assemblage::kTypeName), kName, Vector3(0));
    AddLayer(kind);
}

// Kinds are compared by type name, because the name is all that is stored of them and AfterRead
// makes the kind from it again. The element must not be null. The mask stays without bytes, by
// which PutUp knows new ground.
AutoGeometryNodeLayerData* AutoGeometryNode::AddLayer(AutoGeometryElement* element) {
    const std::string name(element->TypeName());
    const auto isSame = [&](const Ref<AutoGeometryNodeLayerData>& layer) { return layer->m_name == name; };
    if (m_layers.size() >= kMaximumLayers || std::ranges::any_of(m_layers, isSame)) {
        LogWarning("a level can't have more ground of the kind " + name);
        return nullptr;
    }
    auto* layer = New<AutoGeometryNodeLayerData>();
    layer->m_index = static_cast<int>(m_layers.size());
    layer->m_name = name;
    layer->m_element = element;
    m_layers.push_back(layer);
    return layer;
}

// --- Storing

void AutoGeometryNode::Store(StoredKeys& keys) {
    // Width and height aren't stored, and AfterRead takes them from the field. The masks must
    // therefore have the field's size before their bytes are written. While reading there is
    // nothing to fit yet.
    if (!keys.IsReading()) FitToField();
    GraphNode::Store(keys);
    keys.Part("layers", "Corbeline.AutoGeometryNodeLayers", [this](StoredKeys& list) {
        int count = static_cast<int>(m_layers.size());
        list.Key("count", count);
        if (count < 0 || count > kMaximumLayers) list.Refuse("it has too many kinds of ground");
        // Only reading adds layers here; when writing, the count is the size already.
        while (static_cast<int>(m_layers.size()) < count)
            m_layers.push_back(New<AutoGeometryNodeLayerData>());
        for (int i = 0; i < count; ++i) {
            AutoGeometryNodeLayerData& layer = *m_layers[static_cast<size_t>(i)];
            list.Part(std::to_string(i), AutoGeometryNodeLayerData::kTypeName, [&](StoredKeys& values) {
                values.Key("index", layer.m_index);
                values.Key("name", layer.m_name);
                values.Key("data", layer.m_data.bytes);
            });
            // Looks only at the layers before this one, since the names of later ones haven't been
            // read yet.
            for (int other = 0; other < i; ++other)
                if (m_layers[static_cast<size_t>(other)]->m_name == layer.m_name)
                    list.Refuse("it has ground of one kind twice");
        }
    });
}

void AutoGeometryNode::AfterRead() {
    GraphNode::AfterRead();
    // Gives Paint an active layer even when none was stored. The loop below makes its kind anew
    // from the name, as for the others.
    if (m_layers.empty()) AddLayer(New<AutoGeometryElement>());
    const std::optional<IntVector2> field = FieldSize();
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers) {
        layer->m_element = MakeGroundKind(layer->m_name);
        if (!layer->m_element) LogWarning("there is no ground of the kind " + layer->m_name);
        Mask& mask = layer->m_data;
        if (!field || mask.bytes.empty()) continue;
        // A field of 200 by 100 needs exactly 20000 bytes. With any other number the width stays
        // 0, so FitToField, Flipped and PutUp leave the bytes as they are.
        const bool fits = IsFieldSize(*field) &&
                          mask.bytes.size() == static_cast<size_t>(field->x) * static_cast<size_t>(field->y);
        if (fits) {
            mask.width = field->x;
            mask.height = field->y;
        } else {
            LogWarning("a level's ground doesn't fit its field of " + field->ToString());
        }
    }
}

// Layers are paired by their position, and those without a partner are left alone. Sizes are
// handed over here because Store has no keys for them. The source must be an AutoGeometryNode,
// else the cast throws.
void AutoGeometryNode::CopyAttributes(const GraphElement& source) {
    GraphNode::CopyAttributes(source);
    const auto& node = dynamic_cast<const AutoGeometryNode&>(source);
    for (size_t i = 0; i < m_layers.size() && i < node.m_layers.size(); ++i) {
        m_layers[i]->m_data.width = node.m_layers[i]->m_data.width;
        m_layers[i]->m_data.height = node.m_layers[i]->m_data.height;
    }
}

std::optional<IntVector2> AutoGeometryNode::FieldSize() const {
    for (const GraphNode* above = m_parentElement; above; above = above->m_parentElement) {
        if (const auto* layer = dynamic_cast<const LevelLayer*>(above))
            return IntVector2{layer->m_layerWidth, layer->m_layerHeight};
    }
    return {};
}

/// A level's field grows with its player's rank, and the ground stays in the middle.
void AutoGeometryNode::FitToField() {
    const std::optional<IntVector2> field = FieldSize();
    // Outside of a level, or with a size that is out of range, the masks keep the size they have.
    if (!field || !IsFieldSize(*field)) return;
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers)
        if (layer->m_data.width > 0) layer->m_data = Centred(layer->m_data, field->x, field->y);
}

// --- On the field

void AutoGeometryNode::Assemble() {
    // The ground is put up once; further calls only set the shaders again. Fitting comes first,
    // because PutUp hands the mask over as it is.
    if (!m_assembled) {
        FitToField();
        for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers)
            PutUp(*layer);
        m_assembled = true;
    }
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers)
        if (layer->m_agLayer) layer->m_agLayer->SetLayerShaders(true);
}

void AutoGeometryNode::PutUp(AutoGeometryNodeLayerData& layer) const {
    const std::optional<IntVector2> field = FieldSize();
    if (!layer.m_element || !field || !IsFieldSize(*field)) return;
    // Has to be asked before the next line fills in an empty mask, since the bytes are there from
    // then on.
    const bool isNew = layer.m_data.bytes.empty();
    if (isNew) layer.m_data = Mask(field->x, field->y);
    // Bytes without a width are those that didn't fit the field in AfterRead.
    if (layer.m_data.width == 0) return;
    layer.m_agLayer = New<AutoGeometryLayer>(layer.m_element, layer.m_data);
    layer.m_agLayer->m_canBePainted = isNew || layer.m_element->m_destructible;
}

void AutoGeometryNode::Clear(bool isReset) {
    if (isReset) return;
    // What is stored stays: after a battle the same level is put up again.
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers) {
        if (layer->m_agLayer) layer->m_agLayer->Destroy();
        // Paint, SaveGroundBeforePlay and RevertGroundFromPlay skip a layer without this, so they
        // do nothing while the ground is down.
        layer->m_agLayer = nullptr;
    }
    GraphNode::Clear(false);
}

// What is up has its own copy of the mask and wouldn't notice the change, so it is taken down and
// put up again from the mirrored one. Masks without a width are left out, as Mirrored steps
// through the bytes by the width.
void AutoGeometryNode::Flipped() {
    const bool isUp = m_assembled;
    if (isUp) Clear(false);
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers)
        if (layer->m_data.width > 0) layer->m_data = Mirrored(std::move(layer->m_data));
    if (isUp) Assemble();
}

void AutoGeometryNode::Unlink() {
    GraphNode::Unlink();
    m_layers.clear();
}

void AutoGeometryNode::Paint(const Brush& brush, Vector2 place, AGDrawMode mode) {
    AutoGeometryNodeLayerData* layer = ActiveLayer();
    if (!layer || !layer->m_agLayer || !layer->m_agLayer->m_canBePainted) return;
    layer->m_agLayer->PaintWithBrush(brush, place, mode, true);
    // Copied back after each dab, so that storing, flipping and putting up again start from what
    // was painted.
    layer->m_data = layer->m_agLayer->GetMask();
}

void AutoGeometryNode::SaveGroundBeforePlay() {
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers) {
        if (!layer->m_agLayer) continue;
        // PutUp makes an m_agLayer only where there is an m_element, which is why it isn't checked
        // here.
        if (layer->m_element->m_destructible) layer->m_data = layer->m_agLayer->GetMask();
        // From here on only tiles that are painted during play are dirty, and these are the ones
        // that RevertGroundFromPlay brings back.
        layer->m_agLayer->ClearAgTileDirtyFlags();
    }
}

void AutoGeometryNode::RevertGroundFromPlay() {
    for (const Ref<AutoGeometryNodeLayerData>& layer : m_layers) {
        if (!layer->m_agLayer) continue;
        // Must come before the flags are cleared, since they tell which tiles to bring back.
        if (layer->m_element->m_destructible) layer->m_agLayer->RevertAllDirtyTiles(layer->m_data);
        layer->m_agLayer->ClearAgTileDirtyFlags();
    }
}

}  // namespace Corbeline
