/*
 * Sprites here are only data until they are converted: each one sits in its sheet's array, and
 * nothing is drawn before a conversion bakes it into a mesh. A frame name is looked up through the
 * sheets' atlases, the frame leads to its sheet, and the sheet supplies the scale, the material
 * and the fallback camera. Conversion groups an entity's sprites by sheet, sorts each group, and
 * turns the visible ones into quads of one mesh. The sheets are shared through one registry, so
 * Initialize has to run before sheets are added or looked up. Changes to a sprite after its
 * conversion don't reach the mesh.
 */
#include "framework/SpriteS.h"

#include "base/Document.h"
#include "engine/Material.h"
#include "engine/Renderer.h"
#include "engine/Resources.h"
#include "framework/CameraS.h"
#include "framework/Debug.h"
#include "framework/Entity.h"
#include "framework/PrefabS.h"
#include "framework/TransformS.h"

using Engine::Mesh;
using Engine::SceneObject;

namespace {

// The fallback sheet is also an entry of the list once it exists, because it is added like the
// others.
struct SpriteSheetRegistry {
    std::vector<Ref<SpriteSheet>> sheets;
    Ref<SpriteSheet> defaultUnknownSheet;
};
std::unique_ptr<SpriteSheetRegistry> g_spriteSheets;

// Throws before Initialize and after Shutdown, so callers needn't check the registry themselves.
SpriteSheetRegistry& AllSpriteSheets() {
    if (!g_spriteSheets) ThrowNone("sprite system");
    return *g_spriteSheets;
}

/// Adds the sprite as a quad in the space of `onto`: top left, bottom left, bottom right, top right.
void AddQuad(Mesh& mesh, const SpriteC& sprite, const SceneObject& onto) {
    const float angle = sprite.offsetRotation * kDegreesToRadians;
    // The full edges of the turned quad, not halves. A width of 2 at 90 degrees gives a right edge
    // of (0, 2).
    const Vector2 right = Vector2(std::cos(angle), std::sin(angle)) * sprite.width * sprite.dimensionScale;
    const Vector2 up = Vector2(-std::sin(angle), std::cos(angle)) * sprite.height * sprite.dimensionScale;
    Vector4 uv = sprite.frame->GetUVBounds();
    // Swapping the ends of the range mirrors the picture while the corners stay in place. It comes
    // before the clipping, so a clip on the left cuts what is seen on the left, flipped or not.
    if (sprite.frame->flipX) std::swap(uv.x, uv.y);
    if (sprite.frame->flipY) std::swap(uv.z, uv.w);

    // Clips become shares along the edges, used for both the corner and its texture coordinate, so
    // the picture is cut and not squeezed. A left clip of 0.25 starts the quad at -0.25 of the
    // width from the middle and a quarter into the frame.
    const float left = sprite.clipLeft, fromRight = 1 - sprite.clipRight;
    const float bottom = sprite.clipBottom, top = 1 - sprite.clipTop;
    const SceneObject& place = *sprite.p_TC->transform;
    // Taken before the corners are added, since the indices below count from here.
    const uint32_t first = static_cast<uint32_t>(mesh.m_positions.size());
    for (const Vector2 share :
         {Vector2(left, top), Vector2(left, bottom), Vector2(fromRight, bottom), Vector2(fromRight, top)}) {
        Vector3 corner = sprite.offset + Vector3((share.x - 0.5f) * right + (share.y - 0.5f) * up, 0);
        // Sprites of one entity may hang on different transforms; theirs go through world space to
        // reach the mesh's. The mesh's own transform needs no such detour.
        if (&place != &onto) corner = onto.PointToLocal(place.PointToWorld(corner));
        mesh.m_positions.push_back(corner);
        mesh.m_uvs.emplace_back(Lerp(uv.x, uv.y, share.x), Lerp(uv.z, uv.w, share.y));
        mesh.m_colors.push_back(sprite.color);
    }
    // Two triangles that share the edge from bottom left to top right and run the same way round.
    // For the second quad, first is 4 and the indices are 6, 5, 7, 7, 5, 4.
    for (const uint32_t corner : {2, 1, 3, 3, 1, 0})
        mesh.m_triangles.push_back(first + corner);
}

// Takes the list by value, so sorting leaves the caller's order alone.
PrefabC* Convert(TransformC* tc, Engine::Camera* camera, const SpriteSheet& sheet,
                 std::vector<SpriteC*> sprites, Engine::Shader* shader) {
    // Quads enter the mesh from low to high sort values. The sort is stable, so equal values keep
    // the order in which the entity lists the sprites.
    std::stable_sort(sprites.begin(), sprites.end(),
                     [](const SpriteC* a, const SpriteC* b) { return a->sortValue < b->sortValue; });
    Mesh* mesh = New<Mesh>();
    mesh->m_colorsAreTints = true;
    for (const SpriteC* sprite : sprites) {
        if (sprite->visible) AddQuad(*mesh, *sprite, *tc->transform);
    }
    // The object stands where its sprites are, since that decides what lies over what.
    const Vector3 center = mesh->LocalBounds().Center();
    // Cancels out with the center that is handed to AddMeshComponent. Corners from 10 to 14 become
    // -2 to 2 around an object at 12.
    for (Vector3& position : mesh->m_positions)
        position -= center;
    // The corners have moved since the bounds were read.
    mesh->RecalculateBounds();

    PrefabC* component =
        PrefabS::AddMeshComponent(tc, center, mesh, sheet.m_material, camera ? camera : sheet.m_camera.Get());
    component->m_name = "ConvertedSprites";
    component->p_object->SetName(component->m_name);
    // The corners already have their size in the space of tc, so the object adds no scale.
    component->p_object->SetLocalScale(Vector3(1));
    if (shader) component->p_object->Find<Engine::Renderer>()->OwnMaterial()->SetShader(shader);
    return component;
}

}  // namespace

