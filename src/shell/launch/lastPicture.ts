import { readAuthSession } from '@/auth/sessionRecord'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { heightLostByFolding, roomWhenFolded } from '@/ui/page/foldedText'

/**
 * How the home page looked when it was left. The page shows it at once on the next start, while the app's code is
 * still on its way: the conversation can be read long before it can be answered.
 */
const KEY = 'velmorine-last-home'
const LONGEST = 300_000
/** By these the real elements are found. */
const NAMES = ['id', 'data-message-id', 'data-chat-input']
const CONVERSATION = '[data-cmp="ChatMessageArea"]'

export interface LastPicture {
  userId: string
  window: string
  day: string
  html: string
}

const today = (): string => new Date().toDateString()
const windowSize = (): string => `${innerWidth}x${innerHeight}`

export function keepLastPicture(): void {
  const root = document.getElementById('root')
  // Another tab may have ended the session just now, and the user's id is the last thing to go.
  const userId = readAuthSession()?.user.id
  // A secret that the user has uncovered must not be stored.
  if (!root || !userId || root.querySelector('.secret-chip[data-state=revealed]')) return
  const html = draw(root)
  const picture: LastPicture = { userId, window: windowSize(), day: today(), html }
  if (html.length < LONGEST) keyValueStore.write(KEY, JSON.stringify(picture))
}

export const forgetLastPicture = (): void => keyValueStore.remove(KEY)

export function readLastPicture(userId: string): string | null {
  const picture = JSON.parse(localStorage.getItem(KEY) ?? 'null') as LastPicture | null
  const isOurs = picture?.userId === userId && picture.window === windowSize()
  if (!isOurs || !localStorage.getItem('token')) return null
  // In the morning it shows the evening before, which is not to be taken for today.
  return picture.day === today() ? picture.html : picture.html.replace(/今天 · (?=\d+月)/, '')
}

export const removeShownPicture = (): void => document.getElementById('last-picture')?.remove()

/** The messages stand before their cards and the day's, whose code and records come a moment later. */
const QUIET_MS = 100
const LONGEST_WAIT_MS = 1_500
const TOUCHES = ['pointerdown', 'wheel', 'keydown'] as const

/** Takes the picture away when the page below it has come to rest, or when the user reaches for the page. */
export function removePictureAtRest(): () => void {
  const conversation = document.querySelector(`#root ${CONVERSATION}`)
  if (!conversation || !document.getElementById('last-picture')) {
    removeShownPicture()
    return () => undefined
  }
  const look = () => (conversation.querySelector('[data-slot=skeleton]') ? undefined : end())
  let quiet = setTimeout(look, QUIET_MS)
  const changes = new MutationObserver(() => {
    clearTimeout(quiet)
    quiet = setTimeout(look, QUIET_MS)
  })
  const limit = setTimeout(end, LONGEST_WAIT_MS)
  function stop(): void {
    clearTimeout(quiet)
    clearTimeout(limit)
    changes.disconnect()
    TOUCHES.forEach((touch) => window.removeEventListener(touch, end, true))
  }
  function end(): void {
    stop()
    removeShownPicture()
  }
  changes.observe(conversation, { childList: true, subtree: true })
  TOUCHES.forEach((touch) => window.addEventListener(touch, end, true))
  return stop
}

/**
 * The markup of what will be seen; everything else only keeps its place. A conversation is drawn as it opens anew, or it
 * would jump when the page takes the picture's place: at its end, with long texts folded and nothing offered at the field.
 */
function draw(root: HTMLElement): string {
  const copy = root.cloneNode(true) as HTMLElement
  const originals = [...root.querySelectorAll<HTMLElement>('*')]
  const copies = [...copy.querySelectorAll<HTMLElement>('*')]
  const dropped: HTMLElement[] = []
  const outOfSight = new Set([...root.querySelectorAll<HTMLElement>(CONVERSATION)].flatMap(rowsAboveOpening))
  const offered = [...root.querySelectorAll<HTMLElement>('[data-passing]')].reduce(
    (sum, each) => sum + fullHeight(each),
    0,
  )
  originals.forEach((original, index) => {
    const drawn = copies[index]!
    if (original.closest('svg')) return
    if (original.matches(CONVERSATION)) drawn.dataset.scrolled = String(original.scrollHeight)
    else if (original.scrollTop) drawn.dataset.scrolled = String(Math.round(original.scrollTop))
    if (drawn instanceof HTMLTextAreaElement) drawn.textContent = (original as HTMLTextAreaElement).value
    // Addresses of pictures run out, and would be fetched before the code that keeps them at hand is there.
    if (drawn instanceof HTMLImageElement && !/^\/[^/]/.test(drawn.getAttribute('src') ?? '')) {
      drawn.removeAttribute('src')
      drawn.removeAttribute('srcset')
    }
    const { paddingBottom } = original.style
    if (offered && paddingBottom && original.closest(CONVERSATION))
      drawn.style.paddingBottom = `calc(${paddingBottom} - ${offered}px)`
    const folded = roomWhenFolded(original)
    if (folded) drawn.style.cssText = `height: ${folded.height}px; margin-bottom: ${folded.below}px; overflow: clip`
    // Notices are over by then, and what is private is written down nowhere.
    const isPassing = original.matches('[data-sonner-toaster], [data-private], [data-passing]')
    if (isPassing || getComputedStyle(original).display === 'none') dropped.push(drawn)
    else if (outOfSight.has(original)) {
      drawn.replaceChildren()
      drawn.style.height = `${original.offsetHeight}px`
    }
    NAMES.forEach((name) => drawn.removeAttribute(name))
  })
  dropped.forEach((element) => element.remove())
  return copy.innerHTML
}

function rowsAboveOpening(conversation: HTMLElement): HTMLElement[] {
  const rows = [...conversation.querySelectorAll<HTMLElement>('[data-message-id]')].reverse()
  const end = rows[0]?.getBoundingClientRect().bottom ?? 0
  let lost = 0
  return rows.filter((row) => {
    const isAbove = end - row.getBoundingClientRect().bottom - lost > innerHeight
    if (!isAbove) lost += heightLostByFolding(row)
    return isAbove
  })
}

const fullHeight = (element: HTMLElement): number =>
  element.offsetHeight && element.offsetHeight + parseFloat(getComputedStyle(element).marginBottom)
