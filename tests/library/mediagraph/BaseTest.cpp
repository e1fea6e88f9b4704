// Objects, connections, allocators and samples.
#include "library/mediagraph/base/Allocator.h"
#include "tests/library/mediagraph/TestFilters.h"

namespace ReRuv {
namespace {

const AM_MEDIA_TYPE Sound = MediaType_ForSound(1, 8000), Video = MediaType_ForVideo(MEDIASUBTYPE_RGB32, 2, 2);

TEST(GraphObjects, AFilterOutlivesEveryReleaseAndItsPinCountsForIt) {
    TestSource source;
    EXPECT_EQ(source.AddRef(), 1u);
    EXPECT_EQ(source.pin.Release(), UINT32_MAX);
    EXPECT_EQ(source.Release(), UINT32_MAX - 1);
    // Asking for another interface leads to the same object, and one that the filter does not have
    // gives an empty reference.
    EXPECT_EQ(Query<D_IPersist>(source).Get(), &source);
    EXPECT_FALSE(Query<D_IPin>(source));
    EXPECT_EQ(source.Register(), S_FALSE);
}

TEST(GraphObjects, PartialTypesMatchWhatTheyName) {
    // A type without a format type counts as partial, even with both its major type and subtype
    // named.
    EXPECT_TRUE(MediaType_IsPartial({.majortype = MEDIATYPE_Audio, .subtype = MEDIASUBTYPE_PCM}));
    // Fields left empty are not compared. The lone format byte differs from Sound's format but is
    // ignored, because no format type is named.
    EXPECT_TRUE(MediaType_MatchesPartial(Sound, {.majortype = MEDIATYPE_Audio, .format = {1}}));
    EXPECT_FALSE(MediaType_MatchesPartial(Sound, {.subtype = MEDIASUBTYPE_WAVE}));
    EXPECT_FALSE(MediaType_MatchesPartial(Sound, MediaType_ForSound(2, 8000)));
}

TEST(GraphObjects, EnumeratorsNoticeAChangedListAndItsEnd) {
    TestSource source({Sound, Video});
    const Ref<D_IEnumPins> pins = source.EnumPins();
    Ref<D_IPin> found[2];
    Ref<D_IEnumPins> copy;
    uint32_t fetched = 0;
    // Whoever asks for several pins must take the count, or could not tell how many slots were
    // filled.
    EXPECT_EQ(pins->Next(found, nullptr), E_INVALIDARG);
    // There is one pin, so skipping two fails and leaves the position alone: the next call still
    // returns that pin.
    EXPECT_EQ(pins->Skip(2), S_FALSE);
    EXPECT_EQ(pins->Next(found, &fetched), S_FALSE);
    EXPECT_EQ(fetched, 1u);
    // Stands for a change of the filter's pins. Clone() then refuses, whereas NextOne() carries on
    // with the new list but leaves out pins it has already given.
    ++source.version;
    EXPECT_EQ(pins->Clone(copy), VFW_E_ENUM_OUT_OF_SYNC);
    EXPECT_FALSE(pins->NextOne(found[1])); // it was given before
    // Resetting also forgets which pins were given, so the same pin comes again.
    pins->Reset();
    ASSERT_EQ(pins->Clone(copy), S_OK);
    EXPECT_TRUE(copy->NextOne(found[1]) && found[1] == found[0]);

    Ref<D_IEnumMediaTypes> types;
    AM_MEDIA_TYPE type;
    source.pin.EnumMediaTypes(types);
    EXPECT_EQ(types->Skip(1), S_OK);
    Ref<D_IEnumMediaTypes> fromHere;
    ASSERT_EQ(types->Clone(fromHere), S_OK);
    // Both stand behind Sound, so both give Video. The copy has a position of its own, which the
    // first walk does not move.
    for (const auto& walk : {types, fromHere})
        EXPECT_TRUE(walk->NextOne(type) && MediaType_Equals(type, Video));
    EXPECT_EQ(types->Skip(1), S_FALSE);
}

TEST(GraphObjects, ADescriptionIsEnteredPinByPinUpToTheFirstFailure) {
    struct Mapper : SelfCounted<D_IFilterMapper> {
        // Fails as soon as the collected calls end with "bad", so the second pin's name triggers
        // the failure.
        HRESULT Note(std::string_view call) { return calls.append(call).ends_with("bad") ? E_FAIL : S_OK; }
        HRESULT RegisterFilter(const GUID&, std::string_view name, uint32_t) override { return Note(name); }
        HRESULT RegisterPin(const GUID&, const AMOVIESETUP_PIN& pin) override { return Note(pin.name); }
        HRESULT RegisterPinType(const GUID&, std::string_view, const AMOVIESETUP_MEDIATYPE&) override {
            return Note("+");
        }
        // Reports that nothing was registered, which must not stop a registration that follows.
        HRESULT UnregisterFilter(const GUID&) override { return Note("-"), FileNotFoundError; }
        std::string calls;
    } mapper;
    const AMOVIESETUP_MEDIATYPE types[2];
    const AMOVIESETUP_PIN pins[] = {{.name = "in", .types = types}, {.name = "bad", .types = types}};
    const AMOVIESETUP_FILTER filter{.name = "F", .pins = pins};
    EXPECT_EQ(RegisterFilterSetup(&filter, mapper, false), S_OK);
    EXPECT_EQ(RegisterFilterSetup(&filter, mapper, true), E_FAIL);
    // The first call removes the filter, "-". The second removes it again, then enters "F", "in"
    // with its two types "++", and "bad", whose types are no longer reached.
    EXPECT_EQ(mapper.calls, "--Fin++bad");
}

TEST_F(GraphRun, PinsAgreeOnTheFirstTypeThatBothTakeAndOnlyWhileStopped) {
    auto& source = Add<TestSource>(std::vector{Sound, Video});
    auto& sink = Add<TestSink>();
    sink.refusedType = MEDIATYPE_Audio;
    EXPECT_EQ(source.pin.Connect(source.pin, &Sound), VFW_E_INVALID_DIRECTION);
    // A complete type is tried as it stands, so its refusal is reported directly. The partial type
    // below is matched against the offered types, and the error says that none of them would do.
    EXPECT_EQ(source.pin.Connect(sink.Pin(), &Sound), VFW_E_TYPE_NOT_ACCEPTED);
    const AM_MEDIA_TYPE anySound{.majortype = MEDIATYPE_Audio};
    EXPECT_EQ(source.pin.Connect(sink.Pin(), &anySound), VFW_E_NO_ACCEPTABLE_TYPES);
    EXPECT_FALSE(source.pin.IsConnected() || sink.Pin().IsConnected());

    ASSERT_EQ(graph->Connect(source.pin, sink.Pin()), S_OK);
    // The source offers Sound first, which the sink refuses, so they settle on Video.
    EXPECT_TRUE(MediaType_Equals(sink.Pin().ConnectionType(), Video));
    EXPECT_EQ(source.pin.allocator, sink.Pin().allocator);
    EXPECT_EQ(source.pin.Connect(sink.Pin(), nullptr), VFW_E_ALREADY_CONNECTED);
    Control()->Pause();
    EXPECT_EQ(source.pin.Disconnect(), VFW_E_NOT_STOPPED);
}

TEST_F(GraphRun, AnOutputWhoseBuffersThePeersAllocatorRefusesBringsItsOwn) {
    auto& source = Add<TestSource>();
    auto& sink = Add<TestSink>();
    Ref<D_IMemAllocator> busy;
    sink.Pin().GetAllocator(busy);
    ALLOCATOR_PROPERTIES granted;
    busy->SetProperties({1, 1, 1}, granted);
    // A committed allocator takes no new properties, so the output cannot get its buffers from
    // this one.
    busy->Commit();
    ASSERT_EQ(graph->Connect(source.pin, sink.Pin()), S_OK);
    EXPECT_NE(source.pin.allocator, busy);
    EXPECT_EQ(source.pin.allocator, sink.Pin().allocator);
    busy->Decommit();
}

TEST_F(GraphRun, AFilterRunsByWayOfThePauseOrNotAtAll) {
    auto& source = Add<TestSource>();
    ASSERT_EQ(graph->Connect(source.pin, Add<TestSink>().Pin()), S_OK);
    // Without an allocator the pause on the way to running fails, and the filter must then remain
    // stopped.
    const Ref<D_IMemAllocator> allocator = std::exchange(source.pin.allocator, nullptr);
    EXPECT_EQ(source.Run(0), VFW_E_NO_ALLOCATOR);
    EXPECT_TRUE(source.IsStopped());
    source.pin.allocator = allocator;
    EXPECT_EQ(source.Run(0), S_OK);
    Ref<D_IMediaSample> sample;
    // The pause commits the allocator, so getting a buffer shows that Run() went through it.
    EXPECT_EQ(source.pin.AcquireOutputSample(sample), S_OK);
}

Ref<D_IMediaSample> Take(D_IMemAllocator& allocator, HRESULT expected = S_OK) {
    Ref<D_IMediaSample> sample;
    // Without the flag, an allocator with nothing left to lend would block the test instead of
    // returning VFW_E_TIMEOUT.
    EXPECT_EQ(allocator.GetBuffer(sample, {.flags = AM_GBF_NOWAIT}), expected);
    return sample;
}

TEST(Allocator, LendsAlignedBuffersAndWakesWhoeverWaits) {
    const Ref<D_IMemAllocator> allocator = NewMemAllocator();
    ALLOCATOR_PROPERTIES granted;
    EXPECT_EQ(allocator->Commit(), VFW_E_SIZENOTSET);
    EXPECT_EQ(allocator->SetProperties({2, 100, 0}, granted), VFW_E_BADALIGN);
    ASSERT_EQ(allocator->SetProperties({2, 100, 16}, granted), S_OK);
    // 100 is rounded up to the next multiple of 16, so that the buffers can lie one behind the
    // other and all be aligned.
    EXPECT_EQ(granted.size, 112);
    ASSERT_EQ(allocator->Commit(), S_OK);
    Ref<D_IMediaSample> first = Take(*allocator), second = Take(*allocator);
    EXPECT_EQ(uintptr_t(first->GetPointer()) % 16, 0u);
    EXPECT_EQ(std::abs(first->GetPointer() - second->GetPointer()), 112);
    Take(*allocator, VFW_E_TIMEOUT);

    const auto wait = [&] { return allocator->GetBuffer(first, {}); };
    // GetBuffer() writes to `first`, which would drop the sample in it. This second reference
    // keeps that buffer lent, so the waiter depends on `second` alone.
    const Ref<D_IMediaSample> kept = first;
    auto waiter = std::async(std::launch::async, wait);
    EXPECT_TRUE(StaysBlocked(waiter));
    second = nullptr;
    EXPECT_EQ(waiter.get(), S_OK);
    // Holds on to the sample just received, so that both buffers are lent again and the next wait
    // has nothing to take.
    second = first;
    waiter = std::async(std::launch::async, wait);
    allocator->Decommit();
    EXPECT_EQ(waiter.get(), VFW_E_NOT_COMMITTED);
    // Even after Decommit() the properties stay fixed as long as samples are still lent.
    EXPECT_EQ(allocator->SetProperties({1, 1, 1}, granted), VFW_E_BUFFERS_OUTSTANDING);
    second = nullptr;
    // `kept` still holds one buffer and the other is back. This also shows that the failed
    // GetBuffer() emptied `first`, which shared its sample with `second`.
    EXPECT_EQ(Query<D_IMemAllocatorCallbackTemp>(*allocator)->GetFreeCount(), 1);
}

TEST(Allocator, TellsOfEachSampleThatComesBack) {
    struct Counter : SelfCounted<D_IMemAllocatorNotifyCallbackTemp> {
        void NotifyRelease() override { ++count; }
        int count = 0;
    } counter;
    // The counter is declared first and so outlives the allocator that calls it.
    D_CMemAllocator allocator, withoutCallback(false);
    EXPECT_FALSE(Query<D_IMemAllocatorCallbackTemp>(withoutCallback));
    ALLOCATOR_PROPERTIES granted;
    allocator.SetProperties({1, 8, 1}, granted);
    allocator.Commit();
    allocator.SetNotify(&counter);
    // The returned reference is dropped at once, so each round lends the one buffer and brings it
    // back.
    for (int i = 0; i < 3; ++i) Take(allocator);
    EXPECT_EQ(counter.count, 3);
}

TEST(Allocator, ASampleOutlivesItsAllocator) {
    Ref<D_IMediaSample> sample;
    {
        D_CMemAllocator allocator;
        ALLOCATOR_PROPERTIES granted;
        allocator.SetProperties({1, 8, 1}, granted);
        allocator.Commit();
        sample = Take(allocator);
        sample->GetPointer()[7] = 7;
    }
    // The allocator object is gone by now, but the lent sample must keep the memory behind it
    // alive.
    EXPECT_EQ(sample->Data().back(), 7);
}

TEST(MediaSample, TakesOnlyPropertiesThatItCanHaveAndForgetsThemAtHome) {
    D_CMemAllocator allocator;
    ALLOCATOR_PROPERTIES granted;
    allocator.SetProperties({1, 8, 1}, granted);
    allocator.Commit();
    // With a single buffer, later calls of Take() are sure to get this same sample back.
    Ref<D_IMediaSample2> sample = Query<D_IMediaSample2>(*Take(allocator));
    EXPECT_EQ(sample->SetActualDataLength(9), VFW_E_BUFFER_OVERFLOW);

    using Properties = AM_SAMPLE2_PROPERTIES;
    constexpr uint32_t All = sizeof(Properties), BeforeTimes = offsetof(Properties, start);
    uint8_t other = 0;
    // Each entry is wrong in one way: a size beyond the structure, a flag that is refused, a valid
    // time in a structure that ends before its times, 9 bytes in a buffer of 8, a foreign buffer,
    // and a wrong buffer size.
    for (const Properties& wrong : {Properties{.size = All + 1},
                                    {.size = All, .sampleFlags = 0x20},
                                    {.size = BeforeTimes, .sampleFlags = AM_SAMPLE_TIMEVALID},
                                    {.size = BeforeTimes, .actualLength = 9},
                                    {.size = All, .buffer = &other},
                                    {.size = All, .bufferSize = 7}})
        EXPECT_EQ(sample->SetProperties(All, wrong), E_INVALIDARG);

    const Properties right{All, 0, AM_SAMPLE_TIMEVALID | AM_SAMPLE_TYPECHANGED, 3, 50, 90, 0, &Video};
    // The size ends before `buffer`, so the empty buffer fields of `right` are not looked at.
    ASSERT_EQ(sample->SetProperties(offsetof(Properties, buffer), right), S_OK);
    REFERENCE_TIME start = 0, stop = 0;
    EXPECT_EQ(sample->GetTime(start, stop), VFW_S_NO_STOP_TIME);
    // Only the start is flagged as valid, so the given stop of 90 is ignored and the stop becomes
    // start + 1.
    EXPECT_EQ(std::pair(start, stop), std::pair(int64_t(50), int64_t(51)));
    EXPECT_TRUE(MediaType_Equals(sample->GetMediaType().value(), Video));

    // Dropping the last reference sends the sample home, where its time and type must be cleared
    // before it is lent again.
    sample = nullptr;
    EXPECT_EQ(Take(allocator)->GetTime(start, stop), VFW_E_SAMPLE_TIME_NOT_SET);
    EXPECT_FALSE(Take(allocator)->GetMediaType());
}

} // namespace

} // namespace ReRuv
