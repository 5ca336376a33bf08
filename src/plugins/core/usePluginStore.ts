import { create } from 'zustand'
import { getStoredToken } from '@/core/http/httpCore'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { PluginsApi, type PluginStateRecord } from '@/services/PluginsApi'

const RETRY_AFTER_MS = 10_000

interface PluginStore {
  userEnabled: Readonly<Record<string, boolean>>
  globallyDisabled: readonly string[]
  /** The server's list has come at least once. */
  loaded: boolean
  loading: boolean
  failed: boolean
  /** Asks for the list unless it is there; `force` asks anew. It never rejects. */
  fetchPlugins: (force?: boolean) => Promise<void>
  togglePlugin: (id: string, enabled: boolean) => Promise<void>
  /** What the server has not spoken of is there. */
  isVisible: (id: string) => boolean
}

/** The request under way. An answer to another one comes too late. */
let running: { ended: Promise<void> } | undefined
let lastFailureAt = 0
/** One change after the other: each answer holds the whole list. */
let lastToggle: Promise<unknown> = Promise.resolve()
let session = 0

/** Which plug-ins the user has switched on. Kept in memory only: each sign-in asks anew. */
export const usePluginStore = create<PluginStore>()((set, get) => ({
  userEnabled: {},
  globallyDisabled: [],
  loaded: false,
  loading: false,
  failed: false,

  fetchPlugins: async (force = false) => {
    if (!getStoredToken()) return
    if (running) return running.ended
    if (!force && (get().loaded || Date.now() - lastFailureAt < RETRY_AFTER_MS)) return
    set({ loading: true })
    const request = { ended: Promise.resolve() }
    running = request
    request.ended = PluginsApi.list().then(
      (list) => {
        if (running !== request) return
        stop()
        set(readList(list))
      },
      () => {
        if (running !== request) return
        stop()
        lastFailureAt = Date.now()
        set({ failed: true })
      },
    )
    return request.ended
  },

  togglePlugin: async (id, enabled) => {
    const mine = session
    const change = lastToggle.then(() => (session === mine ? PluginsApi.toggle(id, enabled) : undefined))
    lastToggle = change.catch(() => undefined)
    const list = await change
    if (!list || session !== mine) return
    // A list that was asked for before may not know of the change.
    stop()
    set(readList(list))
  },

  isVisible: (id) => !get().globallyDisabled.includes(id) && get().userEnabled[id] !== false,
}))

function stop(): void {
  running = undefined
  usePluginStore.setState({ loading: false })
}

const readList = (list: readonly PluginStateRecord[]) => ({
  userEnabled: Object.fromEntries(list.map(({ id, userEnabled }) => [id, userEnabled !== false])),
  globallyDisabled: list.filter(({ enabled }) => enabled !== true).map(({ id }) => id),
  loaded: true,
  failed: false,
})

onSessionEnd('traces', () => {
  session += 1
  running = undefined
  lastFailureAt = 0
  usePluginStore.setState(usePluginStore.getInitialState(), true)
})