// --- Frames and sheets

Vector4 Frame::GetUVBounds() const {
    // A missing sheet counts as size 0, which leads to the fallback below.
    const float sheetWidth = sheet ? static_cast<float>(sheet->m_textureWidth) : 0;
    const float sheetHeight = sheet ? static_cast<float>(sheet->m_textureHeight) : 0;
    // Without a texture size the frame is measured against itself, so one that begins at 0, 0
    // covers 0 to 1.
    const float w = sheetWidth > 0 ? sheetWidth : width, h = sheetHeight > 0 ? sheetHeight : height;
    // Pixels count down from the top, texture coordinates up from the bottom. A frame at 64, 0 of
    // size 64 by 32 on a 256 by 128 texture gives 0.25, 0.5, 0.75, 1.
    return {x / w, (x + width) / w, (h - y - height) / h, (h - y) / h};
}

// Flips are left out here; they are applied when the quad is made.
Rect Frame::GetUVRect() const {
    const Vector4 bounds = GetUVBounds();
    return {bounds.x, bounds.z, bounds.y - bounds.x, bounds.w - bounds.z};
}

// The position is worked out first, because it needs the uncut size. A width of 100 with a crop of
// 0.2 and an align of 0.5 gives x = 10 and a width of 80. An align of 0 takes the whole cut from
// the right or bottom, 1 from the left or top.
void Frame::CropFrame(float _cropHor, float _cropVer, float _alignX, float _alignY) {
    x = std::clamp(_alignX, 0.0f, 1.0f) * _cropHor * width;
    y = std::clamp(_alignY, 0.0f, 1.0f) * _cropVer * height;
    width *= std::clamp(1 - _cropHor, 0.0f, 1.0f);
    height *= std::clamp(1 - _cropVer, 0.0f, 1.0f);
}

