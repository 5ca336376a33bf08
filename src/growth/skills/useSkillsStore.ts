import { create } from 'zustand'
import { getStoredToken } from '@/core/http/httpCore'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { onSessionEnd } from '@/core/session/sessionEnd'
import type { SkillList, SkillRecord } from '@/services/SkillsApi'

const RETRY_AFTER_MS = 10_000

interface SkillsStore extends SkillList {
  /** A list has come, of the device or the server. */
  loaded: boolean
  loading: boolean
  /** The server could not be heard: then nothing is locked. */
  failed: boolean
  /** Asks for the list unless it is there; `force` asks anew. It never rejects. */
  fetchSkills: (force?: boolean) => Promise<void>
  /** After a skill was opened by hand. */
  applyUnlock: (skill: SkillRecord, starCoins: number) => void
  /** What the list does not hold is open. */
  isLocked: (id: string) => boolean
}

/** False when the session has ended meanwhile. */
export type SaySkills = (news: Partial<SkillsStore>) => boolean

/** The request under way, shared by all who ask. An answer to another one comes too late. */
let running: { ended: Promise<void> } | undefined
let lastFailureAt = 0

/** Which parts of the app are open to the signed-in user. */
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

/** The device's database is no part of what every page begins with. */
async function load(say: SaySkills): Promise<void> {
  try {
    await (await import('./loadSkills')).loadSkills(say)
  } catch (failure) {
    if (say({ failed: true })) lastFailureAt = Date.now()
    appLogger.warn('[Skill] 技能列表加载失败', { error: failureText(failure) })
  }
}
