import { create } from 'zustand'
import { whenUserReturns } from '@/core/activity/whenUserReturns'
import { isNotFound } from '@/core/http/ApiError'
import { getStoredToken } from '@/core/http/httpCore'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { ACTION_SEGMENT_LABELS, ACTION_SEGMENTS } from '@/core/pages/actionHub'
import { APP_NAV_TREE, type NavBlockId } from '@/core/pages/navTree'
import { MEMORY_SEGMENT_LABELS, MEMORY_SEGMENTS, STAR_SEGMENT_LABELS, STAR_SEGMENTS } from '@/core/pages/pageSegments'
import { userStore } from '@/core/session/userStore'
import { createSaveQueue } from '@/localdata/createSaveQueue'
import { getDataOwner } from '@/localdata/currentUser'
import { UsersApi } from '@/services/UsersApi'

export type SecondaryNavBlockId = 'memory' | 'goals' | 'star'

export interface NavBlockPrefs {
  order: string[]
  /** Never contains all entries, so that at least one is visible. */
  hidden: string[]
}

export interface NavLayoutPrefs {
  primary: NavBlockId[]
  secondary: Record<SecondaryNavBlockId | 'custom', NavBlockPrefs>
}

interface SecondaryNavBlock {
  id: SecondaryNavBlockId
  label: string
  segments: readonly string[]
  labels: Readonly<Record<string, string>>
}

export const SECONDARY_NAV_BLOCKS: readonly SecondaryNavBlock[] = [
  { id: 'memory', label: '记忆', segments: MEMORY_SEGMENTS, labels: MEMORY_SEGMENT_LABELS },
  { id: 'goals', label: '行动', segments: ACTION_SEGMENTS, labels: ACTION_SEGMENT_LABELS },
  { id: 'star', label: '星图', segments: STAR_SEGMENTS, labels: STAR_SEGMENT_LABELS },
]

/** Order and visibility are saved for at most this many of the user's own pages. */
export const MAX_CUSTOM_PAGES = 8

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

const fieldOf = (value: unknown, field: string): unknown =>
  value && typeof value === 'object' ? (value as Record<string, unknown>)[field] : undefined

/** The user's order without unknown entries, followed by the known ones that are missing in it. */
function completeOrder<Id extends string>(wished: unknown, known: readonly Id[]): Id[] {
  const kept = listOf(wished).filter((id): id is Id => (known as readonly unknown[]).includes(id))
  return [...new Set([...kept, ...known])]
}

function customOrder(wished: unknown): string[] {
  const ids = listOf(wished).filter((id): id is string => typeof id === 'string' && id !== '')
  return [...new Set(ids)].slice(0, MAX_CUSTOM_PAGES)
}

function normalizeBlock(stored: unknown, known?: readonly string[]): NavBlockPrefs {
  const order = known ? completeOrder(fieldOf(stored, 'order'), known) : customOrder(fieldOf(stored, 'order'))
  const hidden = listOf(fieldOf(stored, 'hidden')).filter((id): id is string => order.includes(id as string))
  return { order, hidden: [...new Set(hidden)].slice(0, Math.max(0, order.length - 1)) }
}

/** Turns any stored value into a complete and valid layout. */
export function normalizeNavLayout(value?: unknown): NavLayoutPrefs {
  const blocks = fieldOf(value, 'secondary')
  const secondary = SECONDARY_NAV_BLOCKS.map(({ id, segments }) => [id, normalizeBlock(fieldOf(blocks, id), segments)])
  return {
    primary: completeOrder(
      fieldOf(value, 'primary'),
      APP_NAV_TREE.map(({ id }) => id),
    ),
    secondary: {
      ...(Object.fromEntries(secondary) as Record<SecondaryNavBlockId, NavBlockPrefs>),
      custom: normalizeBlock(fieldOf(blocks, 'custom')),
    },
  }
}

export const DEFAULT_NAV_LAYOUT = normalizeNavLayout()

const isSameLayout = (one: unknown, other: unknown): boolean =>
  JSON.stringify(normalizeNavLayout(one)) === JSON.stringify(normalizeNavLayout(other))
export const isDefaultNavLayout = (value: unknown): boolean => isSameLayout(value, DEFAULT_NAV_LAYOUT)

export const isSecondaryNavBlock = (id: string): id is SecondaryNavBlockId =>
  SECONDARY_NAV_BLOCKS.some((block) => block.id === id)

export function orderNavItems<Item extends { id: string }>(items: readonly Item[], { order }: NavBlockPrefs): Item[] {
  const named = order.flatMap((id) => items.find((item) => item.id === id) ?? [])
  return [...new Set([...named, ...items])]
}

