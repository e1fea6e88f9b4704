// Speed next to that of peers, in one run of Google Benchmark, with one line for each comparison: its name,
// our processor time, and for every peer its own and how many times faster we are.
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
        std::printf("%-32s %10.2f us", name.c_str(), ours->second);
        for (size_t i = 1; i < contenders.size(); ++i) {
            const auto peer = reporter.times.find(name + "/" + contenders[i]);
            if (peer == reporter.times.end()) continue;
            std::printf("   %s %10.2f us  x%.2f", contenders[i].c_str(), peer->second,
                        peer->second / ours->second);
        }
        std::printf("\n");
    }
    return 0;
}
