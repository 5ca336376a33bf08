import { create } from 'zustand'
import { getStoredToken } from '@/core/http/httpCore'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { PluginsApi, type PluginStateRecord } from '@/services/PluginsApi'

const RETRY_AFTER_MS = 10_000

interface PluginStore {
  userEnabled: Readonly<Record<string, boolean>>
  globallyDisabled: readonly string[]
  /** True once the server's list has been loaded. */
  loaded: boolean
  loading: boolean
  failed: boolean
  /** Loads the list if that hasn't happened yet; `force` reloads it. A running request is shared. Never rejects. */
  fetchPlugins: (force?: boolean) => Promise<void>
  togglePlugin: (id: string, enabled: boolean) => Promise<void>
  /** Plug-ins that the server's list doesn't mention count as visible. */
  isVisible: (id: string) => boolean
}

/** The current request. Responses to older requests are ignored. */
let running: { ended: Promise<void> } | undefined
let lastFailureAt = 0
/**
 * Changes are sent one after the other. Each response contains the whole list, so one that arrives late would show an
 * older state.
 */
let lastToggle: Promise<unknown> = Promise.resolve()
let session = 0

/** Which plug-ins the user has switched on. Kept in memory only, and loaded again after each sign-in. */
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
    // If the list is being loaded, that response may not contain this change, so it is ignored.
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
