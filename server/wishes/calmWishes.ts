/** 推荐一段睡前冥想 · 来一套肩颈放松 · 放点雨声 */
import { isLow } from '../assistant/answerTo.ts'
import { createWorkout, playSound, recommendPractice, SOUND_NAMES, type SoundName } from '../tools/calmTools.ts'
import type { CourseName } from '../wellbeing/courses/courseCard.ts'
import { asking, SOME } from './asking.ts'
import { readMinutes } from './readMinutes.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const BEGIN = `(?:有没有|有什么能|有|推荐|来|做|练|听|放|开始|带我|陪我|教我|安排)${SOME}`
/** "冥想" may be the habit that 小汐 has just asked for. */
const isName = ({ isAnswer, text }: Hearing) => isAnswer && !new RegExp(BEGIN).test(text)

const LENGTH = '(?:(?:\\d{1,2}|[一二两三五十]{1,3})个?(?:分钟?|小时)|半个?小时)?'
const PRACTICE = '(?:睡前放松|冥想|正念|静坐|打坐|身体扫描|呼吸练习|呼吸法|深呼吸|呼吸)(?:练习|课程|音频|引导)?'

/** Alone it may be what was done: 运动，出了一身汗 */
const ALONE = '(?![，,。！!])'

const ASK_SOUND = '睡不着就先躺着，不用急。要听点什么吗？'

/** A body scan comes in these lengths. */
const SCANS = [5, 10, 15]

/**
 * Words of breathing or calming are tested first, so 睡前放松 leads to breathing although it speaks of
 * sleep, while 睡前冥想 goes on to the body scan.
 */
export function practise(text: string): Reply {
  // 躺了一个钟头了，带我放松
  const { minutes } = readMinutes(text.replace(/了[^，,了]{1,6}(?:分钟|小时|钟头)/g, ''))
  // Minutes are capped at 60 here; a missing number stays undefined.
  if (/呼吸|放松|缓|静静|[平冷]静/.test(text))
    return does(recommendPractice, {
      practice: /方形|方块|盒式|箱式|四拍/.test(text) ? 'box_breathing' : 'breathing',
      minutes: minutes && Math.min(minutes, 60),
    })
  const isForBed = /睡|眠|躺|晚安|扫描/.test(text)
  // No minutes count as 0, so plain 冥想 leads to sitting, as does anything up to 3 minutes. 冥想10分钟
  // goes on to a body scan of 10, and words of sleep lead there whatever the length.
  if (!isForBed && (minutes ?? 0) <= 3) return does(recommendPractice, { practice: 'sitting' })
  // For 12 minutes the distances to 5, 10 and 15 are 7, 2 and 3, so 10 is taken. The spread copies
  // SCANS, since sort would reorder the shared list. With 0 or no minutes, near is falsy and no
  // length is passed.
  const near = minutes && [...SCANS].sort((a, b) => Math.abs(a - minutes) - Math.abs(b - minutes))[0]
  return does(recommendPractice, { practice: 'body_scan', minutes: near || undefined })
}

/**
 * The first row that fits wins, so the narrower words must stand above the wider: 大雨 and 雷雨 come
 * before 雨, which would match them too.
 */
const SOUNDS: readonly [words: string, sound: SoundName][] = [
  ['大雨|暴雨', '大雨'],
  ['打雷|雷雨|雷', '雷声'],
  ['下雨|细雨|小雨|雨', '雨声'],
  ['海浪|浪花|大海|海', '海浪声'],
  ['溪水|流水|小溪|溪流|河水|小河|水(?=的?声)', '溪水声'],
  ['篝火|柴火|烧柴|壁炉|炉火|烧火|烤火', '篝火声'],
  ['风|风吹', '风声'],
  ['鸟叫|鸟鸣|小鸟|鸟|雀', '鸟叫声'],
  ['虫鸣|虫叫|蟋蟀|蛐蛐|虫', '虫鸣声'],
  ['猫咪?打?呼噜|小猫打?呼噜|猫咪?', '猫咪呼噜声'],
  ['咖啡馆|咖啡厅|咖啡店', '咖啡馆的声音'],
  ['白噪|噪|背景|助眠|哄睡|催眠|大自然|自然', '白噪音'],
]
const SONGS =
  '[儿老情]?歌曲?|音乐|曲子?|lo-?fi|jazz|爵士|[钢古提]琴|古筝|二胡|笛子|吉他|古典|民谣|摇滚|说唱|电音|[京越豫沪川昆粤]剧|秦腔|黄梅戏|戏曲?|相声|评书|二人转|佛经|大悲咒'
