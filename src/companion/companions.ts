export const COMPANION_IDS = ['lanxi', 'panda', 'capybara', 'dinosaur', 'cat', 'duck', 'whale'] as const

export type CompanionId = (typeof COMPANION_IDS)[number]

export const DEFAULT_COMPANION_ID: CompanionId = 'lanxi'

/** The companions' names and greetings. Their drawings are in `figures/`. */
export const COMPANIONS: Record<CompanionId, { name: string; greeting: string }> = {
  lanxi: { name: '岚汐', greeting: '一起收藏生活里的星光。' },
  panda: { name: '熊猫', greeting: '慢慢来，我会陪着你。' },
  capybara: { name: '水豚', greeting: '今天也按自己的节奏来。' },
  dinosaur: { name: '小恐龙', greeting: '先做一件小事，再出发！' },
  cat: { name: '黑猫', greeting: '把今天的小秘密放进册子吧。' },
  duck: { name: '小鸭', greeting: '有什么新鲜事？讲给我听吧！' },
  whale: { name: '小鲸鱼', greeting: '慢慢游，也能记下很远的路。' },
}

/**
 * Returns the default companion for an id that this version doesn't know. Such an id may come from this device's
 * storage or from the account.
 */
export const normalizeCompanionId = (id: unknown): CompanionId =>
  COMPANION_IDS.find((known) => known === id) ?? DEFAULT_COMPANION_ID
