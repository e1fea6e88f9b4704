// Speed next to that of peers, in one run of Google Benchmark, with one line for each peer: the name of the
// comparison, our processor time, the peer's, and in words how the two relate.
//
//     int main(int argc, char** argv) {
//         Compare("copy 1 MB", [&] { Copy(to, from); }, {{"memcpy", [&] { std::memcpy(to, from, size); }}});
//         return RunComparisons(argc, argv);
//     }
#pragma once

#include <benchmark/benchmark.h>

#include <cstdio>
#include <functional>
#include <map>
#include <string>
#include <vector>

struct Contender {
    std::string name;
    std::function<void()> work;
};

inline std::vector<std::pair<std::string, std::vector<std::string>>>& Comparisons() {
    static std::vector<std::pair<std::string, std::vector<std::string>>> list;
    return list;
}

enum class Timed { CallingThread, AllThreads };

inline void Compare(const std::string& name, std::function<void()> ours, std::vector<Contender> peers,
                    Timed timed = Timed::CallingThread) {
    peers.insert(peers.begin(), {"tarnel", std::move(ours)});
    auto& contenders = Comparisons().emplace_back(name, std::vector<std::string>()).second;
    for (const Contender& contender : peers) {
        contenders.push_back(contender.name);
        auto* registered = benchmark::RegisterBenchmark((name + "/" + contender.name).c_str(),
                                                        [work = contender.work](benchmark::State& state) {
                                                            for (auto _ : state) {
                                                                work();
                                                                benchmark::ClobberMemory();
                                                            }
                                                        });
        registered->Unit(benchmark::kMicrosecond);
        if (timed == Timed::AllThreads) registered->MeasureProcessCPUTime();
    }
}

// `other` is a rival, or a yardstick such as a copy of the screen. Times are in microseconds.
inline void PrintComparison(const std::string& name, double ours, const std::string& other, double others) {
    std::printf("%-44s %12.2f  %-26s %12.2f  ", name.c_str(), ours, other.c_str(), others);
    if (ours <= others)
        std::printf("%.2f times as fast\n", others / ours);
    else
        std::printf("takes %.2f times as long\n", ours / others);
}

inline int RunComparisons(int argc, char** argv) {
    struct Reporter : benchmark::BenchmarkReporter {
        std::map<std::string, double> times; // the best of all repetitions, in microseconds
        bool ReportContext(const Context&) override { return true; }
        void ReportRuns(const std::vector<Run>& runs) override {
            for (const Run& run : runs) {
                if (run.run_type != Run::RT_Iteration) continue;
                const auto [entry, isNew] =
                    times.try_emplace(run.run_name.function_name, run.GetAdjustedCPUTime());
                if (!isNew) entry->second = std::min(entry->second, run.GetAdjustedCPUTime());
            }
        }
    } reporter;
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks(&reporter);
    for (const auto& [name, contenders] : Comparisons()) {
        const auto ours = reporter.times.find(name + "/" + contenders.front());
        if (ours == reporter.times.end()) continue; // filtered out
        for (size_t i = 1; i < contenders.size(); ++i)
            if (const auto peer = reporter.times.find(name + "/" + contenders[i]);
                peer != reporter.times.end())
                PrintComparison(i == 1 ? name : "", ours->second, contenders[i], peer->second);
    }
    return 0;
}
