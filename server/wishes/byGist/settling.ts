/** What 小汐 does on the device, and how it looks and speaks. */
import { isTalk, nameIn } from '../../assistant/answerTo.ts'
import { VOICES } from '../../assistant/speech.ts'
import { nameColors, readColors } from '../../resources/themeColors.ts'
import { createWorkout, playSound } from '../../tools/calmTools.ts'
import { setVoice } from '../../tools/deviceTools.ts'
import { applyTheme } from '../../tools/lookTools.ts'
import { callUser, setManner, type Manner } from '../../tools/mannerTools.ts'
import { remember } from '../../tools/memoryTools.ts'
import type { CourseName } from '../../wellbeing/courses/courseCard.ts'
import { ALL_SOUNDS, practise, soundIn } from '../calmWishes.ts'
import { chooseVoice, keepStill, READ_ALOUD, startFor } from '../deviceWishes.ts'
import { EXAMPLES, HELP, USUAL, WHO } from '../honestWishes.ts'
import { BY_ITSELF, DAZZLES, paletteIn, wantedLook } from '../lookWishes.ts'
import { readMinutes } from '../readMinutes.ts'
import { VOLUME } from '../settingWishes.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { clausesOf } from './readPlan.ts'

/** 排队四小时 就拉了个 28 的: what is over is no timer. */
export const startTimer = ({ text }: Hearing): Reply | undefined =>
  /(?:分钟|小时|钟头)[^，,]{0,2}(?:就|才)(?![叫喊提歇])/.test(text) ||
  (/了|过/.test(text) &&
    !/[帮给陪]我|计时|番茄|专注|分钟|开始|来个|到点|到时间|[看盯掐]着|叫我|喊我|别[让吵]|^[^，,]{2,8}了[，,]/.test(
      text,
    ))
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
const OTHER_SOUND =
  /(?:听听?|放|来|有没有|有)(?:点|段|一?下|个)?(?!.{0,3}(?:[静舒轻柔慢]|助眠|放松))[^，,啥什么好]{2,5}的声/
export function play({ text }: Hearing): Reply {
  const sound = soundIn(text) ?? soundIn(text, '')
  if (!sound && OTHER_SOUND.test(text))
    return says(`这个声音我还没有。能放的声音${ALL_SOUNDS}`, ['放点雨声', '放点白噪音'])
  return {
    ...does(playSound, { sound: sound ?? '白噪音' }),
    said: readMinutes(text).minutes ? '\n\n它不会自己停，听够了说一声就好。' : undefined,
  }
}

const TOO_BRIGHT = /亮|刺|晃|眼|暗|黑|夜|深|瞎/
const TOO_GAY = /素|简单|淡|朴|花里胡哨|干净|清爽|白/

export function changeLook({ text }: Hearing): Reply | undefined {
  // 我换了绿色的主题
  if (/^我?(?:已经|刚)?[换改]了/.test(text)) return undefined
  if (/自动|自己[会能]?[换变]/.test(text)) return says(...BY_ITSELF)
  const wanted = wantedLook(text)
  const named = /[深暗黑]色|夜间|dark/i.test(wanted)
    ? 'dark'
    : paletteIn(wanted.replace(DAZZLES, '').replace(/dark/i, '暗'))
  // 颜色能换成蓝的不
  const color = !named && !/太|丑|腻/.test(wanted) && readColors(wanted).length ? nameColors(wanted) : ''
  if (color) return asks(`还没有${color}的主题，要做一个吗？`, [`做一个${color}的主题`, '不用了'])
  const gay = /喜庆|鲜艳|太素|单调|冷清|[活热]/.test(text) ? 'amber' : undefined
  const dim = /看[得不]清|压抑|太[暗黑闷]/.test(text) ? 'light' : undefined
  const theme = named ?? gay ?? dim ?? (TOO_BRIGHT.test(text) ? 'dark' : TOO_GAY.test(text) ? 'light' : undefined)
  return theme ? does(applyTheme, { theme }) : asks('想换成哪一种？', ['换成绿色的主题', '换成浅色', '换成深色'])
}

/** The voices as they are wished for: 太甜了 is none. */
const KINDS: readonly [RegExp, (typeof VOICES)[number]['id']][] = [
  [/男|叔|哥|爷|低沉|低一?点|浑厚|磁性/, 'nuannan'],
  [/(?<!太|有点)甜|活泼|可爱|年轻|小姑娘|清亮|元气/, 'huoponv'],
  [/女|姐|妹|阿姨|稳重|沉稳|成熟|知性/, 'zhixingnv'],
]

