// The functions that engine scripts are written in and the instructions that they compile to, as one list.
#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace Vantrel::Runtimes::Script {

// How a call is compiled. A value that nobody uses is not computed, but a call with side effects is always made.
enum class Form : uint8_t {
    Control,  // by a rule of its own, in Compiler.cpp
    Chained,  // all its arguments, combined from the left
    Value,    // no side effects; left out if its value is not used
    Action,   // has side effects, and the value 0
    Result,   // has side effects and a value
    Write,    // Set: has separate instructions for the temporary memory and for a value that is not used
};

// When a call can be replaced before the script runs.
enum class Fold : uint8_t {
    Never,
    Control,  // by a rule of its own, in Optimizer.cpp
    Run,      // if its arguments are constants: run it now
    Read,     // the same, if its block is constant as well
    Update,   // like Read, if its write is certain to be ignored
    Drop,     // a write that is certain to be ignored: only its other arguments still run
    Sprite, Clip, Effect, Archetype,  // if its first argument names something that does not exist
    Debug,    // unless the run is being debugged
};

// FUNCTION(name, form, least and most arguments, fold): a function with an instruction of the same name.
// CONTROL(name, least and most arguments): a function without one. INSTRUCTION(name): an instruction without a function.
// The position in the list is the number of a function or instruction. Do not reorder: engine documents may name functions
// by number, and the compiler and linker compare ranges of instructions. `Any` stands for any number of arguments.
#define SCRIPT_FUNCTIONS(FUNCTION, CONTROL, INSTRUCTION) \
    INSTRUCTION(Push) INSTRUCTION(Push0) INSTRUCTION(PushInt) INSTRUCTION(Pop) \
    INSTRUCTION(Jump) INSTRUCTION(JumpTable) INSTRUCTION(JumpIfTrue) INSTRUCTION(JumpIfFalse) INSTRUCTION(JumpIfEqual) \
    INSTRUCTION(BlockEnter) INSTRUCTION(BlockLeave) \
    CONTROL(Constant, 0, 0) CONTROL(Execute, 1, Any) CONTROL(Execute0, 0, Any) CONTROL(If, 3, 3) \
    CONTROL(Switch, 1, Any) CONTROL(SwitchWithDefault, 2, Any) \
    CONTROL(SwitchInteger, 1, Any) CONTROL(SwitchIntegerWithDefault, 2, Any) \
    CONTROL(While, 2, 2) CONTROL(DoWhile, 2, 2) CONTROL(JumpLoop, 1, Any) CONTROL(Block, 1, 1) \
    FUNCTION(Break, Result, 2, 2, Control) \
    FUNCTION(Add, Chained, 1, Any, Run) FUNCTION(Subtract, Chained, 1, Any, Run) \
    FUNCTION(Multiply, Chained, 1, Any, Run) FUNCTION(Divide, Chained, 1, Any, Run) \
    FUNCTION(Rem, Chained, 1, Any, Run) FUNCTION(Mod, Chained, 1, Any, Run) FUNCTION(Power, Chained, 1, Any, Run) \
    FUNCTION(Log, Value, 1, 1, Run) FUNCTION(Negate, Value, 1, 1, Run) \
    FUNCTION(Equal, Value, 2, 2, Run) FUNCTION(NotEqual, Value, 2, 2, Run) \
    FUNCTION(Greater, Value, 2, 2, Run) FUNCTION(GreaterOr, Value, 2, 2, Run) \
    FUNCTION(Less, Value, 2, 2, Run) FUNCTION(LessOr, Value, 2, 2, Run) \
    CONTROL(And, 1, Any) CONTROL(Or, 1, Any) FUNCTION(Not, Value, 1, 1, Run) \
    FUNCTION(Abs, Value, 1, 1, Run) FUNCTION(Sign, Value, 1, 1, Run) \
    FUNCTION(Min, Value, 2, 2, Run) FUNCTION(Max, Value, 2, 2, Run) \
    FUNCTION(Ceil, Value, 1, 1, Run) FUNCTION(Floor, Value, 1, 1, Run) FUNCTION(Round, Value, 1, 1, Run) \
    FUNCTION(Frac, Value, 1, 1, Run) FUNCTION(Trunc, Value, 1, 1, Run) \
    FUNCTION(Degree, Value, 1, 1, Run) FUNCTION(Radian, Value, 1, 1, Run) \
    FUNCTION(Sin, Value, 1, 1, Run) FUNCTION(Cos, Value, 1, 1, Run) FUNCTION(Tan, Value, 1, 1, Run) \
    FUNCTION(Sinh, Value, 1, 1, Run) FUNCTION(Cosh, Value, 1, 1, Run) FUNCTION(Tanh, Value, 1, 1, Run) \
    FUNCTION(Arcsin, Value, 1, 1, Run) FUNCTION(Arccos, Value, 1, 1, Run) FUNCTION(Arctan, Value, 1, 1, Run) \
    FUNCTION(Arctan2, Value, 2, 2, Run) \
    FUNCTION(Clamp, Value, 3, 3, Run) FUNCTION(Lerp, Value, 3, 3, Run) FUNCTION(LerpClamped, Value, 3, 3, Run) \
    FUNCTION(Unlerp, Value, 3, 3, Run) FUNCTION(UnlerpClamped, Value, 3, 3, Run) \
    FUNCTION(Remap, Value, 5, 5, Run) FUNCTION(RemapClamped, Value, 5, 5, Run) \
    FUNCTION(Random, Value, 2, 2, Never) FUNCTION(RandomInteger, Value, 2, 2, Never) \
    INSTRUCTION(MapId) FUNCTION(Get, Value, 2, 2, Read) INSTRUCTION(Get0) \
    FUNCTION(GetShifted, Value, 4, 4, Read) FUNCTION(GetPointed, Value, 3, 3, Read) \
    FUNCTION(Set, Write, 3, 3, Drop) INSTRUCTION(SetD) INSTRUCTION(Set0) INSTRUCTION(Set0D) \
    FUNCTION(SetAdd, Result, 3, 3, Update) FUNCTION(SetSubtract, Result, 3, 3, Update) \
    FUNCTION(SetMultiply, Result, 3, 3, Update) FUNCTION(SetDivide, Result, 3, 3, Update) \
    FUNCTION(SetRem, Result, 3, 3, Update) FUNCTION(SetMod, Result, 3, 3, Update) FUNCTION(SetPower, Result, 3, 3, Update) \
    FUNCTION(SetShifted, Result, 5, 5, Drop) \
    FUNCTION(SetAddShifted, Result, 5, 5, Update) FUNCTION(SetSubtractShifted, Result, 5, 5, Update) \
    FUNCTION(SetMultiplyShifted, Result, 5, 5, Update) FUNCTION(SetDivideShifted, Result, 5, 5, Update) \
    FUNCTION(SetRemShifted, Result, 5, 5, Update) FUNCTION(SetModShifted, Result, 5, 5, Update) \
    FUNCTION(SetPowerShifted, Result, 5, 5, Update) \
    FUNCTION(SetPointed, Result, 4, 4, Drop) \
    FUNCTION(SetAddPointed, Result, 4, 4, Update) FUNCTION(SetSubtractPointed, Result, 4, 4, Update) \
    FUNCTION(SetMultiplyPointed, Result, 4, 4, Update) FUNCTION(SetDividePointed, Result, 4, 4, Update) \
    FUNCTION(SetRemPointed, Result, 4, 4, Update) FUNCTION(SetModPointed, Result, 4, 4, Update) \
    FUNCTION(SetPowerPointed, Result, 4, 4, Update) \
    FUNCTION(Copy, Action, 5, 5, Drop) \
    FUNCTION(IncrementPre, Result, 2, 2, Update) FUNCTION(IncrementPreShifted, Result, 4, 4, Update) \
    FUNCTION(IncrementPrePointed, Result, 3, 3, Update) \
    FUNCTION(IncrementPost, Result, 2, 2, Update) FUNCTION(IncrementPostShifted, Result, 4, 4, Update) \
    FUNCTION(IncrementPostPointed, Result, 3, 3, Update) \
    FUNCTION(DecrementPre, Result, 2, 2, Update) FUNCTION(DecrementPreShifted, Result, 4, 4, Update) \
    FUNCTION(DecrementPrePointed, Result, 3, 3, Update) \
    FUNCTION(DecrementPost, Result, 2, 2, Update) FUNCTION(DecrementPostShifted, Result, 4, 4, Update) \
    FUNCTION(DecrementPostPointed, Result, 3, 3, Update) \
    FUNCTION(StackInit, Action, 0, 0, Never) FUNCTION(StackPush, Result, 1, 1, Never) \
    FUNCTION(StackPop, Result, 0, 0, Never) FUNCTION(StackGrow, Result, 1, 1, Never) \
    FUNCTION(StackEnter, Action, 1, 1, Never) FUNCTION(StackLeave, Action, 0, 0, Never) \
    FUNCTION(StackGet, Result, 1, 1, Never) FUNCTION(StackSet, Result, 2, 2, Never) \
    FUNCTION(StackGetPointer, Result, 0, 0, Never) FUNCTION(StackSetPointer, Result, 1, 1, Never) \
    FUNCTION(StackGetFrame, Result, 1, 1, Never) FUNCTION(StackSetFrame, Result, 2, 2, Never) \
    FUNCTION(StackGetFramePointer, Result, 0, 0, Never) FUNCTION(StackSetFramePointer, Result, 1, 1, Never) \
    FUNCTION(ExportValue, Action, 2, 2, Never) FUNCTION(StreamSet, Action, 3, 3, Never) \
    FUNCTION(StreamHas, Value, 2, 2, Run) FUNCTION(StreamGetPreviousKey, Value, 2, 2, Run) \
    FUNCTION(StreamGetNextKey, Value, 2, 2, Run) FUNCTION(StreamGetValue, Value, 2, 2, Run) \
    FUNCTION(BeatToBPM, Value, 1, 1, Run) FUNCTION(BeatToTime, Value, 1, 1, Run) \
    FUNCTION(BeatToStartingBeat, Value, 1, 1, Run) FUNCTION(BeatToStartingTime, Value, 1, 1, Run) \
    FUNCTION(TimeToTimeScale, Value, 1, 1, Run) FUNCTION(TimeToScaledTime, Value, 1, 1, Run) \
    FUNCTION(TimeToStartingTime, Value, 1, 1, Run) FUNCTION(TimeToStartingScaledTime, Value, 1, 1, Run) \
    FUNCTION(Draw, Action, 11, 14, Sprite) \
    FUNCTION(DrawCurvedL, Action, 14, 17, Sprite) FUNCTION(DrawCurvedR, Action, 14, 17, Sprite) \
    FUNCTION(DrawCurvedLR, Action, 16, 19, Sprite) \
    FUNCTION(DrawCurvedB, Action, 14, 17, Sprite) FUNCTION(DrawCurvedT, Action, 14, 17, Sprite) \
    FUNCTION(DrawCurvedBT, Action, 16, 19, Sprite) \
    FUNCTION(Play, Action, 2, 2, Clip) FUNCTION(PlayScheduled, Action, 3, 3, Clip) \
    FUNCTION(PlayLooped, Result, 1, 1, Clip) FUNCTION(PlayLoopedScheduled, Result, 2, 2, Clip) \
    FUNCTION(StopLooped, Action, 1, 1, Never) FUNCTION(StopLoopedScheduled, Action, 2, 2, Never) \
    FUNCTION(Spawn, Action, 1, Any, Archetype) \
    FUNCTION(SpawnParticleEffect, Result, 11, 11, Effect) FUNCTION(MoveParticleEffect, Action, 9, 9, Never) \
    FUNCTION(DestroyParticleEffect, Action, 1, 1, Never) \
    FUNCTION(Paint, Action, 7, 7, Never) FUNCTION(Print, Action, 14, 14, Never) \
    FUNCTION(AddLifeScheduled, Action, 2, 2, Never) \
    FUNCTION(HasSkinSprite, Value, 1, 1, Run) FUNCTION(HasEffectClip, Value, 1, 1, Run) \
    FUNCTION(HasParticleEffect, Value, 1, 1, Run) \
    FUNCTION(Judge, Value, 8, 8, Run) FUNCTION(JudgeSimple, Value, 5, 5, Run) \
    SCRIPT_EASING_FUNCTIONS(FUNCTION, Sine) SCRIPT_EASING_FUNCTIONS(FUNCTION, Quad) SCRIPT_EASING_FUNCTIONS(FUNCTION, Cubic) \
    SCRIPT_EASING_FUNCTIONS(FUNCTION, Quart) SCRIPT_EASING_FUNCTIONS(FUNCTION, Quint) SCRIPT_EASING_FUNCTIONS(FUNCTION, Expo) \
    SCRIPT_EASING_FUNCTIONS(FUNCTION, Circ) SCRIPT_EASING_FUNCTIONS(FUNCTION, Back) SCRIPT_EASING_FUNCTIONS(FUNCTION, Elastic) \
    FUNCTION(DebugPause, Action, 0, 0, Debug) FUNCTION(DebugLog, Action, 1, 1, Debug)
