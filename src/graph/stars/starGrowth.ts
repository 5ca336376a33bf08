import type { GraphNode } from '@/services/GraphApi'

type StarGrowthState = 'growing' | 'stagnant'

const ASLEEP_AFTER_MS = 30 * 86_400_000

/** The progress to the next level, as a whole percentage. */
export function starGrowthPercent(growth = 0, maxGrowth = 0): number {
  return maxGrowth > 0 ? Math.min(100, Math.max(0, Math.round((growth / maxGrowth) * 100))) : 0
}

/** A star up to level 1 always counts as growing. */
function starGrowthState(level: number | undefined, lastMentioned: Date | string = ''): StarGrowthState {
  if (typeof level === 'number' && level <= 1) return 'growing'
  return Date.now() - new Date(lastMentioned).getTime() > ASLEEP_AFTER_MS ? 'stagnant' : 'growing'
}

const starGrowthStateLabel = (state: StarGrowthState): string => (state === 'stagnant' ? '沉睡' : '成长中')

const STAR_LEVEL_TIERS = [
  { label: '尚未涉及', faded: '' },
  { label: '刚起步', faded: '已停滞' },
  { label: '开始接触', faded: '曾关注' },
  { label: '稳定成长', faded: '曾活跃' },
  { label: '熟练应用', faded: '曾熟练' },
  { label: '深度掌握', faded: '曾精通' },
]

/** How far the user has come with the topic of a star, from 0 to 5. */
export function starLevelTier(level: number | undefined, mentionCount = 0, lastMentioned?: string): number {
  if (level && level > 0) {
    if (level >= 7) return 5
    const isRecent = !!lastMentioned && Date.now() - Date.parse(lastMentioned) < ASLEEP_AFTER_MS
    if (level >= 5 && isRecent) return 4
    return level >= 3 ? 3 : 2
  }
  if (mentionCount >= 30) return 3
  if (mentionCount >= 10) return 2
  return mentionCount >= 1 ? 1 : 0
}

export function starLevelTierLabel(tier: number, isFaded = false): string {
  if (isFaded) return STAR_LEVEL_TIERS[tier]?.faded ?? ''
  return STAR_LEVEL_TIERS[Math.min(5, Math.max(0, tier))]!.label
}

/**
 * Describes a star's growth on its own page. If the star wasn't mentioned for a month, the text says how far the user
 * had come, such as 曾熟练.
 */
export function describeGrowth({ level, mentionCount, lastMentioned }: GraphNode): string {
  const state = starGrowthState(level, lastMentioned)
  const tier = starLevelTier(level, mentionCount, lastMentioned)
  return starLevelTierLabel(tier, state === 'stagnant') || starGrowthStateLabel(state)
}
