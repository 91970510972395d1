// Moved to the toolkit.
#pragma once

#include "ui_kit/CurrencyVFXManager.h"