TextureAtlas* TextureAtlas::FromText(std::string_view _JSON) {
    constexpr size_t kEnding = 4;  // ".png"
    const std::optional<Document> json = ReadJson(_JSON);
    TextureAtlas* atlas = New<TextureAtlas>();
    // Goes false at the first bad frame and ends the loop. An empty array is sound and gives an
    // atlas without frames.
    bool isSound = json && (*json)["frames"].Kind() == ValueKind::Array;
    for (size_t i = 0; isSound && i < (*json)["frames"].AsArray().size(); ++i) {
        const Document& frame = (*json)["frames"].AsArray()[i];
        const std::string& file = frame["filename"].AsText();
        const auto number = [&](std::string_view side) {
            // A missing number becomes NAN, which fails each comparison below, so the frame is
            // refused.
            return static_cast<float>(frame["frame"][side].AsDouble(NAN));
        };
        const Rect rect{number("x"), number("y"), number("w"), number("h")};
        // The name must be longer than the ending, or nothing would be left of it: "hero.png" is
        // stored as "hero".
        isSound = file.size() > kEnding && rect.x >= 0 && rect.y >= 0 && rect.width > 0 && rect.height > 0;
        if (isSound) atlas->m_frames.Set(file.substr(0, file.size() - kEnding), rect);
    }
    // One bad frame refuses the whole atlas; callers never get a part of it.
    if (isSound) return atlas;
    Debug::LogError("the description of an atlas is damaged");
    return nullptr;
}

// An empty text matches every name.
std::vector<std::string> TextureAtlas::GetFrameNames(std::string_view _contains) const {
    std::vector<std::string> names;
    for (const auto& [name, rect] : m_frames) {
        if (name.find(_contains) != std::string::npos) names.push_back(name);
    }
    return names;
}

SpriteSheet::SpriteSheet(Engine::Camera* camera, Engine::Material* material, TextureAtlas* atlas,
                         float globalSpriteScale)
    : m_components(100), m_camera(camera), m_globalSpriteScale(globalSpriteScale), m_atlas(atlas) {
    SetMaterial(material);
}

// Also reads the texture's size, which the frames' coordinates are divided by. Without a texture
// the sizes stay as they were, 0 in a new sheet.
void SpriteSheet::SetMaterial(Engine::Material* _material) {
    m_material = _material;
    const Engine::Texture* texture = _material ? _material->MainTexture() : nullptr;
    if (!texture) return;
    m_textureWidth = texture->Width();
    m_textureHeight = texture->Height();
}

// Sheets are searched in the order they are added, so on a shared frame name the earlier one wins.
SpriteSheet* SpriteS::AddSpriteSheet(Engine::Camera* _camera, Engine::Material* _material,
                                     TextureAtlas* _atlas, float _globalSpriteScale) {
    return AllSpriteSheets().sheets.emplace_back(
        New<SpriteSheet>(_camera, _material, _atlas, _globalSpriteScale));
}

// The sprites go first, while the sheet is still registered. Frames may go on holding the sheet,
// so its atlas is let go explicitly.
void SpriteS::RemoveSpriteSheet(SpriteSheet* _sheet) {
    RemoveAllComponentsFromSheet(_sheet);
    _sheet->m_atlas = nullptr;
    std::erase(AllSpriteSheets().sheets, Ref(_sheet));
}

// Skips sheets without an atlas, such as the fallback sheet.
SpriteSheet* SpriteS::GetSheet(std::string_view _frameName) {
    for (SpriteSheet* sheet : AllSpriteSheets().sheets) {
        if (sheet->m_atlas && sheet->m_atlas->Find(_frameName)) return sheet;
    }
    return nullptr;
}

Frame* SpriteS::GetFrame(std::string_view _frameName, bool _returnDefaultSpriteIfNotFound) {
    // An empty name gives none even when the default picture is asked for.
    if (_frameName.empty()) return nullptr;
    if (SpriteSheet* sheet = GetSheet(_frameName)) {
        const Rect* rect = sheet->m_atlas->Find(_frameName);
        // New for each call, so flipping or cropping it leaves other sprites alone.
        return New<Frame>(rect->x, rect->y, rect->width, rect->height, sheet);
    }
    if (!_returnDefaultSpriteIfNotFound) return nullptr;
    Ref<SpriteSheet>& unknown = AllSpriteSheets().defaultUnknownSheet;
    // Made at the first miss and reused afterwards.
    if (!unknown) {
        unknown =
            AddSpriteSheet(CameraS::m_uiCamera,
                           Engine::Resources::Load<Engine::Material>("Framework/UnkownFrameMat"), nullptr);
    }
    return New<Frame>(0.0f, 0.0f, static_cast<float>(unknown->m_textureWidth),
                      static_cast<float>(unknown->m_textureHeight), unknown);
}

// --- SpriteC