#define SCRIPT_EASING_FUNCTIONS(FUNCTION, Family) \
    FUNCTION(EaseIn##Family, Value, 1, 1, Run) FUNCTION(EaseOut##Family, Value, 1, 1, Run) \
    FUNCTION(EaseInOut##Family, Value, 1, 1, Run) FUNCTION(EaseOutIn##Family, Value, 1, 1, Run)

#define SCRIPT_LEAVE_OUT(...)
#define SCRIPT_NAME(Name, ...) Name,

// What a node does. Documents may also give the function's number, so a value may lie outside the list.
enum class Function : int32_t { SCRIPT_FUNCTIONS(SCRIPT_NAME, SCRIPT_NAME, SCRIPT_LEAVE_OUT) };

// The first byte of an instruction.
enum class OpCode : uint8_t { SCRIPT_FUNCTIONS(SCRIPT_NAME, SCRIPT_LEAVE_OUT, SCRIPT_NAME) };

#define SCRIPT_COUNT(...) +1
inline constexpr int FunctionCount = 0 SCRIPT_FUNCTIONS(SCRIPT_COUNT, SCRIPT_COUNT, SCRIPT_LEAVE_OUT);
inline constexpr int OpCodeCount = 0 SCRIPT_FUNCTIONS(SCRIPT_COUNT, SCRIPT_LEAVE_OUT, SCRIPT_COUNT);
#undef SCRIPT_COUNT

inline constexpr int Any = -1;

struct FunctionInfo {
    std::string_view name;
    Form form;
    Fold fold;
    int8_t least, most;  // arguments
    OpCode opCode;       // of no meaning for Form::Control
};

#define SCRIPT_INFO(Name, form, least, most, fold) {#Name, Form::form, Fold::fold, least, most, OpCode::Name},
#define SCRIPT_CONTROL_INFO(Name, least, most) {#Name, Form::Control, Fold::Control, least, most, OpCode::Push},
inline constexpr std::array<FunctionInfo, FunctionCount> Functions{{
    SCRIPT_FUNCTIONS(SCRIPT_INFO, SCRIPT_CONTROL_INFO, SCRIPT_LEAVE_OUT)}};
#undef SCRIPT_INFO
#undef SCRIPT_CONTROL_INFO
#undef SCRIPT_NAME

constexpr bool IsFunction(Function function) { return static_cast<uint32_t>(function) < FunctionCount; }
constexpr const FunctionInfo& Info(Function function) { return Functions[static_cast<int>(function)]; }

}  // namespace Vantrel::Runtimes::Script