export function changeVoice({ text }: Hearing): Reply {
  if (/别出声|安静|静音|别[念读说发]|不要[念读出发]|打字就/.test(text)) return keepStill()
  if (/[念读](?:出来|给我|一?[下遍])/.test(text) && !/慢|快|柔|轻|声音/.test(text)) return says(READ_ALOUD)
  const voice = VOICES.find(({ name }) => text.includes(name))?.id ?? KINDS.find(([words]) => words.test(text))?.[1]
  if (voice) return does(setVoice, { voiceId: voice })
  if (/慢[着一]?[点些]|太快|跟不上|听不清/.test(text)) return does(setVoice, { rate: '慢一点' })
  if (/快|慢|磨叽|急/.test(text)) return does(setVoice, { rate: '快一点' })
  // 猪圈里吵，你说话声音大点
  if (!/换/.test(text) && /[大小响轻]一?[点些声]|[大小响轻]声|太[大小响轻吵]|听不见/.test(text)) return says(VOLUME)
  return chooseVoice()
}

const MANNERS: readonly [RegExp, Manner][] = [
  [/表情|emoji|颜文字|笑脸|符号/i, 'plain'],
  [/详细|多说|具体|仔细|展开/, 'detailed'],
  [/短|简|少|啰|罗嗦|废话|直接|一句|精炼|长篇|重点/, 'concise'],
  [/温柔|温和|温暖|凶|耐心|哄|鼓励|夸/, 'warm'],
  [/幽默|搞笑|逗|风趣|损|毒舌|皮/, 'humorous'],
  [/专业|正经|严肃|严厉|正式|稳重|嬉皮|卖萌|感叹号/, 'professional'],
]
/** What there is too much of. */
const DISLIKED = /(?:太|有点|别|不要|不用)(?:老|那么|这么|再)*(?:正经|严肃|正式|死板|冷|详细|具体|多说)/g
const OTHER_TONGUE = /粤语|白话|广东话|方言|普通话|(?:四川|东北|上海|河南|闽南|客家|家乡|陕西|湖南)话|英[语文]/
export const changeManner = ({ text }: Hearing): Reply =>
  OTHER_TONGUE.test(text)
    ? says('别的话我还说不来，只会普通话。你照家里的说法讲，我大半听得懂。')
    : does(setManner, {
        manner: MANNERS.find(([words]) => words.test(text.replace(DISLIKED, '')))?.[1] ?? 'lively',
      })

const CALLED =
  /(?:[叫喊称唤]呼?(?:(?:我|俺|额)(?:一声|做|为)?|名字[，,]?|(?=.{1,4}$))|管(?:我|俺)叫|(?:我|俺)(?:的?(?:小|网|英文|中文)?(?:名字?|昵称))?[叫是系]|[小网文]名(?:叫|是)?|名字?(?:就?[是写叫]|改[成为])|昵称(?:是|改[成为]|就用)?|本人|call me)[：:\s「“]*([^，,。！!?？\s」”]{1,12}?)(?:就[中成])?(?:[就行好可以吧了啦哈呀啊哦得吗]*)(?=$|[，,。！!?？\s」”])/i
/** What somebody tells of themselves beside the name. */
const OF_LIFE = /退休|\d岁|教了|[做搞干开].{1,8}的$|工作|上班|开了?.{1,6}店|住在|搬到|[读上].{1,4}[年级]/
/** 忘了自我介绍，顾南，做审计的: it stands alone. */
const IS_BARE = /^(?!.*[叫喊用客气绍改换你您的了是不我姓好])(?:[\p{Script=Han}]{2,4}|[A-Za-z]{2,12})$/u
const FAMILY = /[我俺]姓([一-龥])(?![名氏])/

export function takeName({ text }: Hearing): Reply | undefined {
  const names = [...text.matchAll(new RegExp(CALLED, 'g'))].filter(
    ([, each = '']) => !/什么|啥|您|做|^[就这那行好]|^我/.test(each),
  )
  // 叫我队长！我是少先队大队长
  const asked = names.filter(([all]) => /^[叫喊称唤]呼?[我俺额]/.test(all)).at(-1) ?? names.at(-1)
  const name =
    asked?.[1] ??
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

/** 你会打麻将吗 asks for one thing, 你会什么 for all. */
const ASKS_ONE = /[会能可][^，,。]{2,}[吗不么没?？]|能不能|可不可以|会不会/
const ASKS_ALL = /什么|啥|哪|干嘛|功能|怎么用|用法|用处|本[事领]|帮助/
const CAN =
  /记|提醒|待办|账|日记|目标|习惯|打卡|冥想|专注|计时|声|雨|主题|颜色|搜|找(?!对象|工作|个?人)|闹钟|安排|计划|叫我|喊我/

export function tellAbilities({ text }: Hearing): Reply | undefined {
  const honest = tellHonestly(text)
  if (honest) return honest
  if (/你叫什么|你是谁|不一样|区别/.test(text)) return says(WHO)
  if (isTalk(text)) return undefined
  const isUnable = ASKS_ONE.test(text) && !ASKS_ALL.test(text) && !CAN.test(text)
  return { said: isUnable ? `这个我还不会。${HELP}` : HELP, question: '试试看：', choices: EXAMPLES }
}
export function tellHonestly(text: string): Reply | undefined {
  const [, said, choices] = USUAL.find(([about]) => about.test(text)) ?? []
  return said ? says(said, choices) : undefined
}
