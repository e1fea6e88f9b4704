#include "runtime/interpreter/CommonEventRunner.h"

namespace Tarnel {

CommonEventRunner::CommonEventRunner(int index) : commonEventIndex(index) {}
int CommonEventRunner::TriggerKind() const { return 0; }
bool CommonEventRunner::TestCondition() const { return false; }
void CommonEventRunner::Refresh() {}
void CommonEventRunner::RunFrame() {}
void CommonEventRunner::ApplyKeyInputColors() const {}

} // namespace Tarnel