export const IS_SONG = new RegExp(SONGS, 'i')
const VOICED = '(?:的?声音?|的?音效?|音乐)'
const NAMED = `(?:${SOUNDS.map(([words]) => words).join('|')})`
const ANY_SOUND = `(?:${NAMED}${VOICED}|(?:助眠|哄睡|催眠)的)`
/**
 * By default a word for sound must directly follow the name. An empty voiced accepts the bare name
 * anywhere in the text.
 */
export const soundIn = (text: string, voiced = VOICED) =>
  SOUNDS.find(([words]) => new RegExp(`(?:${words})${voiced}`).test(text))?.[1]

export const ALL_SOUNDS = `有${SOUND_NAMES.join('、')}。`
/** What is near to the music that was wished for. */
const INSTEAD: readonly [RegExp, readonly string[]][] = [
  [/睡|困|躺|夜|助眠/, ['放点雨声', '放点海浪声', '放点篝火声']],
  [/学|写|看书|工作|加班|背/, ['放点咖啡馆的声音', '放点雨声', '放点白噪音']],
]
/** 放点轻音乐: any calm sound will do for now. */
const IS_CALM = /(?:轻|柔|舒缓|安静|放松|助眠|平静)[^，,。]{0,6}(?:音乐|曲子?)/
/** 放点轻音乐，二十分钟后关掉 */
const NAMES_SPAN = /放到[^，,。]{1,5}点|分钟|小时|钟头|(?<!我)自[己动][^，,。]{0,3}[停关]|定时/
export const STAYS_ON = '它不会自己停，听够了说一声就好。'
/**
 * Calm music is answered by playing something at once: 睡前放点轻音乐 gets 雨声 because of 睡, others 溪水声.
 * Any other music plays nothing and only offers choices, picked by what the user is doing.
 */
export const noSongs = (text: string): Reply =>
  IS_CALM.test(text)
    ? {
        ...does(playSound, { sound: /睡|困|躺|眯|夜/.test(text) ? '雨声' : '溪水声' }),
        said: `\n\n音乐我还放不了，先拿这个垫一垫。${NAMES_SPAN.test(text) ? STAYS_ON : ''}`,
      }
    : {
        said: '歌和音乐我还放不了。',
        question: '换成这些听听？',
        choices: INSTEAD.find(([when]) => when.test(text))?.[1] ?? ['放点溪水声', '放点鸟叫声', '放点雨声'],
      }
const TO_SLEEP = '(?:(?:给我)?听听|哄睡|(?:陪我|哄.{1,4})睡觉?)?'

/** 放半小时就行: it goes on until somebody stops it, so that a reminder is offered. */
export function playFor(sound: SoundName, text: string): Reply {
  const playing = does(playSound, { sound })
  // Without a span named there is nothing to remind of. With one, the sound starts all the same,
  // and the rest only adds the question or, if no minutes could be read, the word that it won't
  // stop by itself.
  if (!NAMES_SPAN.test(text)) return playing
  const { minutes } = readMinutes(text)
  return minutes
    ? {
        ...playing,
        question: `它不会自己停，${minutes} 分钟后提醒你关吗？`,
        choices: [`${minutes}分钟后提醒我关掉${sound}`, '不用了'],
      }
    : { ...playing, said: `\n\n${STAYS_ON}` }
}
/**
 * No sound gives no reply. The empty default names no span, so such a call never offers a
 * reminder.
 */
const play = (sound: SoundName | undefined, text = '') => sound && playFor(sound, text)

/** 有没有能让人睡踏实点的 · 来段能让我静下来的 */
const TO_CALM =
  /(?:有没有|有啥|有什么|来[一点段个]*|给我|想要)[^，,。]{0,6}(?:让|帮|能)[^，,。]{0,6}(?:静|放松|缓|踏实|好睡|入睡|睡[着好得])[^，,。]{0,6}(?:$|[，,。?？])|有没有[^，,。]{0,4}(?:舒缓|缓解|拉伸)[^，,。]{0,4}(?:$|[，,。?？])|(?:做点?什么|怎么|咋|啥)[^，,。]{0,3}能?[^，,。]{0,3}(?:放松|静下来|缓一缓)/
/** 走了一天路，脚疼，有没有能缓缓的 */
const ACHES = /[肩颈脖腰背腿脚膝][^，,]{0,4}[酸疼痛麻肿胀僵]/
/**
 * The first row that fits wins. 腿酸，拉伸一下 gives legs, as that row stands above 拉伸, which alone gives
 * back. The broad words of body come last, or 运动 would hide an aching part named beside it.
 */
const PARTS: readonly [RegExp, CourseName][] = [
  [/出[^，,]{0,2}汗|减肥|燃脂|有氧/, 'body'],
  [/肩|颈|脖|(?<!指)头/, 'neck'],
  [/腰|背|臀|屁股/, 'back'],
  [/腿|脚|膝[^，,]{0,4}[酸疼痛]|跑完|站了|走了/, 'legs'],
  [/拉伸|坐了/, 'back'],
  [/胸|手臂|胳膊|上半身|核心|运动|锻炼|健身|全身|练|跳|蹦|汗|减|肚子|腹|有氧|燃脂|心肺|热身|动一?动|活动/, 'body'],
]
/**
 * A clause that matches tells of exercise already done, and moveABit drops it before it looks for
 * a part.
 */
