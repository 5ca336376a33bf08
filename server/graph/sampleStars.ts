/** Stars without records, for trying out a large graph. */
import type { World } from '../World.ts'
import type { Relation, Star } from './buildGraph.ts'

type Sample = Omit<Star, 'id'>
const samplesOf = (world: World) => world.records.table<Sample>('sampleStars')

const TYPES = ['person', 'interest', 'item', 'place', 'event', 'habit', 'skill', 'goal', 'value']
const BEFORE =
  '清晨的 傍晚的 雨后的 旧的 新的 夜里的 山上的 江边的 窗边的 巷口的 春天的 夏天的 秋天的 冬天的 路上的'.split(' ')
const THINGS = '灯 茶 书 树 猫 信 桥 船 歌 面馆 台阶 照片 自行车 收音机 约定 晚霞 雾 石头 邻居 计划'.split(' ')
const DAY_MS = 24 * 3600_000

export function createSampleStars(world: World, userId: string, count: number): void {
  const table = samplesOf(world)
  table.all(userId).forEach((star) => table.remove(star))
  for (let at = 0; at < count; at++) {
    const mentionCount = 1 + ((at * 7) % 40)
    const round = Math.floor(at / (BEFORE.length * THINGS.length))
    table.insert(userId, {
      name: BEFORE[at % BEFORE.length]! + THINGS[Math.floor(at / BEFORE.length) % THINGS.length]! + (round || ''),
      type: TYPES[at % TYPES.length]!,
      content: '为了看看满天的星星。',
      level: Math.floor(mentionCount / 5),
      importance: mentionCount / 40,
      mentionCount,
      firstMentioned: new Date(Date.now() - (40 + mentionCount) * DAY_MS).toISOString(),
      lastMentioned: new Date(Date.now() - (at % 45) * DAY_MS).toISOString(),
      growth: mentionCount % 5,
      maxGrowth: 5,
    })
  }
}

/** Gives each star two relations. */
export function sampleGraph(world: World, userId: string): { stars: Star[]; relations: Relation[] } {
  const stars = samplesOf(world).all(userId)
  const relations = stars.flatMap(({ id, firstMentioned }, at) =>
    [1, 9].map((step) => ({
      id: `${id}-${step}`,
      source: id,
      target: stars[(at + step) % stars.length]!.id,
      relationType: step === 1 ? 'likes' : 'caused',
      strength: ((at % 5) + 1) / 5,
      createdAt: firstMentioned,
    })),
  )
  return { stars, relations: relations.filter(({ source, target }) => source !== target) }
}
