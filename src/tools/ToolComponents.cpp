#include "tools/ToolComponents.h"

#include "engine/Template.h"
#include "tools/UnitCounter.h"
#include "tools/capture/GifMaker.h"
#include "tools/framework/FrameworkTestScene.h"
#include "tools/ground/Props.h"
#include "tools/physics/ChipmunkDebugDrag.h"
#include "tools/physics/ChipmunkShapes.h"
#include "tools/physics/ChipmunkTestBed.h"
#include "tools/physics/PhysicsScene.h"
#include "tools/voxels/VoxelEngine.h"

using namespace ChipmunkEditor;
using Engine::ComponentMaker;

std::span<const Maker<Engine::Component>> ToolComponents() {
    static constexpr Maker<Engine::Component> kClasses[] = {
        ComponentMaker<ChainHook>(),
        ComponentMaker<ChipmunkBody>(),
        ComponentMaker<ChipmunkBoxShape>(),
        ComponentMaker<ChipmunkChainCreator>(),
        ComponentMaker<ChipmunkCircleShape>(),
        ComponentMaker<ChipmunkDampedRotarySpring>(),
        ComponentMaker<ChipmunkDampedSpring>(),
        ComponentMaker<ChipmunkDebugDrag>(),
        ComponentMaker<ChipmunkGearJoint>(),
        ComponentMaker<ChipmunkGrooveJoint>(),
        ComponentMaker<ChipmunkMotorController>(),
        ComponentMaker<ChipmunkOutlines>(),
        ComponentMaker<ChipmunkPinJoint>(),
        ComponentMaker<ChipmunkPivotJoint>(),
        ComponentMaker<ChipmunkPivotJoint2>(),
        ComponentMaker<ChipmunkPolyShape>(),
        ComponentMaker<ChipmunkRatchetJoint>(),
        ComponentMaker<ChipmunkRotaryLimitJoint>(),
        ComponentMaker<ChipmunkSegmentShape>(),
        ComponentMaker<ChipmunkSimpleMotor>(),
        ComponentMaker<ChipmunkSlideJoint>(),
        ComponentMaker<ChipmunkSoftWheelCreator>(),
        ComponentMaker<ChipmunkTestBed>(),
        ComponentMaker<FrameworkTestBed>(),
        ComponentMaker<GifMaker>(),
        ComponentMaker<SoftWheelCar>(),
        ComponentMaker<UnitCounter>(),
        ComponentMaker<Corbeline::AGPropSettings>(),
        ComponentMaker<Corbeline::AGPropStorage>(),
        ComponentMaker<Corbeline::VoxelEngine>(),
    };
    return kClasses;
}
