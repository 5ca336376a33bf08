import { isTalk, nameIn } from '../../assistant/answerTo.ts'
/** What 小汐 does on the device, and how it looks and speaks. */
import { VOICES } from '../../assistant/speech.ts'
import { readColors } from '../../resources/themeColors.ts'
import { createWorkout, playSound } from '../../tools/calmTools.ts'
import { controlAudio, setVoice } from '../../tools/deviceTools.ts'
import { applyTheme } from '../../tools/lookTools.ts'
import { callUser, setManner, type Manner } from '../../tools/mannerTools.ts'
import { remember } from '../../tools/memoryTools.ts'
import type { CourseName } from '../../wellbeing/courses/courseCard.ts'
import { ALL_SOUNDS, practise, soundIn } from '../calmWishes.ts'
import { startFor } from '../deviceWishes.ts'
import { EXAMPLES, HELP, USUAL } from '../honestWishes.ts'
import { paletteIn } from '../lookWishes.ts'
import { readMinutes } from '../readMinutes.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { clausesOf } from './readPlan.ts'

/** 排队四小时 就拉了个 28 的: what is over is no timer. */
export const startTimer = ({ text }: Hearing): Reply | undefined =>
  /了|过/.test(text) &&
  !/[帮给陪]我|计时|番茄|专注|分钟|开始|来个|[看盯掐]着|叫我|喊我|别[让吵]|^[^，,]{2,8}了[，,]/.test(text)
    ? undefined
    : startFor(readMinutes(text).minutes)
export const calmDown = ({ text }: Hearing): Reply => practise(text)
/** 腰疼，带我拉伸一下 · 来个不蹦的，十分钟 */
const PARTS: readonly [RegExp, CourseName][] = [
  [/肩|颈|脖|头/, 'neck'],
  [/腰|背|臀|屁股|腿|拉伸|坐了|站了/, 'back'],
  [/运动|锻炼|健身|全身|练|跳|蹦|汗|减|肚子|腹|有氧|动一?动|活动/, 'body'],
]
const OTHER_PARTS = /胳膊|手臂|跑步机|瑜伽|哑铃/
export const moveABit = ({ text }: Hearing): Reply => ({
  ...does(createWorkout, { part: PARTS.find(([words]) => words.test(text))?.[1] }),
  said: OTHER_PARTS.test(text) ? '\n\n专练这个的我还不会编，先这样活动活动。' : undefined,
})
/** 想听听火车的声音 */
const OTHER_SOUND = /(?:听听?|放|来)(?:点|段|一?下|个)?[^，,啥什么好]{2,5}的声/
export function play({ text }: Hearing): Reply {
  const sound = soundIn(text) ?? soundIn(text, '')
  if (!sound && OTHER_SOUND.test(text))
    return says(`这个声音我还没有。能放的声音${ALL_SOUNDS}`, ['放点雨声', '放点白噪音'])
  return {
    ...does(playSound, { sound: sound ?? '白噪音' }),
    said: readMinutes(text).minutes ? '\n\n它不会自己停，听够了说一声就好。' : undefined,
  }
}

const DAZZLES = /白底|[太好这么那]*[亮白][晃屏瞎花][晃晃的]*|[太好这么那]+[亮白]|晚上|半夜|白屏/g
const TOO_BRIGHT = /亮|刺|晃|眼|暗|黑|夜|深|瞎/
const TOO_GAY = /素|简单|淡|朴|花里胡哨|干净|清爽|白/

export function changeLook({ text }: Hearing): Reply | undefined {
  // 我换了绿色的主题
  if (/^我?(?:已经|刚)?[换改]了/.test(text)) return undefined
  const named = /[深暗黑]色|夜间|dark/i.test(text)
    ? 'dark'
    : paletteIn(text.replace(DAZZLES, '').replace(/dark/i, '暗'))
  // 想要蓝色的
  const [color] = (!named && !/太/.test(text) && /(?!颜)[一-龥]色/.exec(text)) || []
  if (color && readColors(color).length)
    return asks(`还没有${color}的主题，要做一个吗？`, [`做一个${color}的主题`, '不用了'])
  const gay = /喜庆|鲜艳|太素|单调/.test(text) ? 'amber' : undefined
  const theme = named ?? gay ?? (TOO_BRIGHT.test(text) ? 'dark' : TOO_GAY.test(text) ? 'light' : undefined)
  return theme ? does(applyTheme, { theme }) : asks('想换成哪一种？', ['换成绿色的主题', '换成浅色', '换成深色'])
}

