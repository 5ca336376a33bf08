/** What the user gets for using the app: growth points, levels, coins and unlocked skills. */
import { DEFAULT_GROWTH_TEMPLATE_ID, getGrowthTemplate } from '../../src/growth/template/growthTemplates.ts'
import { badRequest } from '../http/errors.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { SKILLS } from './skills.ts'

interface SkillRef {
  id: string
  name: string
}
interface Gift {
  levelTitle: string
  levelIndex: number
  coins: number
  unlockedSkills: SkillRef[]
}
interface GrowthFields {
  templateId: string
  growth: number
  coins: number
  tasksCompleted: number
  boosterRate: number
  /** When the booster ends. Empty if the user has no booster. */
  boosterUntil: string
  gift: Gift | null
  /** How much growth each locked skill needs. */
  locks: Record<string, number>
}
export interface GrowthAward {
  growth: number
  label?: string
  leveledUp?: boolean
  newLevelTitle?: string
  newLevelIndex?: number
  unlockedSkills?: SkillRef[]
  levelUpGift?: Gift
}

const COINS_A_LEVEL = 100
const LOCKED_FOR = 100

export function growthOf(world: World, userId: string) {
  const record = oneRecordPerUser<GrowthFields>(world, 'growth', {
    templateId: DEFAULT_GROWTH_TEMPLATE_ID,
    growth: 0,
    coins: 0,
    tasksCompleted: 0,
    boosterRate: 1,
    boosterUntil: '',
    gift: null,
    locks: {},
  })
  const read = () => record.read(userId)
  const change = (changes: Partial<GrowthFields>) => record.change(userId, changes)
  const boosterOf = ({ boosterRate, boosterUntil }: GrowthFields) =>
    Date.parse(boosterUntil) > Date.now() ? boosterRate : 1

  function profile() {
    const own = read()
    const { levels, userTitle } = getGrowthTemplate(own.templateId)
    const index = levelAt(own.templateId, own.growth)
    const next = levels[index + 1]
    const isBoosted = boosterOf(own) > 1
    return {
      templateId: own.templateId,
      userTitle,
      levelTitle: levels[index]!.title,
      growthValue: own.growth,
      currentLevelGrowth: levels[index]!.requiredGrowth,
      nextLevelGrowth: next?.requiredGrowth ?? null,
      nextLevelTitle: next?.title,
      starCoins: own.coins,
      tasksCompleted: own.tasksCompleted,
      coinBoosterRate: isBoosted ? own.boosterRate : 0,
      coinBoosterExpiresAt: isBoosted ? own.boosterUntil : null,
      // The stored title may belong to a growth system that the user has left since.
      pendingLevelUpGift: own.gift && { ...own.gift, levelTitle: levels[index]!.title },
    }
  }

  /** Adds growth points. The result also says whether the user has reached a new level, and which gift it brings. */
  function grow(growth: number, label: string): GrowthAward {
    if (growth <= 0) return { growth: 0 }
    const { templateId, growth: before, gift, locks } = read()
    const after = before + growth
    const opened = SKILLS.filter(({ id }) => (locks[id] ?? Infinity) <= after)
    const unlockedSkills = opened.map(({ id, name }) => ({ id, name }))
    const index = levelAt(templateId, after)
    const risen = index - levelAt(templateId, before)
    const { title } = getGrowthTemplate(templateId).levels[index]!
    change({
      growth: after,
      locks: Object.fromEntries(Object.entries(locks).filter(([id]) => !opened.some((skill) => skill.id === id))),
    })
    if (!risen) return { growth, label, leveledUp: false, unlockedSkills }
    // A gift that the user hasn't claimed yet is added to the new one.
    const levelUpGift = {
      levelTitle: title,
      levelIndex: index,
      coins: (gift?.coins ?? 0) + risen * COINS_A_LEVEL,
      unlockedSkills: [...(gift?.unlockedSkills ?? []), ...unlockedSkills],
    }
    change({ gift: levelUpGift })
    return { growth, label, leveledUp: true, newLevelTitle: title, newLevelIndex: index, unlockedSkills, levelUpGift }
  }

  return {
    profile,
    grow,
    /** Adds growth points once a day for each `name`. */
    growDaily(growth: number, name: string, label: string): GrowthAward {
      const claims = world.records.table<{ name: string; day: string }>('growthClaims')
      const day = userClock(world, userId).day()
      if (claims.all(userId).some((claim) => claim.name === name && claim.day === day)) return { growth: 0 }
      claims.insert(userId, { name, day })
      return grow(growth, label)
    },
    claimGift() {
      const { gift, coins } = read()
      if (!gift) return { claimed: false, coins: 0, unlockedSkills: [] }
      change({ gift: null, coins: coins + gift.coins })
      return { claimed: true, coins: gift.coins, unlockedSkills: gift.unlockedSkills }
    },
    switchTemplate(templateId: string) {
      if (getGrowthTemplate(templateId).id !== templateId) throw badRequest('没有这个系统')
      change({ templateId })
      return profile()
    },
    /** Returns how many coins were paid, and the factor of the booster. */
    earnCoins(amount: number) {
      const own = read()
      const multiplier = amount > 0 ? boosterOf(own) : 1
      change({ coins: own.coins + amount * multiplier })
      return { coins: amount * multiplier, multiplier }
    },
    spendCoins(amount: number): void {
      const { coins } = read()
      if (coins < amount) throw badRequest(`还差 ${amount - coins}，先攒一攒`)
      change({ coins: coins - amount })
    },
    boost: (rate: number, minutes: number) =>
      void change({ boosterRate: rate, boosterUntil: new Date(Date.now() + minutes * 60_000).toISOString() }),
    countTask: () => void change({ tasksCompleted: read().tasksCompleted + 1 }),
    /** Locks the skill with this id or name. Returns its name, or `undefined` when there is no such skill. */
    lock(wanted: string): string | undefined {
      const { growth, locks } = read()
      const skill = SKILLS.find(({ id, name }) => [id, name].includes(wanted))
      if (skill) change({ locks: { ...locks, [skill.id]: growth + LOCKED_FOR } })
      return skill?.name
    },
    skills() {
      const { growth, coins, locks } = read()
      const skills = SKILLS.map((skill) => {
        const lock = locks[skill.id]
        return {
          ...skill,
          unlocked: !lock,
          progress: lock ? growth / lock : 1,
          currentGrowth: growth,
          requiredGrowth: lock ?? 0,
          remainingGrowth: lock ? lock - growth : 0,
        }
      })
      return { currentGrowth: growth, starCoins: coins, skills }
    },
  }
}

const levelAt = (templateId: string, growth: number): number =>
  getGrowthTemplate(templateId).levels.filter(({ requiredGrowth }) => requiredGrowth <= growth).length - 1
