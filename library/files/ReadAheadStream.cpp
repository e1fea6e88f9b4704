/*
 * Lets a thread of its own read from a stream, with an optional cache that is filled while no read
 * is wanted. A caller puts its buffer into `request` and wakes the thread, which reads, moves
 * `position`, clears `request` and wakes those who wait. Reading, seeking and asking for the
 * position first wait for an empty `request`, so one read is under way at a time. Once the thread
 * runs, `CachedSource` is its alone and needs no lock.
 */
#include "library/files/ReadAheadStream.h"

#include "library/core/LibThread.h"
#include "library/core/Log.h"
#include "library/core/memory/TrackedMemory.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <optional>

namespace ReRuv {
namespace {

constexpr size_t CacheSize = 128 << 10;
// The pause keeps a caller that reads in quick succession from waiting behind a large read ahead.
constexpr std::chrono::milliseconds IdleBeforeReadingAhead{100};

// The source and the bytes that follow the last read. Only the access thread uses it.
class CachedSource {
public:
    CachedSource(std::unique_ptr<FileStream> stream, TrackedBytes memory)
        : source(std::move(stream)), cache(std::move(memory)), cacheStart(source->Tell()) {}

    // One attempt after each read is enough; without `triedToFill` the thread would try again and
    // again at the end of the file.
    bool WantsToReadAhead() const { return cache && !triedToFill; }

    void ReadAhead() {
        // Fills up behind what is still cached: with 28 KiB left over, up to 100 KiB are added.
        source->Seek(cacheStart + int64_t(cached));
        cached += source->Read({cache.get() + cached, CacheSize - cached});
        triedToFill = true;
    }

    size_t Read(int64_t position, std::span<uint8_t> out) {
        // The cache helps only a read that goes on where the last one ended. After a jump it is
        // dropped, even if the target lies inside it.
        if (position != cacheStart) cached = 0;
        size_t count = std::min(out.size(), cached);
        if (count > 0) {
            std::memcpy(out.data(), cache.get(), count);
            cached -= count;
            // Moves the rest to the front, so that the first cached byte belongs to `cacheStart`
            // again. The ranges may overlap, hence `memmove`.
            std::memmove(cache.get(), cache.get() + count, cached);
        }
        if (count < out.size()) {
            // Reading ahead has moved the source, so it must be placed anew. With 1000 bytes
            // cached, a read of 1500 at 4000 takes 500 from the source at 5000.
            source->Seek(position + int64_t(count));
            count += source->Read(out.subspan(count));
        }
        cacheStart = position + int64_t(count);
        triedToFill = false;
        return count;
    }

private:
    std::unique_ptr<FileStream> source;
    TrackedBytes cache; // may be null
    int64_t cacheStart;
    size_t cached = 0;
    bool triedToFill = false;
};

class ReadAheadStream : public FileStream {
public:
    // `source` takes the stream away, so the members that ask the stream must be declared before
    // it.
    ReadAheadStream(std::unique_ptr<FileStream> stream, TrackedBytes cache, bool returnsAtOnce)
        : size(stream->Size()), inArchive(stream->IsInArchive()), asynchronous(returnsAtOnce),
          position(stream->Tell()), source(std::move(stream), std::move(cache)) {}

    ~ReadAheadStream() override {
        // Waits for a read under way, as it writes into the caller's buffer. The lock is released
        // at the end of this body, before `thread` is destroyed; otherwise the thread couldn't
        // wake to see `closing`.
        const Lock lock = WaitUntilIdle();
        closing = true;
        changed.notify_all();
    }

    bool Start() {
        if (thread.Create([this](LibThread&) { RunAccessThread(); }) < 0) return false;
        thread.SetPriority(ThreadPriority::Lowest);
        return thread.Resume();
    }

    size_t Read(std::span<uint8_t> out) override {
        Lock lock = WaitUntilIdle();
        const int64_t before = position;
        // Limited to the rest of the file, so the announced length falls short only when the
        // source fails. At the end the span is empty but still a request, which the thread
        // answers.
        request = out.first(size_t(std::min(int64_t(out.size()), size - position)));
        changed.notify_all();
        if (asynchronous) return request->size();
        changed.wait(lock, [this] { return !request; });
        return size_t(position - before);
    }
    void Seek(int64_t target) override {
        const Lock lock = WaitUntilIdle();
        position = std::clamp<int64_t>(target, 0, size);
    }
    int64_t Tell() const override {
        const Lock lock = WaitUntilIdle();
        return position;
    }
    int64_t Size() const override { return size; }
    bool IsInArchive() const override { return inArchive; }
    bool IsIdle() const override {
        const Lock lock(mutex);
        return !request;
    }
    bool FinishRead() override {
        const Lock lock = WaitUntilIdle();
        return lastReadWasWhole;
    }

private:
    using Lock = std::unique_lock<std::mutex>;

    // The lock is returned still held, so no new request can begin before the caller has finished
    // with the state.
    Lock WaitUntilIdle() const {
        Lock lock(mutex);
        changed.wait(lock, [this] { return !request; });
        return lock;
    }

    void RunAccessThread() {
        const auto isWanted = [this] { return request || closing; };
        Lock lock(mutex);
        while (true) {
            if (source.WantsToReadAhead() && !changed.wait_for(lock, IdleBeforeReadingAhead, isWanted)) {
                // Unlocked, so that a request can be placed meanwhile; it is served after the read
                // ahead.
                lock.unlock();
                source.ReadAhead();
                lock.lock();
            }
            changed.wait(lock, isWanted);
            if (closing) return;
            lock.unlock();
            // `position` and `request` can be used without the lock because the others leave them
            // alone until `request` is cleared. `IsIdle` can therefore answer during a long read.
            const size_t count = source.Read(position, *request);
            lock.lock();
            position += int64_t(count);
            lastReadWasWhole = count == request->size();
            request.reset();
            changed.notify_all();
        }
    }

    const int64_t size;
    const bool inArchive, asynchronous;

    mutable std::mutex mutex;
    mutable std::condition_variable changed;
    // While set, only the thread may touch `request` and `position`.
    std::optional<std::span<uint8_t>> request;
    int64_t position;
    bool lastReadWasWhole = true;
    bool closing = false;

    CachedSource source;
    LibThread thread; // last member: the thread ends before the others are destroyed
};

} // namespace

std::unique_ptr<FileStream> WithReadAhead(std::unique_ptr<FileStream> source, const StreamOptions& options) {
    if (!source || (!options.useCache && !options.asynchronous)) return source;
    // With `asynchronous` alone the cache stays null, and the thread reads nothing ahead.
    TrackedBytes cache(options.useCache ? static_cast<uint8_t*>(TrackedAlloc(CacheSize)) : nullptr);
    if (options.useCache && !cache) {
        LogText("ファイル読み込みキャッシュ用メモリの確保に失敗しました\n");
        return nullptr;
    }
    auto stream =
        std::make_unique<ReadAheadStream>(std::move(source), std::move(cache), options.asynchronous);
    if (stream->Start()) return stream;
    LogText("ファイルアクセス専用スレッドの作成に失敗しました\n");
    return nullptr;
}

} // namespace ReRuv
