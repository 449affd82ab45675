/*
 * Checks how a JSON template becomes a hierarchy of scene objects with components. Read wraps a
 * text as the resource Props/Lamp, and Instantiate builds the objects, whose Lamp components then
 * take their values in ReadFields. Lamp has a field of each form the tests need, with defaults
 * that show which fields were left alone. The tests follow a sound template, the messages about
 * mistakes in one that can still be used, texts that give no template, and random damage.
 */
#include "engine/Template.h"

#include "Scenes.h"
#include "support/Damage.h"

namespace Engine {
namespace {

class Lamp : public Component {
  public:
    COMPONENT(Lamp)
    enum class Blend { Normal, Add };
    Color m_color;
    Blend m_blend = Blend::Normal;
    // Must differ from the 7 in kLamp: the tests tell by the 3 that a field was left out or
    // refused.
    int m_count = 3;
    bool m_isLit = false;
    std::string m_text;
    std::vector<Vector2> m_curve;
    Vector3 m_place{0};
    Handle<SceneObject> m_post;
    Handle<Lamp> m_neighbour;
    float m_range = 1;
    std::vector<int> m_sizes;
    bool m_hadFieldsWhenCreated = false;

  private:
    // 7 is the count in kLamp, so the flag is true just when ReadFields ran before this call.
    void OnCreated() override { m_hadFieldsWhenCreated = m_count == 7; }
    void ReadFields(const TemplateFields& fields) override {
        fields.Read("color", m_color);
        // The names stand in the order of Blend's values: "add" is the second and gives
        // Blend::Add.
        fields.Read("blend", m_blend, {"normal", "add"});
        fields.Read("count", m_count);
        fields.Read("isLit", m_isLit);
        fields.Read("text", m_text);
        fields.Read("curve", m_curve);
        fields.Read("place", m_place);
        // Handles are written as paths of names, such as "Post/Spare", and a handle to a component
        // gets the one on the object found there.
        fields.Read("post", m_post);
        fields.Read("neighbour", m_neighbour);
        fields.Group("light").Read("range", m_range);
        for (const TemplateFields& part : fields.Groups("parts")) {
            // Starts at 0 for each part, since Read leaves the variable as it is when the field is
            // missing.
            int size = 0;
            part.Read("size", size);
            m_sizes.push_back(size);
        }
    }
};

ObjectTemplate* Read(std::string_view text) {
    static constexpr Maker<Component> kClasses[] = {ComponentMaker<Lamp>()};
    // The static makes the classes known in the first call alone, though the tests read thousands
    // of templates. The comma gives the variable a value.
    [[maybe_unused]] static const bool added = (AddComponentClasses(kClasses), true);
    return Resources::Read<ObjectTemplate>({"Props/Lamp", ".template", Bytes(text.begin(), text.end())});
}

// The root has no "name", so its object is called Lamp after the resource. The remark inside the
// text belongs to the test too: templates may hold such lines.
constexpr std::string_view kLamp = R"({
    // Stands by the road.
    "position": [1, 2, 3], "rotation": [0, 0, 90], "scale": [2, 2, 2], "layer": 8, "static": true,
    "components": [{
        "class": "Lamp", "color": "#FF800080", "blend": "add", "count": 7, "isLit": true, "text": "Öl",
        "curve": [[0, 0], [1, 0.5]], "place": [1, -2, 3.5], "post": "Post", "neighbour": "Post/Spare",
        "light": {"range": 2.5}, "parts": [{"size": 1}, {"size": 2}]
    }],
    "children": [
        {"name": "Post", "children": [
            {"name": "Spare", "active": false, "components": [{"class": "Lamp", "enabled": false}]}
        ]}
    ]
})";

using TemplateTest = SceneTest;

