/**
 * Composes a workout course for a request such as "45 分钟 11 个动作". It has the requested length, and a title that fits.
 */
import { badRequest } from '../../http/errors.ts'
import { oneRecordPerUser } from '../../storage/oneRecordPerUser.ts'
import type { World } from '../../World.ts'
import type { Step } from './courses.ts'

type Proposed = Omit<Step, 'id' | 'mediaFileId' | 'mediaType'>

interface Move {
  title: string
  instruction: string
  /** The move fits a request that contains one of these words. */
  for: RegExp
  isCounted?: boolean
}

const MOVES: readonly Move[] = [
  { title: '肩颈绕环', instruction: '肩膀放松，慢慢画圆，不耸肩。', for: /肩|颈|脖|久坐|放松|热身/ },
  { title: '侧向伸展', instruction: '手臂带着身体往旁边倒，胯不要跟着走。', for: /肩|背|腰|久坐|放松|热身|柔韧|拉伸/ },
  {
    title: '猫牛式',
    instruction: '吸气抬头塌腰，呼气低头拱背。',
    for: /肩|颈|脖|背|腰|久坐|放松|瑜伽/,
    isCounted: true,
  },
  {
    title: '弓步抬手',
    instruction: '后腿伸直，抬手时吸气，落下时呼气。',
    for: /腿|臀|下肢|力量|减[脂肥]|热身/,
    isCounted: true,
  },
  { title: '平板支撑', instruction: '从头到脚一条线，腰别塌。', for: /核心|腹|力量|减[脂肥]/ },
  { title: '臀桥', instruction: '脚跟踩稳，抬到最高处停一下。', for: /臀|核心|下肢|力量/, isCounted: true },
  { title: '大腿前侧拉伸', instruction: '扶墙站稳，脚跟贴近臀部，膝盖朝下。', for: /腿|下肢|跑|柔韧|拉伸/ },
  { title: '下犬式', instruction: '先屈膝把背拉长，再慢慢踩下脚跟。', for: /背|腿|柔韧|拉伸|瑜伽/ },
  { title: '仰卧抬腿', instruction: '下背贴住垫子，腿放下时不着地。', for: /核心|腹|力量|减[脂肥]/, isCounted: true },
  { title: '坐姿前屈', instruction: '从胯开始往前，够到哪里就停在哪里。', for: /腿|柔韧|拉伸|瑜伽|睡/ },
  { title: '婴儿式', instruction: '额头点地，后背随着呼吸起伏。', for: /肩|颈|背|腰|久坐|放松|瑜伽|睡/ },
]
/** Matches the subject of a request, such as 肩颈放松 or 睡前拉伸. */
const ABOUT = new RegExp(`(?:(?:${MOVES.map((move) => move.for.source).join('|')})[子部步前]?)+`, 'g')
/** The countdown before each set. It is also the break between two sets. */
const PREPARATION = 10
const USUAL_REST = 15
const SECONDS_A_REPETITION = 3
const SETS = [4, 3, 2, 1]
/** A shorter set isn't worth its countdown. */
const MIN_SET_SECONDS = 20

const proposals = (world: World) => oneRecordPerUser(world, 'workoutProposals', { titles: [] as string[] })

export function composeCourse(world: World, userId: string, prompt: string) {
  if (!prompt) throw badRequest('请描述训练需求')
  const numberBefore = (unit: string) => Number(new RegExp(`(\\d{1,4})\\s*${unit}`).exec(prompt)?.[1] ?? 0)
  const count = Math.min(numberBefore('个动作') || 6, 30)
  const total = Math.min(numberBefore('分钟') || 10, 180) * 60
  // Only moves that fit the request: a user with a stiff neck doesn't want a plank.
  const fitting = MOVES.filter((move) => move.for.test(prompt))
  const [about = ''] = prompt.match(ABOUT)?.sort((one, other) => other.length - one.length) ?? []
  const category = about.length > 1 ? about : '伸展'
  let left = total
  const steps = Array.from({ length: count }, (_, at) => {
    const step = fill(fitting.length ? fitting : MOVES, at, Math.round(left / (count - at)))
    left -= secondsOf(step)
    return step
  })
  proposals(world).change(userId, { titles: steps.map(({ title }) => title) })
  return { title: `${category} ${Math.round(total / 60)} 分钟`, category, restSeconds: USUAL_REST, steps }
}

const secondsOf = ({ sets, reps, durationSeconds }: Proposed) => sets * (PREPARATION + (reps ?? 1) * durationSeconds)

/** Creates a step that lasts `seconds` or a little less. The next step gets the seconds that are left over. */
function fill(moves: readonly Move[], at: number, seconds: number): Proposed {
  const { title: name, instruction, isCounted } = moves[at % moves.length]!
  const round = Math.floor(at / moves.length)
  const setLength = (sets: number) => Math.floor(seconds / sets) - PREPARATION
  const sets = SETS.find((each) => setLength(each) >= MIN_SET_SECONDS) ?? 1
  const length = Math.max(1, setLength(sets))
  const common = { title: round ? `${name} ${round + 1}` : name, prepSeconds: PREPARATION, sets, restSeconds: 0 }
  const texts = { instruction, aiDetail: null, voiceText: null }
  // A step has 200 repetitions at most, so a longer one is timed.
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

/** Only steps that the assistant has proposed get a picture. Steps that the user has written stay as they are. */
export const isProposed = (world: World, userId: string, { title }: Step): boolean =>
  proposals(world).read(userId).titles.includes(title)