void SpriteC::Reset() {
    BasicComponent::Reset();
    Unlink();
    visible = wasVisible = true;
    offset = Vector3(0);
    // The asked size must return to 0, or a reused sprite would ignore the size of its next frame.
    offsetRotation = width = height = wDimension = hDimension = sortValue = 0;
    dimensionScale = 1;
    color = SpriteS::m_defaultColor;
    clipLeft = clipRight = clipBottom = clipTop = 0;
}

void SpriteC::Unlink() {
    p_TC = nullptr;
    p_spriteSheet = nullptr;
    frame = nullptr;
}

void SpriteC::RemoveFromSystem(bool) {
    SpriteS::RemoveComponent(this);
}

void SpriteC::OnEntityVisibility(bool isVisible) {
    // An entity that is shown again doesn't reveal a sprite that was marked hidden.
    if (wasVisible) visible = isVisible;
}

void SpriteC::OnEntityActivity(const ActivitySwitch& how) {
    if (how.visibility) OnEntityVisibility(how.active);
}

// --- Sprites

void SpriteS::Initialize() {
    g_spriteSheets = std::make_unique<SpriteSheetRegistry>();
}

void SpriteS::Shutdown() {
    // Each removal shortens the list, hence the loop until it is empty. Testing the registry first
    // lets Shutdown run without Initialize.
    while (g_spriteSheets && !AllSpriteSheets().sheets.empty())
        RemoveSpriteSheet(AllSpriteSheets().sheets.back());
    g_spriteSheets.reset();
}

// An unknown name shows the fallback picture, but an empty one throws.
SpriteC* SpriteS::AddComponent(TransformC* _transformComponent, std::string_view _frameName) {
    return AddComponent(_transformComponent, GetFrame(_frameName));
}

SpriteC* SpriteS::AddComponent(TransformC* _transformComponent, Frame* _frame) {
    if (!_frame) ThrowNone("frame of a sprite");
    SpriteC* sprite = _frame->sheet->m_components.AddItem();
    sprite->p_TC = _transformComponent;
    // Has to be set before SetFrame, which reads the sheet's scale. The frame must have a sheet.
    sprite->p_spriteSheet = _frame->sheet;
    SetFrame(sprite, _frame);
    EntityManager::AddComponentToEntity(_transformComponent->p_entity, sprite);
    return sprite;
}

void SpriteS::RemoveComponent(SpriteC* _c) {
    // Sprites that are on no entity are passed over.
    if (!_c || !_c->p_entity) return;
    EntityManager::RemoveComponentFromEntity(_c);
    _c->p_spriteSheet->m_components.RemoveItem(_c);
}

void SpriteS::RemoveComponentsByEntity(const Entity* _e) {
    // A separate list, since removing sprites changes what the entity holds.
    const std::vector<SpriteC*> sprites = EntityManager::GetComponentsByEntity<SpriteC>(_e);
    for (size_t i = sprites.size(); i-- > 0;)
        RemoveComponent(sprites[i]);
}

void SpriteS::RemoveComponentsByTransformComponent(const TransformC* _tc) {
    const std::vector<SpriteC*> sprites = GetSpritesByTransform(_tc);
    for (size_t i = sprites.size(); i-- > 0;)
        RemoveComponent(sprites[i]);
}

void SpriteS::RemoveAllComponentsFromSheet(SpriteSheet* _sheet) {
    for (SpriteC* sprite : _sheet->m_components.ToArray())
        RemoveComponent(sprite);
    _sheet->m_components.Destroy();  // those that were never on an entity
}

// An entity can have sprites on several transforms; only those on this one are kept.
std::vector<SpriteC*> SpriteS::GetSpritesByTransform(const TransformC* _tc) {
    std::vector<SpriteC*> sprites = EntityManager::GetComponentsByEntity<SpriteC>(_tc->p_entity);
    std::erase_if(sprites, [_tc](const SpriteC* sprite) { return sprite->p_TC != _tc; });
    return sprites;
}

void SpriteS::SetFrame(SpriteC* _sprite, Frame* _frame) {
    _sprite->frame = _frame;
    // The chosen size is stored as the asked one, so the first frame settles it: after a frame 32
    // wide, one 64 wide is still shown at 32. Call SetDimensions to change that.
    SetDimensions(_sprite, _sprite->wDimension > 0 ? _sprite->wDimension : _frame->width,
                  _sprite->hDimension > 0 ? _sprite->hDimension : _frame->height);
}

