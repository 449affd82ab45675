#include "physics/ChipmunkProS.h"

#include "native/ChipmunkProWrapper.h"

void ChipmunkProS::Initialize(int) {
    ChipmunkProWrapper::ucpInitialize();
}

void ChipmunkProS::Shutdown() {
    ChipmunkProWrapper::ucpFree();
}

void ChipmunkProS::Update(float dt) {
    ChipmunkProWrapper::ucpSpaceStep(dt);
}
