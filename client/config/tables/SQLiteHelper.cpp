#include "client/config/tables/SQLiteHelper.h"