export function visibleCustomItems<Item extends { id: string }>(
  items: readonly Item[],
  { secondary }: NavLayoutPrefs,
): Item[] {
  const ordered = orderNavItems(items, secondary.custom)
  const visible = ordered.filter(({ id }) => !secondary.custom.hidden.includes(id))
  return visible.length ? visible : ordered.slice(0, 1)
}

export function visibleSegments(block: SecondaryNavBlockId, { secondary }: NavLayoutPrefs): string[] {
  const { order, hidden } = secondary[block]
  return order.filter((id) => !hidden.includes(id))
}

export const secondaryNavLabel = (block: SecondaryNavBlockId, id: string): string =>
  SECONDARY_NAV_BLOCKS.find((candidate) => candidate.id === block)?.labels[id] ?? id

/**
 * A change of the layout. It is a function, because it is applied twice: to the layout on this device, and to the
 * server's, which another device may have changed.
 */
export type ArrangeNav = (layout: NavLayoutPrefs) => NavLayoutPrefs

interface NavLayoutStore {
  layout: NavLayoutPrefs
  /** True once the layout of the account has been loaded. */
  ready: boolean
  /** Shows a change at once, and saves it in the account. */
  change: (arrange: ArrangeNav) => Promise<void>
  refresh: () => Promise<void>
}

/** Increased by everything that makes a pending response outdated: a change on this device, or a sign-out. */
let changes = 0
let unsent: ArrangeNav[] = []
const KNOWN_KEY = 'velmorine:nav-layout'
/**
 * The last known layout of the account. The next start begins with it, because entries that move later could make the
 * user press the wrong one.
 */
let known = readKnown()
const { save, settled } = createSaveQueue<void>(sendChanges)

function readKnown(): NavLayoutPrefs {
  try {
    return normalizeNavLayout(JSON.parse(userStore.read(KNOWN_KEY) ?? 'null'))
  } catch {
    return DEFAULT_NAV_LAYOUT
  }
}

function learn(layout: NavLayoutPrefs): void {
  known = layout
  userStore.write(KNOWN_KEY, JSON.stringify(layout))
}

/**
 * The server only accepts complete layouts. The changes are applied to its current one, to keep the changes of other
 * devices.
 */
async function sendChanges(): Promise<void> {
  const arrangements = unsent
  unsent = []
  // An earlier save has already sent these changes.
  if (!arrangements.length) return
  const owner = getDataOwner()
  const before = changes
  let layout = normalizeNavLayout(await UsersApi.getNavLayout())
  for (const arrange of arrangements) layout = normalizeNavLayout(arrange(layout))
  if (getDataOwner() !== owner) return
  await UsersApi.updateNavLayout(layout)
  if (getDataOwner() !== owner) return
  learn(layout)
  if (changes === before) useNavLayoutStore.setState({ layout, ready: true })
}

/** The user's order of tabs and segments. It belongs to the account, so it is the same on every device. */
export const useNavLayoutStore = create<NavLayoutStore>()((set, get) => ({
  layout: known,
  ready: false,
  change: async (arrange) => {
    const own = ++changes
    unsent.push(arrange)
    set(({ layout }) => ({ layout: normalizeNavLayout(arrange(layout)) }))
    try {
      await save()
    } catch (failure) {
      // The change could not be saved, so the last known layout of the account is shown again. `refresh` can't load it
      // while the app is offline.
      if (changes === own) set({ layout: known })
      void get().refresh()
      throw failure
    }
  },
  refresh: async () => {
    try {
      await load()
    } catch (failure) {
      // A layout that was loaded before stays. If there is none, the user would see the default order until the next
      // start, so the request is repeated.
      if (get().ready || !getStoredToken() || isNotFound(failure)) return
      stopAsking?.()
      stopAsking = retryUntilSuccess(load)
    }
  },
}))

let stopAsking: (() => void) | undefined

async function load(): Promise<void> {
  const before = changes
  await settled()
  const layout = normalizeNavLayout(await UsersApi.getNavLayout())
  if (changes !== before) return
  learn(layout)
  useNavLayoutStore.setState({ layout, ready: true })
}

/** For callers that know that the layout has changed on the server. */
export const refreshNavLayout = (): Promise<void> => useNavLayoutStore.getState().refresh()

// The user may have changed the layout on another device meanwhile.
if (typeof document !== 'undefined')
  whenUserReturns(() => {
    if (useNavLayoutStore.getState().ready) void refreshNavLayout()
  })

/** Called when the user signs out, because the next user has another layout. */
export function forgetNavLayout(): void {
  changes += 1
  stopAsking?.()
  unsent = []
  known = DEFAULT_NAV_LAYOUT
  userStore.remove(KNOWN_KEY)
  useNavLayoutStore.setState({ layout: DEFAULT_NAV_LAYOUT, ready: false })
}
