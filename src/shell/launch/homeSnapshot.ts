import { readAuthSession } from '@/auth/sessionRecord'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { heightLostByFolding, roomWhenFolded } from '@/ui/page/foldedText'

/**
 * An HTML snapshot of the home page, saved when the user leaves the app. The next start shows it at once, so that the
 * conversation can be read while the app's code is still loading.
 */

const KEY = 'velmorine-last-home'
const MAX_LENGTH = 300_000
/**
 * Attributes by which the app finds elements. The snapshot has none of them. Otherwise the app would mistake it for the
 * real page.
 */
const NAMES = ['id', 'data-message-id', 'data-chat-input']
const CONVERSATION = '[data-cmp="ChatMessageArea"]'

export interface HomeSnapshot {
  userId: string
  window: string
  day: string
  html: string
}

const today = (): string => new Date().toDateString()
const windowSize = (): string => `${innerWidth}x${innerHeight}`

export function saveHomeSnapshot(): void {
  const root = document.getElementById('root')
  // The id must come from the stored session. If another tab has just signed the user out, the stored session is
  // already gone, and no snapshot must be saved.
  const userId = readAuthSession()?.user.id
  // A secret that the user has uncovered must not be stored.
  if (!root || !userId || root.querySelector('.secret-chip[data-state=revealed]')) return
  const html = draw(root)
  const snapshot: HomeSnapshot = { userId, window: windowSize(), day: today(), html }
  if (html.length < MAX_LENGTH) keyValueStore.write(KEY, JSON.stringify(snapshot))
}

export const deleteHomeSnapshot = (): void => keyValueStore.remove(KEY)

export function readHomeSnapshot(userId: string): string | null {
  const snapshot = JSON.parse(localStorage.getItem(KEY) ?? 'null') as HomeSnapshot | null
  const isOurs = snapshot?.userId === userId && snapshot.window === windowSize()
  if (!isOurs || !localStorage.getItem('token')) return null
  // The snapshot may be from an earlier day, whose heading must not say 今天 (today) any more.
  return snapshot.day === today() ? snapshot.html : snapshot.html.replace(/今天 · (?=\d+月)/, '')
}

export const hideHomeSnapshot = (): void => document.getElementById('home-snapshot')?.remove()

/**
 * The real page counts as complete if it hasn't changed for this time. Messages are rendered first, and their cards a
 * moment later, when their code and data have been loaded.
 */
const QUIET_MS = 100
const MAX_WAIT_MS = 1_500
const TOUCHES = ['pointerdown', 'wheel', 'keydown'] as const

/**
 * Removes the snapshot once the real page below it is complete, or as soon as the user touches the page, scrolls or
 * types.
 */
export function hideHomeSnapshotWhenReady(): () => void {
  const conversation = document.querySelector(`#root ${CONVERSATION}`)
  if (!conversation || !document.getElementById('home-snapshot')) {
    hideHomeSnapshot()
    return () => undefined
  }
  const look = () => (conversation.querySelector('[data-slot=skeleton]') ? undefined : end())
  let quiet = setTimeout(look, QUIET_MS)
  const changes = new MutationObserver(() => {
    clearTimeout(quiet)
    quiet = setTimeout(look, QUIET_MS)
  })
  const limit = setTimeout(end, MAX_WAIT_MS)
  function stop(): void {
    clearTimeout(quiet)
    clearTimeout(limit)
    changes.disconnect()
    TOUCHES.forEach((touch) => window.removeEventListener(touch, end, true))
  }
  function end(): void {
    stop()
    hideHomeSnapshot()
  }
  changes.observe(conversation, { childList: true, subtree: true })
  TOUCHES.forEach((touch) => window.addEventListener(touch, end, true))
  return stop
}

/**
 * Creates the HTML of the snapshot. Rows that will be out of view are empty and only keep their height. The
 * conversation is saved as it will open next time: at its end, with long texts collapsed and without suggested replies.
 * Otherwise it would jump when the real page replaces the snapshot.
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
    // The snapshot only keeps images that belong to the app. The URLs of other images expire, and the browser would
    // download them before the app's image cache is available.
    if (drawn instanceof HTMLImageElement && !/^\/[^/]/.test(drawn.getAttribute('src') ?? '')) {
      drawn.removeAttribute('src')
      drawn.removeAttribute('srcset')
    }
    const { paddingBottom } = original.style
    if (offered && paddingBottom && original.closest(CONVERSATION))
      drawn.style.paddingBottom = `calc(${paddingBottom} - ${offered}px)`
    const folded = roomWhenFolded(original)
    if (folded) drawn.style.cssText = `height: ${folded.height}px; margin-bottom: ${folded.below}px; overflow: clip`
    // Leaves out toasts and suggestions, which will be outdated, and private content, which must not be stored.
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
