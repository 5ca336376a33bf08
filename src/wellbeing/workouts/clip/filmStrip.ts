/*
 * Captures twelve small JPEG pictures, spread evenly over the visible part of a video, as data
 * URLs. One effect creates a detached video element for the URL. A second one waits until the view
 * rests and then seeks that element from picture to picture. They share the element through a ref,
 * so the effect that creates it must come first. A run that has been overtaken stops before its
 * next picture, and its result is dropped.
 */
import { useEffect, useRef, useState } from 'react'
import { clamp } from '@/core/clamp'
import type { View } from './clipView'

const PICTURES = 12
const WIDTH = 160
/**
 * Each change of the view restarts this wait, so a drag doesn't start a capture for every position
 * on its way.
 */
const SETTLE_MS = 260
const METADATA_MS = 8000
const FRAME_MS = 5000

/**
 * Thumbnails for the visible part of the timeline, captured from a hidden video element. There are none if the host
 * doesn't allow scripts to read its videos.
 */
export function useFilmStrip(url: string | undefined, duration: number, view: View): readonly string[] {
  // The old pictures stay while the view moves. A capture replaces them as a whole, and only if it
  // got at least one picture.
  const [pictures, setPictures] = useState<{ url?: string; frames: readonly string[] }>({ frames: [] })
  const player = useRef<HTMLVideoElement>(undefined)
  useEffect(() => {
    if (!url) return
    const element = document.createElement('video')
    // Without a CORS request, a video from another origin would taint the canvas and `toDataURL`
    // would throw. This must be set before `src`.
    element.crossOrigin = 'anonymous'
    element.muted = true
    element.playsInline = true
    element.preload = 'auto'
    element.src = url
    player.current = element
    return () => {
      element.removeAttribute('src')
      element.load()
    }
  }, [url])

  const { start, span } = view
  useEffect(() => {
    const element = player.current
    if (!url || !element || !duration || !span) return
    let isCurrent = true
    const timer = setTimeout(() => {
      takePictures(element, { start, span }, duration, () => isCurrent).then(
        (frames) => isCurrent && frames.length > 0 && setPictures({ url, frames }),
        // Ignores failures: the timeline also works without thumbnails.
        () => undefined,
      )
    }, SETTLE_MS)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [url, duration, start, span])
  // Never returns the thumbnails of the previous video.
  return pictures.url === url ? pictures.frames : []
}

async function takePictures(
  player: HTMLVideoElement,
  { start, span }: View,
  duration: number,
  isCurrent: () => boolean,
): Promise<string[]> {
  // The result needs no check: without metadata `videoWidth` is 0, so the loop is skipped and the
  // list stays empty.
  if (player.readyState < HTMLMediaElement.HAVE_METADATA) await waitForEvent(player, 'loadedmetadata', METADATA_MS)
  const frames: string[] = []
  const canvas = document.createElement('canvas')
  canvas.width = WIDTH
  // A portrait video of 1080 by 1920 gives a height of 284. Without dimensions the division gives
  // NaN, which becomes 90.
  canvas.height = Math.round((WIDTH * player.videoHeight) / player.videoWidth) || 90
  const context = canvas.getContext('2d')
  for (let at = 0; at < PICTURES && player.videoWidth && isCurrent(); at++) {
    // Starts listening before the time is set, so that the event can't be missed.
    const wasSought = waitForEvent(player, 'seeked', FRAME_MS)
    // Aims at the middle of each slice: with a start of 10 and a span of 24, the first picture is
    // at 11 seconds and the last at 33.
    player.currentTime = clamp(start + (span * (at + 0.5)) / PICTURES, 0, Math.max(0, duration - 0.05))
    if (!(await wasSought) || !context) break
    try {
      context.drawImage(player, 0, 0, canvas.width, canvas.height)
      frames.push(canvas.toDataURL('image/jpeg', 0.6))
    } catch {
      break
    }
  }
  return frames
}

/** Resolves to false if the event doesn't arrive in time or the video fails. */
function waitForEvent(player: HTMLVideoElement, event: string, atMostMs: number): Promise<boolean> {
  return new Promise((resolve) => {
    const listening = new AbortController()
    // Whichever comes first ends the wait and removes both listeners, so they don't pile up on the
    // element, which is used for every picture.
    const end = (hasCome: boolean) => {
      clearTimeout(timer)
      listening.abort()
      resolve(hasCome)
    }
    const timer = setTimeout(() => end(false), atMostMs)
    player.addEventListener(event, () => end(true), { signal: listening.signal })
    player.addEventListener('error', () => end(false), { signal: listening.signal })
  })
}
