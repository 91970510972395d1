#include "bench/Rows.h"

int main() { bench::Rows::PrintAll(); }
