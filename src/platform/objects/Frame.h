// Scenes, and the frame in which everything happens.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/objects/Node.h"

namespace platform {

namespace Scenes {

// Builds the scene under `root`, which wakes when the builder returns.
using Builder = std::function<void(Node& root)>;
void Register(std::string name, Builder builder);

// Takes effect at the end of the frame; of several requests the last wins. The old scene is destroyed and
// freed before the new one is built. An unknown name is logged and changes nothing.
void Load(std::string name);
const std::string& Active();  // "" before the first
bool IsUnloading();           // everything is being destroyed: what OnDisable would tidy up goes anyway
Event<const std::string&>& OnLoaded();
Event<const std::string&>& OnUnloaded();

Node& Root();  // of the active scene
Node& Kept();  // above all objects that survive scene changes
// Both roots take this size; the display sets it when the window changes.
void SetCanvasSize(Vec2 size);

// The first component of a type in the active scene, then among the kept ones.
template <class T>
T* Find(bool hiddenToo = true) {
  if (T* found = Root().GetInChildren<T>(hiddenToo)) return found;
  return Kept().GetInChildren<T>(hiddenToo);
}

}  // namespace Scenes

namespace Frame {

// One whole frame: starts, input, starts, OnFrame, timed routines, motion, the main-thread queue, starts
// again, OnLateFrame, layout, drawing, end-of-frame routines, scene change, freeing. After a pause in the
// background the queue runs first, too.
void Run(std::optional<double> step = {});

// What other parts of the ground do in a frame, each when its source file is part of the program.
enum class Phase { Input, Motion, Layout, Draw };
void Install(Phase phase, std::function<void()> work);

void Pause(bool paused);  // tells every component
void Focus(bool focused);
void RequestQuit();  // the loop ends after this frame
bool QuitRequested();
// Runs every OnQuit, then the steps of AtQuit, then destroys all objects. Nothing may be created from here
// on. Called within a frame it only asks for it.
void Quit();
bool IsQuitting();
// Steps that must follow the objects' OnQuit (closing links, writing the last save).
void AtQuit(std::function<void()> work);

// Whether anything has changed on the screen since the last call.
bool TakeChanged();

// Test hosts: no scene, no kept object, no routine, no task, no registered scene.
void Reset();

}  // namespace Frame
}  // namespace platform
