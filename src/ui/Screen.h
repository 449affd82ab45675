#pragma once

// What nearly every screen needs: components with their texts, looks, tweens and sounds.

#include "content/I18n.h"
#include "content/SoundManager.h"
#include "framework/Entity.h"
#include "framework/TransformS.h"
#include "framework/TweenS.h"
#include "ui/draw/UIPainter.h"
#include "ui/materials/BMUIConfig.h"
#include "ui/materials/UIButtonDrawer.h"
#include "ui/widgets/FrameworkComponents.h"
#include "ui/widgets/UIBackgroundShadow.h"
