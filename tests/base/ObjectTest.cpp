#include "base/Object.h"

#include <gtest/gtest.h>

#include "base/Any.h"
#include "base/Delegate.h"
#include "support/LogReader.h"

namespace {

int g_deaths = 0;

struct Node : Object {
    ~Node() override { ++g_deaths; }
    void Destroy() { Retire(); }
    void Unlink() override {
        m_next = nullptr;
        m_callback = nullptr;
    }
    int Answer(int add) { return 40 + add; }
    int Other(int add) { return add; }

    Ref<Node> m_next;
    Delegate<int(int)> m_callback;
};

TEST(Object, LivesToTheEndOfTheFrameWhenNobodyHoldsIt) {
    g_deaths = 0;
    Node* plain = New<Node>();
    {
        Ref<Node> held = plain;
    }
    EXPECT_EQ(g_deaths, 0);
    EXPECT_EQ(plain->Answer(2), 42);
    EndFrame();
    EXPECT_EQ(g_deaths, 1);
}

TEST(Object, LongChainsAreFreedWithoutDeepRecursion) {
    g_deaths = 0;
    Ref<Node> first = New<Node>();
    for (int i = 0; i < 200000; ++i) {
        Node* before = New<Node>();
        before->m_next = first;
        first = before;
    }
    EndFrame();
    EXPECT_EQ(g_deaths, 0);
    first = nullptr;
    EndFrame();
    EXPECT_EQ(g_deaths, 200001);
}

TEST(Object, RetiringTakesCyclesApartWhenTheFrameEnds) {
    g_deaths = 0;
    Node* a = New<Node>();
    Node* b = New<Node>();
    a->m_next = b;
    b->m_next = a;
    a->m_callback = {a, &Node::Answer};
    Handle<Node> handle = a;
    a->Destroy();
    EXPECT_EQ(handle.Get(), nullptr);
    EXPECT_THROW(handle->Answer(1), std::logic_error);
    EXPECT_EQ(a->m_callback(2), 42) << "links stay until the frame ends";
    EndFrame();
    EXPECT_EQ(g_deaths, 2);
}

/// Two of them hold each other, and neither has an Unlink().
struct Linked : Object {
    Linked() = default;
    explicit Linked(Linked* other) : m_other(Self(), other) {}
    ~Linked() override { ++g_deaths; }
    void Destroy() { Retire(); }

