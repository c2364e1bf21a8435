// Runs beside the page's own elements, which the rest of the app can't reach on a phone.

const videos = new Set()
let hasSound = false
let listens = false

/** Films start silent; the first touch anywhere gives sound to all, also to those that come later. */
function giveSound() {
  hasSound = true
  for (const video of videos) video.muted = false
}

/** Web views have only some dozens of players: a film that has left the page hands its own back. */
function giveUp(video) {
  video.pause()
  video.removeAttribute('src')
  video.load()
  videos.delete(video)
}

function makeVideo(view) {
  for (const video of videos) if (!video.isConnected) giveUp(video)
  if (!listens) document.addEventListener('touchend', giveSound, { passive: true })
  listens = true
  const video = document.createElement('video')
  const marks = { playsinline: 'true', 'webkit-playsinline': 'true', 'x5-video-player-type': 'h5', 'x5-video-player-fullscreen': 'false', preload: 'auto' }
  for (const name in marks) video.setAttribute(name, marks[name])
  video.loop = true
  video.muted = !hasSound
  video.style.cssText = 'display:block;width:100%;height:100%;object-fit:cover;background:transparent'
  view.appendChild(video)
  return video
}

async function startPlayback(video, owner) {
  if (!video.paused) return
  try {
    await video.play()
  } catch (refusal) {
    if (refusal.name !== 'NotAllowedError') return
    if (video.muted) return owner.callMethod('onAutoPlayBlocked')
    hasSound = false
    video.muted = true
    await startPlayback(video, owner)
  }
}

export default {
  methods: {
    /** "12|https://…/film.mp4|1": which film, where it lies, and whether it plays. */
    onVideoData(value, _before, owner, { $el: view }) {
      const [key, source, play] = String(value || '').split('|')
      if (!key || play === undefined || !view) return
      const video = view.querySelector('video') || makeVideo(view)
      videos.add(video)
      if (video.getAttribute('src') !== source) video.setAttribute('src', source)
      if (play === '1') void startPlayback(video, owner)
      else video.pause()
    },
  },
}
