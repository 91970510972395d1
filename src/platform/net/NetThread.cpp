#include "platform/net/NetThread.h"

#include <fmt/format.h>
#include <pthread.h>

#include <boost/asio/basic_waitable_timer.hpp>
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <future>

#include "platform/Log.h"
#include "platform/net/NetLoop.h"
#include "platform/objects/Frame.h"

namespace platform {
namespace {

namespace asio = boost::asio;
// Naming the executor spares every operation a virtual one.
using Executor = asio::io_context::executor_type;
using SteadyTimer = asio::basic_waitable_timer<std::chrono::steady_clock,
                                               asio::wait_traits<std::chrono::steady_clock>, Executor>;

struct Network {
  std::mutex control;  // one start or stop at a time
  std::mutex lock;     // guards `running`
  bool running = false;
  std::thread thread;
  std::atomic<std::thread::id> id;
  std::atomic<double> speed = 1, ahead = 0;  // of the steady clock; changed on the network thread

  asio::io_context io{1};
  std::optional<asio::executor_work_guard<Executor>> work;
  std::set<Open*> open;   // network thread only
  bool stopping = false;  // the same
};

// Never destroyed: late destructors may still let go of a socket.
Network& Net() {
  static Network& network = *new Network;
  return network;
}

void Work() {
  pthread_setname_np(pthread_self(), "QUARN");
  Network& net = Net();
  net.id = std::this_thread::get_id();
  while (true) {
    try {
      net.io.run();
      break;
    } catch (const std::exception& error) {
      Log::Exception(fmt::format("[Network] {}", error.what()));
    }
  }
  net.id = std::thread::id();
}

}  // namespace

asio::io_context& NetLoop::Io() { return Net().io; }
bool NetLoop::IsStopping() { return Net().stopping; }
double NetLoop::Speed() { return Net().speed; }

Open::Open() { Net().open.insert(this); }
Open::~Open() { Net().open.erase(this); }

void NetThread::Start() {
  Network& net = Net();
  std::lock_guard control(net.control);
  if (net.running) return;
  net.io.restart();
  net.stopping = false;
  net.work.emplace(net.io.get_executor());
  net.thread = std::thread(Work);
  std::lock_guard guard(net.lock);
  net.running = true;
  Frame::AtQuit(Stop);
}

void NetThread::Stop() {
  Network& net = Net();
  std::lock_guard control(net.control);
  if (!net.running) return;
  {
    std::lock_guard guard(net.lock);
    net.running = false;
  }
  asio::post(net.io, [&net] {
    net.stopping = true;
    for (Open* each : std::vector(net.open.begin(), net.open.end()))
      if (net.open.contains(each)) each->End();
    net.work.reset();
  });
  net.thread.join();
}

void NetThread::Post(std::function<void()> work) {
  Network& net = Net();
  std::lock_guard guard(net.lock);
  if (net.running) asio::post(net.io, std::move(work));
}

bool NetThread::Run(std::function<void()> work) {
  if (IsCurrent()) {
    work();
    return true;
  }
  auto done = std::make_shared<std::promise<void>>();
  auto future = done->get_future();
  Post([work = std::move(work), done = std::move(done)] {
    work();
    done->set_value();
  });
  try {
    future.get();
    return true;
  } catch (const std::future_error&) {
    return false;
  }
}

void NetThread::Settle() {
  if (!Net().running) return;
  Run([] {
    // The kernel may hand a packet over a moment later, so that one idle look is not enough.
    for (int idle = 0; idle < 3; std::this_thread::yield()) idle = Net().io.poll() > 0 ? 0 : idle + 1;
  });
}

bool NetThread::IsCurrent() { return Net().id.load() == std::this_thread::get_id(); }

double NetThread::Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count() *
             Net().speed +
         Net().ahead;
}

void NetThread::SetSpeed(double factor) {
  auto change = [factor] {
    double now = Now();
    Net().speed = factor;
    Net().ahead += now - Now();  // it never goes back
  };
  if (!Run(change)) change();
}

struct NetTimer::Impl : Open, std::enable_shared_from_this<Impl> {
  SteadyTimer timer{Net().io};
  std::function<void()> work;
  int turn = 0;

  void End() override {
    ++turn;
    timer.cancel();
    auto dropped = std::exchange(work, nullptr);
  }
};

NetTimer::~NetTimer() { Cancel(); }

void NetTimer::Cancel() {
  if (impl) impl->End();
}

void NetTimer::After(double seconds, std::function<void()> work) {
  if (Net().stopping) return Cancel();
  if (!impl) impl = std::make_shared<Impl>();
  Cancel();
  impl->work = std::move(work);
  impl->timer.expires_after(std::chrono::duration_cast<std::chrono::steady_clock::duration>(
      std::chrono::duration<double>(std::max(0.0, seconds) / Net().speed)));
  impl->timer.async_wait([self = impl, turn = impl->turn](const boost::system::error_code&) {
    if (turn != self->turn) return;
    auto due = std::exchange(self->work, nullptr);
    due();
  });
}

}  // namespace platform