    Link<Linked> m_other{Self()};
    Dropped<std::vector<Ref<Linked>>> m_all{Self()};
    Dropped<Delegate<void()>> m_callback{Self()};
};
// Only the object itself says whose link it is: whoever hands over another one means what it leads to.
static_assert(!std::is_constructible_v<Link<Linked>, Linked*>);
static_assert(!std::is_constructible_v<Link<Linked>, Linked*, Linked*>);
static_assert(!std::is_constructible_v<LinkOwner, Linked&>);

TEST(Object, DropsItsLinksByItselfWhenTheFrameEnds) {
    g_deaths = 0;
    auto* a = New<Linked>();
    auto* b = New<Linked>(a);
    a->m_other = b;
    a->m_all = {a, b};
    b->m_callback = {b, &Linked::Destroy};
    b->m_all.emplace_back(a);
    a->Destroy();
    b->Destroy();
    EXPECT_EQ(a->m_other, b) << "links stay until the frame ends";
    EndFrame();
    EXPECT_EQ(g_deaths, 2);
}

TEST(Object, CopiedLinksAreReported) {
    LogReader log;
    Ref<Linked> copy = New<Linked>(*New<Linked>());
    EXPECT_EQ(log.Text(), "a copy of this doesn't drop its links: Object\n");
}

TEST(Object, HandlesToAReusedSlotReadAsNone) {
    g_deaths = 0;
    Handle<Node> old = New<Node>();
    EndFrame();
    Ref<Node> next = New<Node>();
    Handle<Node> fresh = next;
    EXPECT_EQ(old.Get(), nullptr);
    EXPECT_EQ(fresh.Get(), next.Get());
    next = nullptr;
}

TEST(Delegate, EqualsAnotherWithTheSameObjectAndMethod) {
    g_deaths = 0;
    Ref<Node> a = New<Node>(), b = New<Node>();
    using Call = Delegate<int(int)>;
    const Call closure(a, [](int x) { return x; });
    EXPECT_TRUE(Call(a, &Node::Answer) == Call(a, &Node::Answer));
    EXPECT_FALSE(Call(a, &Node::Answer) == Call(b, &Node::Answer));
    EXPECT_FALSE(Call(a, &Node::Answer) == Call(a, &Node::Other));
    EXPECT_TRUE(closure == Call(closure));
    EXPECT_FALSE(closure == Call(a, [](int x) { return x; }));
    EXPECT_FALSE(Call() == closure);
    EXPECT_THROW(Call()(1), std::logic_error);
}

struct Listener : Object {
    TYPE_NAME(Listener)
    void Once() {
        ++m_calls;
        m_list->Remove({this, &Listener::Once});
    }
    void Count() { ++m_calls; }
    int Calls() { return ++m_calls; }
    int Fail() { throw std::runtime_error("lost"); }
    DelegateList<void()>* m_list = nullptr;
    int m_calls = 0;
};

TEST(Delegate, CallsThoseWhoLeaveArgumentsOut) {
    const Ref<Listener> listener = New<Listener>();
    std::string told;
    using Action = Delegate<void(const std::string&, const Any&)>;
    const Delegate<void()> plain(listener, &Listener::Count);
    for (const Action& action :
         {Action(listener, &Listener::Count), Action(plain), Action(nullptr, [&told] { told += "nothing;"; }),
          Action(nullptr, [&told](const std::string& from) { told += from + ";"; }),
          Action(nullptr, [&told](const Any& data) { told += data.Get<std::string>() + ";"; })})
        action("from", std::string("data"));
    EXPECT_EQ(told, "nothing;from;data;");
    EXPECT_EQ(listener->m_calls, 2);
    EXPECT_TRUE(Action(listener, &Listener::Count) == Action(listener, &Listener::Count));
    EXPECT_FALSE(Action(Delegate<void()>()));
}

TEST(DelegateList, CallsThoseWhoListenedWhenTheCallBegan) {
    DelegateList<void()> list;
    Ref<Listener> once = New<Listener>(), always = New<Listener>();
    once->m_list = &list;
    list.Add({once, &Listener::Once});
    list.Add({always, &Listener::Count});
    list();
    list();
    EXPECT_EQ(once->m_calls, 1);
    EXPECT_EQ(always->m_calls, 2);
    EXPECT_FALSE(list.Remove({once, &Listener::Once}));
}

TEST(DelegateList, GoesOnAfterAListenersError) {
    const LogReader log;
    DelegateList<int()> list;
    Ref<Listener> good = New<Listener>(), bad = New<Listener>();
    list.Add({good, &Listener::Calls});
    list.Add({bad, &Listener::Fail});
    EXPECT_EQ(list(), 1);
    EXPECT_EQ(log.Text(), "Listener::listener: lost\n");
}

TEST(Any, GivesBackOnlyWhatWasPutIn) {
    enum class Fruit { Apple, Pear };
    enum class Stone { Flint, Marl };
    g_deaths = 0;
    EXPECT_EQ(Any(7).Get<int>(), 7);
    EXPECT_FALSE(Any(7).Is<float>());
    EXPECT_EQ(Any(7).Get<float>(1.5f), 1.5f);
    EXPECT_EQ(Any(Fruit::Pear).Get<Fruit>(), Fruit::Pear);
    EXPECT_FALSE(Any(Fruit::Pear).Is<Stone>());
    EXPECT_EQ(Any("text").Get<std::string>(), "text");
    Ref<Node> node = New<Node>();
    EXPECT_EQ(Any(node).As<Node>(), node.Get());
    EXPECT_EQ(Any(node).As<Listener>(), nullptr);
    EXPECT_TRUE(Any(nullptr).IsNone());
}

}  // namespace
