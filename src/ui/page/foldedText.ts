/**
 * Long messages are collapsed. A message that grew while the user was reading it stays expanded until the page is
 * opened again. This file calculates how high such a message will be then.
 */
import type { CSSProperties } from 'react'

const FOLDED_HEIGHT = 320
/** Texts up to this height, in px, aren't collapsed: the button would take as much room as it saves. */
export const FOLD_ABOVE = 328

const FADE = 'linear-gradient(to bottom, #000 calc(100% - 40px), transparent)'
export const FOLDED_STYLE: CSSProperties = { maxHeight: FOLDED_HEIGHT, maskImage: FADE, WebkitMaskImage: FADE }

/** The height of the button below a collapsed text, with its margin. */
const TOGGLE_REM = 2.25

interface FoldedText {
  /** The height of the collapsed text. */
  height: number
  /** The height of the button that will appear below the text, or 0 if the button is there already. */
  below: number
  /** How much height the text and its button will lose together. */
  lost: number
}

/**
 * The heights of an expanded text after the page is opened again, or undefined if they won't change. Texts that can be
 * collapsed are marked with `data-folds`.
 */
export function roomWhenFolded(text: HTMLElement): FoldedText | undefined {
  if (!text.matches('[data-folds]')) return undefined
  const { height } = text.getBoundingClientRect()
  const hasToggle = text.parentElement!.nextElementSibling !== null
  const isFolded = hasToggle && text.parentElement!.offsetHeight < height - 1
  if (height <= FOLD_ABOVE || isFolded) return undefined
  const below = hasToggle ? 0 : TOGGLE_REM * parseFloat(getComputedStyle(document.documentElement).fontSize)
  return { height: FOLDED_HEIGHT, below, lost: height - FOLDED_HEIGHT - below }
}

/** How much height an element will lose when the page is opened again, because its long texts are then collapsed. */
export const heightLostByFolding = (element: HTMLElement): number =>
  [...element.querySelectorAll<HTMLElement>('[data-folds]')].reduce(
    (lost, text) => lost + (roomWhenFolded(text)?.lost ?? 0),
    0,
  )
