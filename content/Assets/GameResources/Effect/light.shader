#pragma blend add
