/*
 * Builds the page for one sample video: a picture above an audio element, with a script that talks
 * to the embedding page in JSON messages. Commands from the parent act on the audio element, and
 * the element's events send its state back, so time, rate and pause are kept there and nowhere
 * else. State reports wait for the parent's listening message, which is answered once, with a
 * report and then onReady. Commands and errors don't wait for it.
 */
import { html, raw } from 'hono/html'
import type { SampleVideo } from '../sample-library/texts/videos'

/** Speaks the messages of the site's player. The sound gives it a real clock, seeking and rates. */
const SCRIPT = `
  const sound = document.querySelector('audio')
  const errorCode = Number(document.body.dataset.errorCode)
  let isGreeted = false
  let hasStarted = false
  const send = (event, info) => parent.postMessage(JSON.stringify({ event, info }), '*')
  const getState = () => {
    if (sound.ended) return 0
    if (sound.paused) return hasStarted ? 2 : 5
    return sound.readyState < sound.HAVE_FUTURE_DATA || sound.seeking ? 3 : 1
  }
  const report = () => isGreeted && send('infoDelivery', {
    currentTime: sound.currentTime,
    duration: sound.duration || 0,
    playerState: getState(),
    playbackRate: sound.playbackRate,
  })
  // Where the browser wants a tap first, the controls are there for it.
  const play = () => sound.play().catch(report)
  const commands = new Map(Object.entries({
    playVideo: play,
    pauseVideo: () => sound.pause(),
    setPlaybackRate: (rate) => { sound.playbackRate = rate },
    seekTo(seconds) {
      const isPaused = getState() === 2
      sound.currentTime = seconds
      if (!isPaused) play()
    },
    addEventListener: (name) => name === 'onError' && errorCode && send('onError', errorCode),
  }))

  sound.addEventListener('play', () => { hasStarted = true })
  sound.addEventListener('error', () => send('onError', 5))
  for (const name of 'play playing pause waiting ended seeking seeked timeupdate ratechange durationchange'.split(' ')) {
    sound.addEventListener(name, report)
  }
  addEventListener('message', ({ source, data }) => {
    if (source !== parent) return
    const { event, func, args = [] } = JSON.parse(data)
    if (event === 'command') {
      commands.get(func)?.(...args)
    } else if (event === 'listening' && !isGreeted) {
      isGreeted = true
      report()
      send('onReady')
    }
  })`

/**
 * The error code travels in a data attribute, as the script is a fixed string. Without a code the
 * script reads 0 or NaN, both falsy, so a parent that subscribes to onError gets no message in
 * return; with 7 it would get onError and 7 at once. The html tag escapes the title, while raw
 * keeps the script's quotes and arrows as they are.
 */
export const writePlayerPage = ({ id, title, picture }: SampleVideo, errorCode?: number) =>
  html`<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
  body { display: flex; flex-direction: column; height: 100vh; margin: 0; background: #000; color-scheme: dark }
  img { flex: 1; min-height: 0; object-fit: cover }
  audio { width: 100%; margin: 4px 0 12px; height: 40px }
</style>
<body data-error-code="${errorCode}">
<img src="/pictures/${picture}.png" alt="">
<audio controls preload="auto" src="/embed/${id}/sound.mp3"></audio>
<script>${raw(SCRIPT)}</script>`