// The flip belongs to the frame, so sprites that share one turn together.
void SpriteS::SetFlip(SpriteC* _c, bool _x, bool _y) {
    _c->frame->flipX = _x;
    _c->frame->flipY = _y;
}

void SpriteS::SetDimensions(SpriteC* _c, float _width, float _height) {
    _c->wDimension = _width;
    _c->hDimension = _height;
    // The sheet's scale is applied now, and later changes of it don't resize the sprite. 64 pixels
    // at a scale of 0.01 give 0.64.
    _c->width = _width * _c->p_spriteSheet->m_globalSpriteScale;
    _c->height = _height * _c->p_spriteSheet->m_globalSpriteScale;
}

void SpriteS::SetOffset(SpriteC* _s, Vector3 _pos, float _rot) {
    _s->offset = _pos;
    _s->offsetRotation = _rot;
}

// Opposite clips should add up to less than 1: with 0.6 on both sides the left edge would lie
// right of the right one.
void SpriteS::SetClip(SpriteC* _c, float _left, float _right, float _bottom, float _top) {
    _c->clipLeft = _left;
    _c->clipRight = _right;
    _c->clipBottom = _bottom;
    _c->clipTop = _top;
}

void SpriteS::SetSortValue(const TransformC* _tc, float _sortValue) {
    for (SpriteC* sprite : GetSpritesByTransform(_tc))
        sprite->sortValue = _sortValue;
}

void SpriteS::SetVisibility(SpriteC* _s, bool _visible, bool _markVisibility) {
    _s->visible = _visible;
    // Unmarked changes last only until the entity's visibility changes next.
    if (_markVisibility) _s->wasVisible = _visible;
}

void SpriteS::SetVisibilityByTransformComponent(TransformC* _tc, bool _visible, bool _affectChildren,
                                                bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        for (SpriteC* sprite : GetSpritesByTransform(tc))
            SetVisibility(sprite, _visible);
    }
}

void SpriteS::SetColorByTransformComponent(TransformC* _tc, Color _color, bool _affectChildren,
                                           bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        for (SpriteC* sprite : GetSpritesByTransform(tc))
            sprite->color = _color;
    }
}

void SpriteS::SetAlphaByTransformComponent(TransformC* _tc, float _alpha, bool _affectChildren,
                                           bool _affectWholeHierarchy) {
    for (const TransformC* tc : TransformS::GetHierarchy(_tc, _affectChildren, _affectWholeHierarchy)) {
        // Unlike setting the colour, this keeps each sprite's own tint.
        for (SpriteC* sprite : GetSpritesByTransform(tc))
            sprite->color.a = _alpha;
    }
}

// --- Converting

std::vector<PrefabC*> SpriteS::ConvertSpritesToPrefabComponent(TransformC* _tc, bool _removeSprites) {
    return ConvertSpritesToPrefabComponent(_tc, nullptr, _removeSprites);
}

std::vector<PrefabC*> SpriteS::ConvertSpritesToPrefabComponent(TransformC* _tc, Engine::Camera* _camera,
                                                               bool _removeSprites, Engine::Shader* _shader) {
    // A mesh gets one sheet's material, so each sheet needs its own.
    OrderedMap<Ref<SpriteSheet>, std::vector<SpriteC*>> groups;
    // Takes all sprites of the entity, also those on its other transforms.
    for (SpriteC* sprite : EntityManager::GetComponentsByEntity<SpriteC>(_tc->p_entity))
        groups[sprite->p_spriteSheet].push_back(sprite);
    std::vector<PrefabC*> converted;
    for (const auto& [sheet, sprites] : groups) {
        converted.push_back(Convert(_tc, _camera, *sheet, sprites, _shader));
        // Only after the conversion, which still reads them. Hidden sprites go too, though they
        // gave no quad. Sprites that stay are converted again by the next call.
        for (size_t i = 0; _removeSprites && i < sprites.size(); ++i)
            RemoveComponent(sprites[i]);
    }
    return converted;
}