TEST_F(TemplateTest, MakesTheWholeHierarchy) {
    Ref<ObjectTemplate> lamp = Read(kLamp);
    ASSERT_TRUE(lamp);
    LogReader log;
    SceneObject* parent = SceneObject::Create();
    parent->SetPosition({10, 0, 0});
    SceneObject* object = lamp->Instantiate(parent, {0, 0, -1});
    // The message is evaluated on failure alone, so Lines()[0] isn't touched while the log is
    // empty.
    EXPECT_TRUE(log.Lines().empty()) << log.Lines()[0];
    EXPECT_EQ(object->Name(), "Lamp");
    // The parent's place, the template's and the given offset add up: (10, 0, 0) + (1, 2, 3) + (0,
    // 0, -1).
    EXPECT_EQ(object->Position(), Vector3(11, 2, 2));
    EXPECT_FLOAT_EQ(object->LocalEuler().z, 90);
    EXPECT_EQ(object->LocalScale(), Vector3(2));
    EXPECT_EQ(object->Layer(), 8);
    EXPECT_TRUE(object->m_static);

    const Lamp* read = object->Find<Lamp>();
    ASSERT_TRUE(read && read->IsWorking() && read->m_hadFieldsWhenCreated);
    // The digits of #FF800080 are red, green, blue and alpha, with 0x80 = 128 of 255.
    EXPECT_EQ(read->m_color, (Color{1, 128 / 255.0f, 0, 128 / 255.0f}));
    EXPECT_EQ(read->m_blend, Lamp::Blend::Add);
    EXPECT_TRUE(read->m_isLit);
    EXPECT_EQ(read->m_text, "Öl");
    EXPECT_EQ(read->m_curve, (std::vector<Vector2>{{0, 0}, {1, 0.5f}}));
    EXPECT_EQ(read->m_place, Vector3(1, -2, 3.5f));
    EXPECT_EQ(read->m_range, 2.5f);
    EXPECT_EQ(read->m_sizes, (std::vector<int>{1, 2}));
    EXPECT_EQ(read->m_post.Get(), object->FindChild("Post"));
    const Lamp* spare = object->FindChild("Post/Spare")->Find<Lamp>();
    // Found although the object is inactive and the component disabled.
    EXPECT_EQ(read->m_neighbour.Get(), spare);
    EXPECT_FALSE(spare->IsEnabled());
    EXPECT_FALSE(spare->Owner()->IsActive());
    EXPECT_EQ(spare->m_count, 3) << "fields that are left out keep their values";
}

TEST_F(TemplateTest, NamesEachMistakeOnce) {
    Ref<ObjectTemplate> lamp = Read(R"({
        "colour": 1,
        "children": [{"name": "Post", "position": [1, 2], "components": [
            {"class": "Lantern", "glow": 1},
            {"class": "Lamp", "count": "many", "blend": "mix", "post": "Poste", "light": {"rang": 1}, "glow": 1}
        ]}]
    })");
    ASSERT_TRUE(lamp);
    LogReader log;
    SceneObject* object = lamp->Instantiate();
    // The second object adds no lines to the log, as a template reports its mistakes once.
    lamp->Instantiate();
    // The order is part of the test. Objects and components come first, down to the children, and
    // the fields of components last, when the whole hierarchy stands and paths can be followed.
    // Within Lamp, refused values come in the order of ReadFields, and names that nobody asked for
    // follow. The "glow" of the Lantern isn't mentioned, since there is no class to read it.
    const std::vector<std::string> expected = {
        R"(Props/Lamp.template: Lamp/Post: field "position" doesn't have the right form)",
        R"(Props/Lamp.template: Lamp/Post: there is no component class "Lantern")",
        R"(Props/Lamp.template: Lamp: there is no field "colour")",
        R"(Props/Lamp.template: Lamp/Post, Lamp: field "blend" doesn't have the right form)",
        R"(Props/Lamp.template: Lamp/Post, Lamp: field "count" doesn't have the right form)",
        R"(Props/Lamp.template: Lamp/Post, Lamp: field "post" doesn't have the right form)",
        R"(Props/Lamp.template: Lamp/Post, Lamp/light: there is no field "rang")",
        R"(Props/Lamp.template: Lamp/Post, Lamp: there is no field "glow")",
    };
    EXPECT_EQ(log.Lines(), expected);
    EXPECT_EQ(object->Child(0)->Find<Lamp>()->m_count, 3);
}

TEST_F(TemplateTest, DamagedFilesGiveNone) {
    for (const char* text : {"", "{", "[]", "7", R"({"name": "x")", "\xFF\xFE"})
        EXPECT_EQ(Read(text), nullptr) << text;
    LogReader log;
    Read("{\n\"name\": \"x\"\n\"layer\": 1}");
    EXPECT_NE(log.Text().find("line 3"), std::string::npos) << log.Text();
}

TEST_F(TemplateTest, NoDamageBreaksIt) {
    LogReader log;
    Random random(1);
    int made = 0;
    for (int i = 0; i < 2000; ++i) {
        const Bytes damaged = Damaged(AsBytes(kLamp), random);
        const ObjectTemplate* lamp = Read(AsText(damaged));
        // Copying goes through the made components once more, so values that reading let through
        // are tried there as well.
        if (lamp && lamp->Instantiate()->Copy()) ++made;
        // Clears away the objects of this round before the next, so that 2000 hierarchies don't
        // pile up.
        Scene::Reset();
        EndFrame();
    }
    // Guards against a reader that refuses everything, with which the loop would test nothing.
    EXPECT_GT(made, 100) << "some damage changes only values";
}

}  // namespace
}  // namespace Engine