export function changeVoice({ text }: Hearing): Reply {
  if (/别出声|安静|静音|别[念读说]|不要[念读出]|打字就/.test(text)) return does(controlAudio, { action: 'stop' })
  // 开车看不了字，你念给我听
  if (/[念读](?:出来|给我|一?[下遍])/.test(text) && !/慢|快|柔|轻|声音/.test(text))
    return says('点一下我说的话，下面的小喇叭会念给你听。想直接说话，可以[打电话](/call)给我。')
  const voice =
    VOICES.find(({ name }) => text.includes(name)) ??
    VOICES.find(
      ({ gender }) => gender === (/男|叔|哥|爷/.test(text) ? 'male' : /女|姐|妹|甜/.test(text) ? 'female' : ''),
    )
  if (voice) return does(setVoice, { voiceId: voice.id })
  if (/慢[着一]?[点些]|太快|跟不上|听不清/.test(text)) return does(setVoice, { rate: '慢一点' })
  if (/快|慢|磨叽|急/.test(text)) return does(setVoice, { rate: '快一点' })
  return asks(
    '想换成哪个？',
    VOICES.map(({ name }) => `声音换成${name}`),
  )
}

const MANNERS: readonly [RegExp, Manner][] = [
  [/表情|emoji|颜文字/i, 'plain'],
  [/短|简|少|啰|罗嗦|废话|直接|一句|精炼|长篇|重点/, 'concise'],
  [/详细|多说|具体|仔细|展开/, 'detailed'],
  [/温柔|温和|温暖|凶|耐心|哄|鼓励|夸/, 'warm'],
  [/幽默|搞笑|逗|风趣|损|毒舌|皮/, 'humorous'],
  [/专业|正经|严肃|正式|稳重|嬉皮|卖萌/, 'professional'],
]
export const changeManner = ({ text }: Hearing): Reply =>
  does(setManner, {
    manner:
      MANNERS.find(([words]) => words.test(text.replace(/(?:太|有点)(?:正经|严肃|正式|死板|冷)/g, '')))?.[1] ??
      'lively',
  })

const CALLED =
  /(?:[叫喊称唤]呼?(?:(?:我|俺|额)(?:一声|做|为)?|名字[，,]?|(?=.{1,4}$))|管(?:我|俺)叫|(?:我|俺)(?:的?(?:小|网|英文|中文)?(?:名字?|昵称))?[叫是系]|[小网文]名(?:叫|是)?|名字?(?:就?[是写叫]|改[成为])|昵称(?:是|改[成为]|就用)?|本人|call me)[：:\s「“]*([^，,。！!?？\s」”]{1,12}?)(?:[就行好可以吧了啦哈呀啊哦得吗]*)(?=$|[，,。！!?？\s」”])/i
/** What somebody tells of themselves beside the name. */
const OF_LIFE = /退休|\d岁|教了|[做搞干开].{1,8}的$|工作|上班|开了?.{1,6}店|住在|搬到|[读上].{1,4}[年级]/
/** 忘了自我介绍，顾南，做审计的: it stands alone. */
const IS_BARE = /^(?!.*[叫喊用客气绍改换你您的了是不我姓好])(?:[\p{Script=Han}]{2,4}|[A-Za-z]{2,12})$/u
const FAMILY = /[我俺]姓([一-龥])(?![名氏])/

export function takeName({ text }: Hearing): Reply | undefined {
  const name =
    [...text.matchAll(new RegExp(CALLED, 'g'))]
      .map(([, each = '']) => each)
      .filter((each) => !/什么|啥|您|做|^[就这那行好]|^我/.test(each))
      .at(-1) ??
    nameIn(text) ??
    (/姓/.test(text) && clausesOf(text).length < 2 ? undefined : clausesOf(text).find((each) => IS_BARE.test(each)))
  const [, family] = FAMILY.exec(text) ?? []
  // 我姓周，教了三十几年语文，叫我周老师
  const facts = clausesOf(text).filter((each) => OF_LIFE.test(each))
  if (name)
    return {
      deeds: [
        ...does(callUser, { name }).deeds!,
        ...(facts.length ? does(remember, { content: facts.join('，') }).deeds! : []),
      ],
    }
  const known = facts.length ? does(remember, { content: facts.join('，') }) : {}
  return family
    ? { ...known, ...asks('你好呀，很高兴认识你。想让我怎么叫你？', [`叫我老${family}`, `叫我小${family}`]) }
    : undefined
}

export const tellAbilities = ({ text }: Hearing): Reply | undefined =>
  isTalk(text) ? undefined : { said: HELP, question: '试试看：', choices: EXAMPLES }
export function tellHonestly({ text }: Hearing): Reply | undefined {
  const [, said, choices] = USUAL.find(([about]) => about.test(text)) ?? []
  return said ? says(said, choices) : undefined
}
