/*
 * Starts a program that writes raw pictures into a pipe, and lets update() collect them without
 * waiting. A picture has 400 * 400 * 4 = 640,000 bytes, and may arrive in pieces over several
 * calls.
 */
#include "menu/account/camera.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstring>

namespace qor {
namespace {

// QOR_CAMERA can name another source, such as "videotestsrc is-live=true".
constexpr const char* COMMAND =
    "exec gst-launch-1.0 -q ${QOR_CAMERA:-v4l2src} ! decodebin ! videoconvert ! video/x-raw,format=BGRx"
    " ! aspectratiocrop aspect-ratio=1/1 ! videoscale ! videorate ! videoconvert"
    " ! video/x-raw,format=BGRA,width=400,height=400,framerate=15/1 ! fdsink 2>/dev/null";

constexpr int PIPE_SIZE = 1 << 20;  // bytes; holds more than one picture

}  // namespace

Camera::Camera() {
    int ends[2];
    // Without a pipe m_pipe stays -1, so each read fails and the picture stays black.
    if (pipe2(ends, O_CLOEXEC | O_NONBLOCK) != 0) return;
    m_pipe = ends[0];
    fcntl(ends[1], F_SETPIPE_SZ, PIPE_SIZE);
    fcntl(ends[1], F_SETFL, 0);  // the writing end blocks while the pipe is full

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    const char* const arguments[] = {"sh", "-c", COMMAND, nullptr};
    if (posix_spawn(&m_process, "/bin/sh", &actions, nullptr, const_cast<char**>(arguments), environ) != 0)
        m_process = 0;
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
}

Camera::~Camera() {
    if (m_pipe >= 0) close(m_pipe);
    if (m_process == 0) return;
    // COMMAND begins with `exec`, so this process is the recorder itself and not a shell around
    // it. waitpid then removes its entry from the process table.
    kill(m_process, SIGKILL);
    waitpid(m_process, nullptr, 0);
}

void Camera::update() {
    // Reads until the pipe is empty, so the newest complete picture wins; a partial one waits in
    // m_nextFrame.
    for (ssize_t count;
         (count = read(m_pipe, &m_nextFrame[m_received], m_nextFrame.size() - m_received)) > 0;) {
        m_received += static_cast<size_t>(count);
        if (m_received < m_nextFrame.size()) continue;
        std::memcpy(picture->row(0), m_nextFrame.data(), m_nextFrame.size());
        picture->markChanged();
        m_received = 0;
        m_hasPicture = true;
    }
}

}  // namespace qor
