/*
 * Runs registered contests with the benchmark library and prints, for each, the time of the
 * measured work and its ratio to the baseline. CompareTimes only stores the preparing function,
 * and main later lets the library call RunContest, which prepares once and then times both works
 * in each iteration. The medians travel as counters to Reporter, which reads them by name.
 */
#include <benchmark/benchmark.h>

#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "benchmarks/Ratio.h"

namespace {

/// Of the processor, by all threads together: other programs hardly change it, and drawing in many threads
/// counts as the work that it is.
double WorkTime() {
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

double SecondsOf(const std::function<void()>& work) {
    const double start = WorkTime();
    work();
    return WorkTime() - start;
}

// Needs at least one value and reorders the list. With an even number it takes the upper of the
// middle two: 3 for 4, 1, 3, 2.
double Median(std::vector<double>& values) {
    auto middle = values.begin() + values.size() / 2;
    std::nth_element(values.begin(), middle, values.end());
    return *middle;
}

/// Neighbouring calls meet the same load of the machine, so the ratio is taken of each pair.
void RunContest(benchmark::State& state, const std::function<Contest()>& prepare) {
    Contest contest = prepare();
    std::vector<double> baselines, ratios;
    for (auto _ : state) {
        double baseline = SecondsOf(contest.baseline);
        double measured = SecondsOf(contest.measured);
        state.SetIterationTime(measured);
        baselines.push_back(baseline);
        ratios.push_back(measured / baseline);
    }
    // In seconds, so Reporter multiplies it by 1e6. The time printed beside it is an average over
    // the iterations, not a median.
    state.counters["baseline"] = Median(baselines);
    state.counters["ratio"] = Median(ratios);
}

class Reporter : public benchmark::BenchmarkReporter {
    // False would make the library skip the runs.
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            const char* name = run.run_name.function_name.c_str();
            std::printf("%s takes %.1f us, its baseline %.1f us\n", name, run.GetAdjustedRealTime(),
                        run.counters.at("baseline") * 1e6);
            std::printf("%s ratio %.3f\n", name, run.counters.at("ratio").value);
            std::fflush(stdout);
        }
    }
};

}  // namespace

// The result is there so that a constant at namespace scope can be initialized with it, which
// registers the benchmark before main starts.
bool CompareTimes(const char* name, std::function<Contest()> prepare, int calls) {
    auto* added =
        benchmark::RegisterBenchmark(name, [prepare](benchmark::State& state) { RunContest(state, prepare); })
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
    // The variable's presence counts, not its value, and it overrides a number given by the
    // caller.
    if (std::getenv("VARNHOLD_ONCE")) calls = 1;
    if (calls > 0) added->Iterations(calls);
    return true;
}

int main(int count, char** arguments) {
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 1;
    Reporter reporter;
    return benchmark::RunSpecifiedBenchmarks(&reporter) ? 0 : 1;
}
