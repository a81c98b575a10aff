#include "client/config/tables/StorageAdapterManager.h"
