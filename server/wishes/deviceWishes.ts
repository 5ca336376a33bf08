/** 专注 25 分钟 · 开始专注「取快递」 · 暂停 · 别放了 · 说慢一点 */
import { VOICES } from '../assistant/speech.ts'
import { openTodos } from '../steward/openTodos.ts'
import {
  controlAudio,
  controlFocus,
  MOST_FOCUS_MINUTES,
  setVoice,
  showVoice,
  startTodoFocus,
  type FocusAction,
  type PlayerAction,
} from '../tools/deviceTools.ts'
import { asking, SOME } from './asking.ts'
import { readMinutes } from './readMinutes.ts'
import { asks, does, type Hearing, type Reply, type Wish } from './Wish.ts'

const TIMER = '(?:专注|番茄钟?|倒?计时|倒数|陪我(?=学习|工作|看书|读书|写))(?:模式|计时)?'
const SOUND = '(?:音乐|声音|播放器?|歌曲?|雨声|白噪音|海浪声)'

/** What is said of the timer by name. */
const FOCUS: readonly [words: string, action: FocusAction][] = [
  [`(?:先)?(?:暂停|停一下)(?:一下)?${TIMER}|${TIMER}(?:先)?暂停(?:一下)?`, 'pause'],
  [`(?:继续|接着|恢复)(?:刚才的)?${TIMER}|${TIMER}继续`, 'resume'],
  [`(?:结束|停止|停掉|取消|退出|关掉|关闭)(?:这次|当前)?(?:的)?${TIMER}|${TIMER}(?:结束|停止|取消)|不专注了`, 'stop'],
]

/** Said alone, it means what was spoken of last. */
const isAboutTimer = (earlier: readonly string[]) =>
  /专注|番茄|计时/.test(earlier.slice(0, 20).find((words) => /专注|番茄|计时|声|噪音|放|首/.test(words)) ?? '')

const EITHER: readonly [words: string, action: PlayerAction & FocusAction][] = [
  [`先?(?:暂停|停)(?:一下|一停)?${SOUND}?|把?${SOUND}(?:先)?暂停`, 'pause'],
  [`(?:继续|恢复)${SOUND}?|接着(?:放|播|听)|继续(?:放|听)`, 'resume'],
  ['停止|结束|关掉', 'stop'],
]
const PLAYER: readonly [words: string, action: PlayerAction][] = [
  [
    `(?:别|不要|不用|停止)(?:再)?(?:播放|放|播)(?:了|${SOUND})*|不听了|关(?:掉|了|闭|上)${SOUND}|把${SOUND}(?:关|停)了|把?${SOUND}(?:关|停)(?:掉|下来?|上)`,
    'stop',
  ],
  ['(?:放|播放|切|换)?(?:到)?下一?[首个曲]|换一?首歌?|切歌|跳过(?:这首)?', 'next'],
  ['(?:放|播放|切|换)?(?:到|回)?上一?[首个曲]', 'previous'],
]

const START = asking(
  `(?:开始|进入|开启|打开|开|来|设|定)?${SOME}的?${TIMER}${SOME}(?:[:：，,\\s]*([^，。！!？?]{1,40}?))?`,
)
const NO_TASK = /[了过吗呢]|什么|怎么|^[力度点]|^不/

/** 专注写报告半小时 */
function startFocus(hearing: Hearing): Reply | undefined {
  // The habit that 小汐 has just asked for may be called so.
  if (hearing.isAnswer && !/开|来/.test(hearing.text)) return undefined
  const { minutes: told, rest } = readMinutes(hearing.text)
  const found = START.exec(rest)
  if (!found) return undefined
  const words = (found[1] ?? '').replace(/[「」“”"《》\s]/g, '')
  const minutes = told ?? (/^\d{1,3}$/.test(words) ? Number(words) : undefined)
  if (minutes && minutes > MOST_FOCUS_MINUTES)
    return asks(`一次最多专注 ${MOST_FOCUS_MINUTES / 60} 小时，先来多久？`, ['专注 1 小时', '专注 3 小时'])
  const isAbout = ({ title }: { title: string }) => title.replace(/\s/g, '').includes(words)
  const todo = words && words !== String(minutes) && openTodos(hearing).find(isAbout)
  if (todo) return does(startTodoFocus, { todoId: todo.id, minutes })
  // "专注当下" is no wish.
  const isWish = !words || (!NO_TASK.test(words) && (minutes !== undefined || /开始/.test(rest)))
  return isWish ? does(controlFocus, { action: 'start', minutes }) : undefined
}

const speak = (how: string) =>
  asking(
    `(?:说话|说|讲|读|念|朗读|语速|声音)(?:得|的)?[再放调]*${how}(?:一?[点些]儿?|下来)?|再?${how}(?:一点|一些|点儿?)[说讲读念]|${how}一点`,
  )

const VOICE_WORDS = [...VOICES.map(({ name }) => name), '男', '女'].join('|')

function changeVoice(_: Hearing, [, word = '']: readonly string[]): Reply {
  const gender = { 男: 'male', 女: 'female' }[word]
  const voice = VOICES.find(({ name, gender: own }) => name === word || own === gender)!
  return does(setVoice, { voiceId: voice.id })
}

export const deviceWishes: readonly Wish[] = [
  ...FOCUS.map(([words, action]): Wish => ({ heard: asking(words), lead: () => does(controlFocus, { action }) })),
  { heard: /专注|番茄|计时|倒数|陪我/, lead: startFocus },
  ...EITHER.map(([words, action]): Wish => ({
    heard: asking(words),
    lead: ({ earlier }) => (isAboutTimer(earlier) ? does(controlFocus, { action }) : does(controlAudio, { action })),
  })),
  ...PLAYER.map(([words, action]): Wish => ({ heard: asking(words), lead: () => does(controlAudio, { action }) })),
  { heard: speak('慢'), lead: () => does(setVoice, { rate: '慢一点' }) },
  { heard: speak('快'), lead: () => does(setVoice, { rate: '快一点' }) },
  {
    heard: asking(
      '(?:恢复|换成|用|调回|回到)?正常(?:的)?(?:语速|速度)(?:说话?)?|(?:说话|语速)(?:恢复|调回)?正常一?点?',
    ),
    lead: () => does(setVoice, { rate: '正常' }),
  },
  {
    heard: asking(
      `(?:把?(?:声音|音色))?(?:换|改|用|切换|变)(?:成|到|为|一?个)?[「“]?(${VOICE_WORDS})[」”]?[声生]?(?:的)?(?:声音|音色|嗓音|说话|朗读)?`,
    ),
    lead: changeVoice,
  },
  {
    heard: asking('(?:换|改)一?[个种下]?(?:[^，。]{1,4}的|其他|别的)?(?:声音|音色|嗓音)'),
    lead: () =>
      asks(
        '想换成哪个？',
        VOICES.map(({ name }) => `声音换成${name}`),
      ),
  },
  {
    heard: asking(
      '(?:用|说话)?的?是?(?:什么|哪个|哪种|谁的)(?:声音|音色|语速)|的?(?:声音|音色|语速)是?(?:什么|哪个|多少|多快)',
    ),
    // "什么声音？" may be about a noise.
    lead: ({ text }) => (/现在|用/.test(text) ? does(showVoice, {}) : undefined),
  },
]