const ENOUGH = /够了|昨[天晚][^，,]*[练跑蹲跳]|[练跑蹲跳][^，,]{0,3}[过完]了/
const OTHER_PARTS = /胸|眼(?:保健|睛|部)|广播体操|八段锦|太极|体操|普拉提|广场舞|胳膊|手臂|手腕|手指|跑步机|瑜伽|哑铃/
/** 腰疼，带我拉伸一下 · 来个不蹦的，十分钟 */
export function moveABit({ text }: Pick<Hearing, 'text'>): Reply {
  // 腿是蹲够了，来一组练胸的吧
  const wanted = text
    .split(/[，,。！!；;\s]+/)
    .filter((clause) => !ENOUGH.test(clause))
    .join('，')
  // Sought in wanted, not in text: of 腿是蹲够了，来一组练胸的吧 the first clause is gone, so 胸 gives body and
  // not legs. If nothing fits, part is undefined, and the workout is made without one unless the
  // text speaks of bedtime or lying down.
  const part = PARTS.find(([words]) => words.test(wanted))?.[1]
  // 睡前来一段放松的
  if (!part && /睡前|躺/.test(text)) return practise(text)
  return {
    ...does(createWorkout, { part }),
    said: OTHER_PARTS.test(text) ? '\n\n专练这个的我还不会编，先这样活动活动。' : undefined,
  }
}
/**
 * Ties a short follow-up such as 短一点的 to a practice offered just before; after any other question
 * that wish gives no reply.
 */
const IS_PRACTICE = /准备好了就点开始。$/

/**
 * A match of heard is not yet a reply: several leads look at the question, the answers or what was
 * said earlier, and return undefined when the words don't belong here.
 */
