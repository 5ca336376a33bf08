/** Long texts of messages are folded. One that was read while it grew stands whole until the page opens anew. */
import type { CSSProperties } from 'react'

const FOLDED_HEIGHT = 320
/** A fold that would hide a line or less is not worth its button. */
export const FOLD_ABOVE = 328

const FADE = 'linear-gradient(to bottom, #000 calc(100% - 40px), transparent)'
export const FOLDED_STYLE: CSSProperties = { maxHeight: FOLDED_HEIGHT, maskImage: FADE, WebkitMaskImage: FADE }

/** The button below a folded text, with its distance. */
const TOGGLE_REM = 2.25

/** The room that a text will have when the page opens anew, if it stands whole now. Texts that fold are marked. */
export function roomWhenFolded(text: HTMLElement): { height: number; below: number; lost: number } | undefined {
  if (!text.matches('[data-folds]')) return undefined
  const { height } = text.getBoundingClientRect()
  const hasToggle = text.parentElement!.nextElementSibling !== null
  const isFolded = hasToggle && text.parentElement!.offsetHeight < height - 1
  if (height <= FOLD_ABOVE || isFolded) return undefined
  const below = hasToggle ? 0 : TOGGLE_REM * parseFloat(getComputedStyle(document.documentElement).fontSize)
  return { height: FOLDED_HEIGHT, below, lost: height - FOLDED_HEIGHT - below }
}

/** How much lower an element will be when the page opens anew. */
export const heightLostByFolding = (element: HTMLElement): number =>
  [...element.querySelectorAll<HTMLElement>('[data-folds]')].reduce(
    (lost, text) => lost + (roomWhenFolded(text)?.lost ?? 0),
    0,
  )
