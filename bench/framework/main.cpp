#include "bench/framework/Rows.h"

int main() {
  for (auto& print : framework::Rows::All()) print();
}