export const calmWishes: readonly Wish[] = [
  {
    // 太长了，短一点的
    heard: /^[^，,]{0,6}[，,]?(?:有没有|来个|换个|要)?[^，,]{0,3}(短|长|别的|换一个)[^，,]{0,4}$/,
    // 长 gives the body scan and 短 gives sitting. 换一个 gives sitting after a breathing practice and
    // breathing after others, so the kind does change. In 太长了，短一点的 the tail of the pattern admits
    // no comma, so how is 短 and not the 长 before it.
    lead: ({ question }, [, how]) =>
      IS_PRACTICE.test(question)
        ? does(recommendPractice, {
            practice: how === '长' ? 'body_scan' : question.includes('呼吸') || how === '短' ? 'sitting' : 'breathing',
          })
        : undefined,
  },
  {
    heard: asking(
      `(?:${BEGIN}[^了过没不]{0,10}?|睡前|助眠)${PRACTICE}${SOME}${LENGTH}|${PRACTICE}${SOME}${LENGTH}${ALONE}|放松(?:一下|一会儿?|放松)|静一静|[带陪]我(?:缓一?缓|静静|平静一?下?|冷静一?下?|放松)|休息(?:一下|一会儿?)`,
    ),
    // Here isName gives way to a question just asked: 冥想 alone is then its answer, while 来一段冥想
    // still starts a practice.
    lead: (hearing) => (isName(hearing) ? undefined : practise(hearing.text)),
  },
  {
    // 我很焦虑，帮帮我
    heard:
      /^[^，,。]{0,6}(?:焦虑|紧张|心慌|发慌|喘不上气|静不下来)[^，,。]{0,4}[，,]?(?:你|快)?(?:帮帮|救救|怎么办|咋办)[^，,。]{0,3}$/,
    // The added 放松 steers practise into its breathing branch. Without it, 我很焦虑，帮帮我 has no word of
    // breathing, sleep or minutes and would end at sitting.
    lead: ({ text }) => practise(`${text}，放松`),
  },
  {
    // 有没有适合老年人的运动，坐着的
    heard:
      /^(?!.*(?:课|班|鞋|服|裤|场|记录))[^，,。]{0,6}有(?:没有|什么|啥)[^，,。]{0,10}(?:运动|动作|锻炼|[做练]的操|体操)(?:[，,][^，,。]{0,10})?[?？。]*$/,
    lead: ({ words }) => moveABit({ text: words }),
  },
  { heard: TO_CALM, lead: ({ text }) => (ACHES.test(text) ? moveABit({ text }) : practise(text)) },
  {
    // 随便放点啥，写报告呢
    heard:
      /^(?:你|给我|帮我|随便|来|就|[，,])*[放播]点?(?:什么|啥|东西|声音?|响动)(?:都行|听听|吧)*(?:[，,][^，,。]{0,12})?$/,
    // The first argument looks for work or study, so 写报告 brings 白噪音; the text is passed on as
    // well, so that a span named in it still gets its reminder.
    lead: ({ text }) => playFor(/写|学|工作|看书|背|加班/.test(text) ? '白噪音' : '溪水声', text),
  },
  {
    // 太吵了，换个轻的
    heard: /^[^，,。]{0,8}[，,]?(?:换(?:一?[个种]|别的)|有没有(?:新|别|其他)的)[^，,。]{0,4}[吧。!！]*$/,
    // Only while the last question says that a sound is playing does 换个轻的 mean another sound.
    lead: ({ question }) =>
      /来了，会一直放着/.test(question) ? asks('想听哪一种？', ['放点雨声', '放点溪水声', '放点海浪声']) : undefined,
  },
  {
    // 放一个小时就停，行不
    heard:
      /^[^，,。]{0,4}(?:放|播|听)[^，,。]{0,4}(?:分钟|小时|钟头)[^，,。]{0,3}(?:自动|自己)?[就再]?(?:停|关)|^[^，,。]{0,6}(?:自己|自动|到点)会?不?会?(?:停|关)掉?(?:吗|不|么|嘛)[?？]*$|^[^，,。]{0,4}[放播]到我?[^，,。]{0,2}睡着/,
    lead: () => says('声音不会自己停，听够了说一声「别放了」就好。'),
  },
  {
    // 能放周杰伦吗
    heard:
      /^你?(?:能不能|能|可以|会)播?放(?![^，,]*(?:[里进到在假这那声点雨水风噪下]|待办|日程))[^，,]{2,8}[吗不么嘛][?？]*$/,
    lead: ({ text }) => noSongs(text),
  },
  {
    heard: asking(
      '(?:今晚|今天|晚上|又|还是|有点|有些|一直|老是)*(?:睡不着|失眠|睡不着觉|想睡觉?[，,]?(?:但是?|可是?)?脑子(?:一直|老是|总是|还|就是)?(?:停不下来|转个?不停|静不下来))(?:了|怎么办)?',
    ),
    // Whoever has just told of something sad, or has been asked already, wants no more than a word.
    lead: ({ answers, earlier }) =>
      isLow(earlier) || answers.some((said) => said.endsWith(ASK_SOUND))
        ? undefined
        : asks(ASK_SOUND, ['来一段睡前冥想', '放点雨声']),
  },
  {
    heard: asking(
      `(?:给[^，。]{1,4})?(?:播放|放|来|听|[搞弄整](?=[点个段])|打开|开|换成?|改成?)${SOME}${ANY_SOUND}${TO_SLEEP}|${ANY_SOUND}${TO_SLEEP}${ALONE}|听${SOME}${NAMED}|有没有[^，。]{0,8}?${ANY_SOUND}|${NAMED}[^，。]{0,4}的?声?音?有没有`,
    ),
    // A name with a word for sound goes before a bare one. 下雨天想听海浪声 gives 海浪声 in the first search,
    // whereas the bare search alone would stop at the higher row of 雨.
    lead: ({ text, words }) => play(soundIn(text) ?? soundIn(text, ''), words),
  },
  {
    // 把雨声关了，换海浪
    heard: asking(`(?:换|改|切换?)[成到个]?(${NAMED})(?:声音?|的|那种)*`),
    // 换海浪 is clear by itself, but 换背景 counts as a sound only if 声, 听 or 噪音 is in these words or in
    // the first three of earlier. The name was caught without its voice, so 声 is added for soundIn
    // to find it.
    lead: ({ words, earlier }, [, name = '']) =>
      /^(?:篝火|海浪|溪水|鸟叫|虫鸣)/.test(name) || /声|听|噪音/.test([words, ...earlier.slice(0, 3)].join(''))
        ? play(soundIn(`${name}声`))
        : undefined,
  },
  {
    heard: asking(
      '(?:都|还)*(?:有|能放|可以放|能听|可以听|会放)(?:什么|哪些|啥|哪几种)(?:别的|其他|好听的?|助眠的?)?(?:声音|白噪音|音效|音乐|歌曲?)(?:可以|能)?(?:听|放|选)?',
    ),
    lead: () => says(ALL_SOUNDS, ['放点雨声', '放点海浪声', '放点白噪音']),
  },
  {
    heard: asking(
      `(?:播放|放|来|听|唱)${SOME}[^，。]{0,12}?(?:${SONGS})(?:听听)?|有(?:没有|什么|啥)?[^，。]{0,4}(?:${SONGS})(?:可以|能)?[放听]?|播放.{1,12}|(?:放|来|听|唱)一?首.{1,10}`,
    ),
    lead: ({ text }) => noSongs(text),
  },
]
