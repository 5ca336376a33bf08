import { create } from 'zustand'
import { getStoredToken } from '@/core/http/httpCore'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import type { SkillList, SkillRecord } from '@/services/SkillsApi'

const RETRY_AFTER_MS = 10_000

interface SkillsStore extends SkillList {
  /** True once a list was loaded from the cache or the server. */
  loaded: boolean
  loading: boolean
  /** The server couldn't be reached. Pages are then shown without a lock. */
  failed: boolean
  /** Loads the list if that hasn't happened yet; `force` reloads it. A running request is shared. Never rejects. */
  fetchSkills: (force?: boolean) => Promise<void>
  /** Updates a skill that the user has just unlocked. */
  applyUnlock: (skill: SkillRecord, starCoins: number) => void
  /** Skills that the list doesn't contain count as unlocked. */
  isLocked: (id: string) => boolean
}

/** Updates the store. Returns false if the session has ended in the meantime. */
export type UpdateSkills = (news: Partial<SkillsStore>) => boolean

/** The current request, shared by all callers. Responses to older requests are ignored. */
let running: { ended: Promise<void> } | undefined
let lastFailureAt = 0

/** Which features of the app the signed-in user has unlocked. */
export const useSkillsStore = create<SkillsStore>()((set, get) => ({
  currentGrowth: 0,
  starCoins: 0,
  skills: [],
  loaded: false,
  loading: false,
  failed: false,

  fetchSkills: (force = false) => {
    if (running) return running.ended
    const isRecent = get().loaded || Date.now() - lastFailureAt < RETRY_AFTER_MS
    if (!getStoredToken() || (!force && isRecent)) return Promise.resolve()
    const request = { ended: Promise.resolve() }
    running = request
    set({ loading: true })
    request.ended = load((news) => {
      if (running === request) set(news)
      return running === request
    }).finally(() => {
      if (running !== request) return
      running = undefined
      set({ loading: false })
    })
    return request.ended
  },

  applyUnlock: (skill, starCoins) =>
    set(({ skills }) => ({ starCoins, skills: skills.map((each) => (each.id === skill.id ? skill : each)) })),

  isLocked: (id) => get().loaded && get().skills.some((skill) => skill.id === id && !skill.unlocked),
}))

onSessionEnd('traces', () => {
  running = undefined
  lastFailureAt = 0
  useSkillsStore.setState(useSkillsStore.getInitialState(), true)
})

/** Imports `loadSkills` on demand, because not every page needs its database code. */
async function load(update: UpdateSkills): Promise<void> {
  try {
    await (await import('./loadSkills')).loadSkills(update)
  } catch (failure) {
    if (update({ failed: true })) lastFailureAt = Date.now()
    appLogger.warn('[Skill] 技能列表加载失败', { error: failureText(failure) })
  }
}
