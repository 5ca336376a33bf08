/** A course out of a wish: "45 分钟 11 个动作". It is as long as was asked for, and named after what is in it. */
import { badRequest } from '../../answers.ts'
import { ownRecord } from '../../storage/ownRecord.ts'
import type { World } from '../../World.ts'
import type { Step } from './courses.ts'

type Proposed = Omit<Step, 'id' | 'mediaFileId' | 'mediaType'>

const MOVES: [title: string, instruction: string, isCounted?: boolean][] = [
  ['肩颈绕环', '肩膀放松，慢慢画圆，不耸肩。'],
  ['侧向伸展', '手臂带着身体往旁边倒，胯不要跟着走。'],
  ['猫牛式', '吸气抬头塌腰，呼气低头拱背。', true],
  ['弓步抬手', '后腿伸直，抬手时吸气，落下时呼气。', true],
  ['平板支撑', '从头到脚一条线，腰别塌。'],
  ['臀桥', '脚跟踩稳，抬到最高处停一下。', true],
  ['大腿前侧拉伸', '扶墙站稳，脚跟贴近臀部，膝盖朝下。'],
  ['下犬式', '先屈膝把背拉长，再慢慢踩下脚跟。'],
  ['仰卧抬腿', '下背贴住垫子，腿放下时不着地。', true],
  ['坐姿前屈', '从胯开始往前，够到哪里就停在哪里。'],
  ['婴儿式', '额头点地，后背随着呼吸起伏。'],
]
/** The countdown is the break between two sets. */
const PREPARATION = 10
const USUAL_REST = 15
const SECONDS_A_REPETITION = 3
const SETS = [4, 3, 2, 1]
/** Below this a set is not worth its countdown. */
const SHORTEST_SET = 20

const proposals = (world: World) => ownRecord(world, 'workoutProposals', { titles: [] as string[] })

export function composeCourse(world: World, userId: string, prompt: string) {
  if (!prompt) throw badRequest('请描述训练需求')
  const numberBefore = (unit: string) => Number(new RegExp(`(\\d{1,4})\\s*${unit}`).exec(prompt)?.[1] ?? 0)
  const count = Math.min(numberBefore('个动作') || 6, 30)
  const total = Math.min(numberBefore('分钟') || 10, 180) * 60
  let left = total
  const steps = Array.from({ length: count }, (_, at) => {
    const step = fill(at, Math.round(left / (count - at)))
    left -= secondsOf(step)
    return step
  })
  proposals(world).change(userId, { titles: steps.map(({ title }) => title) })
  return { title: `伸展和垫上练习 ${Math.round(total / 60)} 分钟`, category: '伸展', restSeconds: USUAL_REST, steps }
}

const secondsOf = ({ sets, reps, durationSeconds }: Proposed) => sets * (PREPARATION + (reps ?? 1) * durationSeconds)

/** One step that fills its share of the time; what counting leaves over goes to the next. */
function fill(at: number, seconds: number): Proposed {
  const [name, instruction, isCounted = false] = MOVES[at % MOVES.length]!
  const round = Math.floor(at / MOVES.length)
  const setLength = (sets: number) => Math.floor(seconds / sets) - PREPARATION
  const sets = SETS.find((each) => setLength(each) >= SHORTEST_SET) ?? 1
  const length = Math.max(1, setLength(sets))
  const common = { title: round ? `${name} ${round + 1}` : name, prepSeconds: PREPARATION, sets, restSeconds: 0 }
  const texts = { instruction, aiDetail: null, voiceText: null }
  // The last one is timed, so that the whole comes out even.
  return isCounted && length <= 200 * SECONDS_A_REPETITION
    ? {
        ...common,
        ...texts,
        type: 'reps',
        reps: Math.max(1, Math.floor(length / SECONDS_A_REPETITION)),
        durationSeconds: SECONDS_A_REPETITION,
      }
    : { ...common, ...texts, type: 'time', reps: null, durationSeconds: length }
}

/** The steps that the assistant thought of get a picture; those that the user wrote keep what they were given. */
export const isProposed = (world: World, userId: string, { title }: Step): boolean =>
  proposals(world).read(userId).titles.includes(title)
