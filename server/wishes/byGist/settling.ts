/** What 小汐 does on the device, and how it looks and speaks. */
import { findAssistantPages } from '../../../src/core/pages/assistantPages.ts'
import { ASK_NAME, isTalk, nameIn } from '../../assistant/answerTo.ts'
import { VOICES } from '../../assistant/speech.ts'
import { nameColors, readColors } from '../../resources/themeColors.ts'
import { playSound } from '../../tools/calmTools.ts'
import { controlAudio, setVoice } from '../../tools/deviceTools.ts'
import { applyTheme, restoreLook } from '../../tools/lookTools.ts'
import { callUser, setManner, type Manner } from '../../tools/mannerTools.ts'
import { remember } from '../../tools/memoryTools.ts'
import { aboutApp } from '../aboutApp.ts'
import { ALL_SOUNDS, STAYS_ON, IS_SONG, noSongs, playFor, practise, soundIn } from '../calmWishes.ts'
import { chooseVoice, keepStill, READ_ALOUD, startFor } from '../deviceWishes.ts'
import { EXAMPLES, HELP, ONLY_MANDARIN, OTHER_TONGUE, USUAL, WHO } from '../honestWishes.ts'
import { ASK_LOOK, BY_ITSELF, DAZZLES, LOOKS, MOVES, paletteIn, STILL, wantedLook } from '../lookWishes.ts'
import { readMinutes } from '../readMinutes.ts'
import { aboutLetters, VOLUME } from '../settingWishes.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { clausesOf } from './readPlan.ts'

/** 排队四小时 就拉了个 28 的: what is over is no timer. */
export const startTimer = ({ text }: Hearing): Reply | undefined =>
  // 老板给我四十分钟改方案
  /(?:老[板师]|领导|客户|[他她们])[给让叫]我|小时都|分钟都/.test(text) ||
  // 帮我改一下，是五十分钟
  (/改(?:一?下|成)/.test(text) && !/计时|番茄|专注|倒/.test(text)) ||
  /(?:分钟|小时|钟头)[^，,]{0,2}(?:就|才)(?![叫喊提歇])/.test(text) ||
  (/了|过/.test(text) &&
    !/[帮给陪]我|计时|番茄|专注|分钟|开始|来个|到点|到时间|[看盯掐]着|叫我|喊我|别[让吵]|^[^，,]{2,8}了[，,]/.test(
      text,
    ))
    ? undefined
    : startFor(readMinutes(text).minutes)
export const calmDown = ({ text }: Hearing): Reply => practise(text)
/** 想听听火车的声音 */
const OTHER_SOUND =
  /(?:听听?|放|来|有没有|有)(?:点|段|一?下|个)?(?!.{0,3}(?:[静舒轻柔慢睡安]|助眠|放松|好听))[^，,啥什么好]{2,5}(?:的声|声(?!音))|有没有那种(?!.*(?:静|轻|柔|舒|睡))/
/**
 * The opening lookahead refuses any text that also holds 换, 自己 or 自动, a question word, or a span
 * of time shortly before 停 or 关. So 三十分钟后关 isn't taken for an order to stop now.
 */
const STOPS =
  /^(?!.*(?:换|自[己动]|(?:分钟|小时|钟头)[^，,]{0,3}[停关]|吗|怎么|为什么)).*(?:[停关](?:掉|了|上|一?下)?(?:吧|$|[，,。])|(?:别|不要|不用)再?[放播响]|不听了)/
/** 雨声有点吵，换个小河的 */
const ENOUGH = /^[^，,。]*(?:吵|太|腻|够了|不好听|不想听|不要)[^，,。]*[，,。]/
/**
 * Goes from the narrowest wish to the widest: stop, volume, songs, a sound that isn't there,
 * another sound, noise from outside, and playing last. The later patterns are loose, so moving one
 * up would swallow wishes meant for its neighbours.
 */
export function play({ text: told }: Hearing): Reply {
  // Cuts away the sound that is being refused, so that it isn't the one found below. 雨声有点吵，换个小河的
  // loses its first clause, then 换个 shrinks to 换, which leaves 换小河的. The 换 must stay, since both
  // STOPS and the question about another sound look for it.
  const text = told.replace(ENOUGH, '').replace(/^.*换[成个到]/, '换')
  // 音乐停了吧，要睡了
  if (STOPS.test(text)) return does(controlAudio, { action: 'stop' })
  // 把刚才那个雨声放大点
  if (/(?:放|调|开|弄)[大小响轻高低]一?[点些](?!的)/.test(text)) return says(VOLUME)
  // Looked up before the song check, because a text that names a sound is to be played even when
  // it also has a word that IS_SONG knows.
  const voiced = soundIn(text)
  // 下雨了，想听点钢琴
  if (!voiced && IS_SONG.test(text)) return noSongs(text)
  // The second search runs only if the first found nothing, and only after songs had their turn.
  const sound = voiced ?? soundIn(text, '')
  if (!sound && OTHER_SOUND.test(text))
    return says(`这个声音我还没有。能放的声音${ALL_SOUNDS}`, ['放点雨声', '放点白噪音'])
  // 换一个，这个不好听
  if (!sound && /换/.test(text)) return asks('想听哪一种？', ['放点雨声', '放点溪水声', '放点海浪声'])
  // 隔壁装修声音太大
  if (!sound && /吵|声音?太|太响/.test(text) && !/放|听|来|有没有|盖|想|要/.test(text))
    return { ...asks('要放点白噪音盖一盖吗？', ['放点白噪音', '不用了']), wanted: does(playSound, { sound: '白噪音' }) }
  // With no sound recognised and no earlier answer, white noise is what plays. The text goes along
  // too.
  return playFor(sound ?? '白噪音', text)
}

/**
 * Words of glare and words of darkness or night both lead to the dark theme here. They are only
 * asked when no theme, mood or trouble with reading was found.
 */
const TOO_BRIGHT = /亮|刺|晃|眼|暗|黑|夜|深|瞎/
const TOO_GAY = /素|简单|淡|朴|花里胡哨|干净|清爽|白/

/**
 * Two forms of the wish are in use. The check for going back reads `told`, because the first
 * replacement would turn 颜色换回去吧，还是以前的好 into 以前的好 and lose the 还是 it may need. Undefined comes back
 * only for a change that is told as already made.
 */
export function changeLook({ text: told }: Hearing): Reply | undefined {
  // 有没有绿一点的颜色，还是蓝的好了
  const text = told.replace(/^.*[，,。]还是(?=.{0,6}的)/, '')
  // 颜色换回去吧，还是以前的好
  if (/[换变改]回[去来]|还是(?:以前|原来|之前)的/.test(told)) return does(restoreLook, {})
  // 我换了绿色的主题
  if (/^我?(?:已经|刚)?[换改]了/.test(text)) return undefined
  if (/自动|自己[会能]?[换变]/.test(text)) return says(...BY_ITSELF)
  if (MOVES.test(text)) return says(STILL)
  if (/字体|字形|[宋楷黑仿]体/.test(text)) return says(aboutLetters(text))
  // 这个紫色我不喜欢
  if (/^[^，,。]*(?:不喜欢|不好看|太丑|看腻)[^，,。]*$/.test(text)) return asks(ASK_LOOK, LOOKS)
  // 屏幕太黑了我看不见字
  if (/太[暗黑深闷]|[暗黑][^，,]{0,6}看不/.test(text) && !/换成?[^，,]*[暗黑深]/.test(text))
    return does(applyTheme, { theme: 'light' })
  const wanted = wantedLook(text)
  // A plain word for dark settles it without a look at the palettes.
  const named = /[深暗黑]色|夜间|dark/i.test(wanted)
    ? 'dark'
    : paletteIn(wanted.replace(DAZZLES, '').replace(/dark/i, '暗'))
  // 颜色能换成蓝的不
  const color = !named && !/太|丑|腻/.test(wanted) && readColors(wanted).length ? nameColors(wanted) : ''
  // Stands before the moods, so that a colour somebody named isn't passed over for crimson or
  // amber just because 喜庆 or 热 is in the text too.
  if (color) return asks(`还没有${color}的主题，要做一个吗？`, [`做一个${color}的主题`, '不用了'])
  const gay = /喜庆|过[年节]|新年|春节/.test(text)
    ? 'crimson'
    : /鲜艳|太素|单调|冷清|[活热]/.test(text)
      ? 'amber'
      : undefined
  // Must outrank TOO_BRIGHT in the next step: 夜里看不清 has 夜 in it and would otherwise get the dark
  // theme, though it complains that nothing can be read.
  const dim = /看[得不]清|压抑|太[暗黑闷]/.test(text) ? 'light' : undefined
  // The first that is set wins: a named theme, a mood, trouble with reading, glare or night, and
  // plainness at the end.
  const theme = named ?? gay ?? dim ?? (TOO_BRIGHT.test(text) ? 'dark' : TOO_GAY.test(text) ? 'light' : undefined)
  return theme ? does(applyTheme, { theme }) : asks(ASK_LOOK, LOOKS)
}

/** The voices as they are wished for: 太甜了 is none. */
const KINDS: readonly [RegExp, (typeof VOICES)[number]['id']][] = [
  [/男|小伙|小哥|叔|哥|爷|低沉|低一?点|浑厚|磁性/, 'nuannan'],
  [/(?<!太|有点)甜|活泼|可爱|年轻|小姑娘|清亮|元气/, 'huoponv'],
  [/女|姐|妹|阿姨|稳重|沉稳|成熟|知性/, 'zhixingnv'],
]

/**
 * Covers both directions as well as complaints such as 忽大忽小, since all get the same words about
 * the volume. 声音大点 is caught by 大点.
 */
const LOUDER = /调[大小高低]|[大小响轻]一?[点些声]|太[大小响轻吵]|忽大忽小|听不见/

/**
 * `said` is the whole wish; `text` may have lost a refused quality. 太活泼了，稳重些好 becomes 稳重些好 and
 * gives zhixingnv, whereas the uncut text would stop at 活泼, one row earlier. Wishes about pace or
 * loudness aren't cut, as there the 太 clause is the wish itself.
 */
export function changeVoice({ text: said }: Hearing): Reply {
  // Ringing and vibrating belong to the app, not to the speaking voice. If aboutApp has no answer,
  // the wish goes on through the checks below.
  const about = /铃声|震动|提示音/.test(said) && aboutApp(said)
  if (about) return says(about.said)
  // 能不能定时关声音
  if (/定时|自[己动][^，,]{0,3}[停关]/.test(said)) return says(STAYS_ON)
  // 太活泼了，稳重些好
  const text = /[，,]/.test(said) && !/[快慢轻响]/.test(said) ? said.replace(/(?:太|别|不要)[^，,]*[，,]/, '') : said
  // 声音关了，刚睡着
  if (/别出声|安静|静音|别[念读说发]|不要[念读出发]|打字就|(?:声音?|它)[^，,。]{0,3}关|关[^，,。]{0,3}声/.test(text))
    return keepStill()
  // 能用语音跟你说吗，我打字慢
  if (/语音|打字|打电话|听你[说讲念]/.test(said) && !/语速|音色|声音|[快慢]/.test(said)) return says(READ_ALOUD)
  // A word for pace or softness keeps the wish from ending here: 念给我听，慢一点 goes on and gets a
  // slower rate.
  if (/[念读](?:出来|给我|一?[下遍])|出声(?:说|讲|念|读)/.test(text) && !/慢|快|柔|轻|声音/.test(text))
    return says(READ_ALOUD)
  // A voice called by its name beats any description. Among descriptions the order of KINDS
  // decides, so a text with both 男 and 甜 gets nuannan.
  const voice = VOICES.find(({ name }) => text.includes(name))?.id ?? KINDS.find(([words]) => words.test(text))?.[1]
  if (voice) return does(setVoice, { voiceId: voice })
  // 声音大点，店里吵听不清
  if (!/换|慢/.test(text) && LOUDER.test(text)) return says(VOLUME)
  // 念的时候别那么快
  if (
    /(?<!(?:太|别|有点|好|这么|那么|不要))慢(?!吞|腾|了)|(?:太|别|不要)[^，,。慢]{0,3}快|跟不上|听不清|停顿|一口气|一个字一个字/.test(
      text,
    )
  )
    return does(setVoice, { rate: '慢一点' })
  // The slower wishes are gone by now, so a 慢 that is left is a complaint: 太慢了 is held back above
  // by its 太 and ends here as 快一点.
  if (/快|慢|磨叽|急/.test(text)) return does(setVoice, { rate: '快一点' })
  return chooseVoice()
}

/**
 * The first row that matches wins, so the order carries meaning. 别发表情 is refused by the first row
 * and falls to 'plain' in the second; 别那么凶 has to meet 'warm' before the bare 凶 of the last row
 * makes it 'professional'.
 */
const MANNERS: readonly [RegExp, Manner][] = [
  [
    /(?<!(?:别|不要|不用|少|再)[^，,]{0,4})(?:带|加|多|来|发|用)(?!那么|太)[一点些个]*(?:表情|emoji|颜文字|笑脸)(?!了|[^，,。]{0,3}[烦少别])/i,
    'lively',
  ],
  [/表情|emoji|颜文字|笑脸|符号/i, 'plain'],
  [/详细|长一?[点些]|多[说讲聊]|具体|仔细|展开|一句话就|(?:太|别|不要)[^，,多长]{0,3}(?:短|简)/, 'detailed'],
  [
    /(?:别|不要|太)[^，,]{0,3}长(?!不)|短|简|少|啰|罗嗦|废话|直接|一句|精炼|长篇|重点|超过|唠叨|(?<!说)话(?:有点|有些|太|真|好)?多/,
    'concise',
  ],
  [/(?:太|有点|别|不要|不用)[^，,]{0,4}(?:凶|严厉|冷|狠|骂)/, 'warm'],
  [/温柔|温和|温暖|耐心|哄|鼓励|夸/, 'warm'],
  [/幽默|搞笑|逗|风趣|损|毒舌|皮/, 'humorous'],
  [/专业|正经|严|凶|狠|骂|教练|正式|稳重|嬉皮|卖萌|感叹号/, 'professional'],
]
/** What there is too much of. */
const DISLIKED =
  /(?:太|有点|别|不要|不用)(?:老|那么|这么|再|对我|跟我|一本)*(?:正经|严肃|正式|死板|详细|具体|多说|温柔|温和|客气|惯着?|哄|夸)/g
/**
 * What is disliked is taken out before the rows are tried, or it would be read as the wish. 太正经了
 * shrinks to 了, matches no row and becomes 'lively', where the full text would have given
 * 'professional'.
 */
export const changeManner = ({ text }: Hearing): Reply =>
  OTHER_TONGUE.test(text)
    ? says(ONLY_MANDARIN)
    : does(setManner, {
        manner: MANNERS.find(([words]) => words.test(text.replace(DISLIKED, '')))?.[1] ?? 'lively',
      })

const CALLED =
  /(?:[叫喊称唤]呼?(?:(?:我|俺|额)(?:一声|做|为)?(?:全名|大名|本名)?|名字[，,]?|(?=.{1,4}$))|管(?:我|俺)叫|(?:我|俺)(?:的?(?:小|网|英文|中文)?(?:名字?|昵称))?[叫是系]|[小网文艺]名(?:叫|是)?|名字?(?:就?[是写叫]|改[成为])|昵称(?:是|改[成为]|就用)?|本人|call me)[：:\s「“]*([^，,。！!?？\s」”]{1,12}?)(?:就[中成]|[便即也都](?=[好可行]))?(?:[就行好可以吧了啦哈呀啊哦得吗]*)(?=$|[，,。！!?？\s」”])/i
/** What somebody tells of themselves beside the name. */
const OF_LIFE = /退休|\d岁|教了|[做搞干开].{1,8}的$|工作|上班|开了?.{1,6}店|住在|搬到|[读上].{1,4}[年级]/
/** 忘了自我介绍，顾南，做审计的: it stands alone. */
const IS_BARE = /^(?!.*[叫喊用客气绍改换你您的了是不我姓好])(?:[\p{Script=Han}]{2,4}|[A-Za-z]{2,12})$/u
/** 前台要英文名，我报了Cici，你也这么叫我吧 */
const GIVEN = /^(?=.*这么[叫喊]我?).*[报用取起](?:[了的]|是|叫|个)+([\p{Script=Han}A-Za-z]{2,12})(?=[，,。！!\s])/u
const FAMILY = /[我俺]姓([一-龥])(?![名氏])/

/** 别叫我全名了，叫老李 */
const NOT_SO = /(?:别|不要|不用|甭|不喜欢)[^，,。]{0,2}[叫喊][^，,。]*(?:[，,。]|$)/g

/**
 * Looks for a name to use, then for a family name to ask about. With neither it gives undefined,
 * even if something of the person's life was told.
 */
export function takeName({ text: told }: Hearing): Reply | undefined {
  // A refused name must not be found as the wanted one: 别叫我全名了，叫老李 is read as 叫老李.
  const text = told.replace(NOT_SO, '')
  // Only a refusal was said, so there is nothing to call them by yet. Comparing with `told` lets a
  // message that was short from the start pass.
  if (text.length < 3 && text !== told) return says(ASK_NAME)
  // matchAll throws without the g flag, hence the new RegExp. What was caught is dropped when it
  // holds a question word, 您 or 做, starts like a filler or with 我, or opens with seven Chinese
  // characters, which is a sentence and no name.
  const names = [...text.matchAll(new RegExp(CALLED, 'g'))].filter(
    ([, each = '']) => !/什么|啥|您|做|^[就这那行好吧呗了]|^我|^[一-龥]{7}/.test(each),
  )
  // 叫我队长！我是少先队大队长
  const asked = names.filter(([all]) => /^[叫喊称唤]呼?[我俺额]/.test(all)).at(-1) ?? names.at(-1)
  // From the surest source to the weakest. A clause standing alone counts last, and not at all
  // when the text has 姓 and is a single clause, because then the family name is handled below.
  const name =
    asked?.[1] ??
    nameIn(text) ??
    GIVEN.exec(text)?.[1] ??
    (/姓/.test(text) && clausesOf(text).length < 2 ? undefined : clausesOf(text).find((each) => IS_BARE.test(each)))
  const [, family] = FAMILY.exec(text) ?? []
  // 我姓周，教了三十几年语文，叫我周老师
  const facts = clausesOf(text).filter((each) => OF_LIFE.test(each))
  // 我姓周，教了三十几年语文，叫我周老师 makes two deeds: the name 周老师, and 教了三十几年语文 to remember.
  if (name)
    return {
      deeds: [
        // 我是送外卖的小赵
        ...does(callUser, { name: name.replace(/^.{2,8}的(?=[小老阿][一-龥]{1,2}$)/, '') }).deeds!,
        ...(facts.length ? does(remember, { content: facts.join('，') }).deeds! : []),
      ],
    }
  // What was told of their life is kept even while the name is still being asked for.
  const known = facts.length ? does(remember, { content: facts.join('，') }) : {}
  return family
    ? { ...known, ...asks('你好呀，很高兴认识你。想让我怎么叫你？', [`叫我老${family}`, `叫我小${family}`]) }
    : undefined
}

/** 你会打麻将吗 asks for one thing, 你会什么 for all. */
const ASKS_ONE = /[会能可][^，,。]{2,}[吗不么没?？]|能不能|可不可以|会不会/
const ASKS_ALL = /什么|啥|哪|干嘛|功能|怎么用|用法|用处|本[事领]|帮助/
/** 你都会些啥 */
const ASKS_WHAT = /(?:[能会有]|可以|都)[^，,]{0,6}(?:什么|啥|哪些|干嘛)|功能|怎么用$|用法|用处|本[事领]|帮助/
/**
 * Words for what can be done here. 找 doesn't count before 对象, 工作 or 人, so looking for a partner
 * isn't taken for a search.
 */
const CAN =
  /记|提醒|待办|账|日记|目标|习惯|打卡|冥想|专注|计时|声|雨|主题|颜色|搜|找(?!对象|工作|个?人)|闹钟|安排|计划|叫我|喊我/

/**
 * The order matters: set honest answers and questions about who is speaking come before small talk
 * is turned away with undefined, and general help is what remains.
 */
export function tellAbilities({ text }: Hearing): Reply | undefined {
  const honest = tellHonestly(text)
  if (honest) return honest
  if (
    /你叫什么|你是(?:谁|哪)|称呼你|叫你什么|不一样|区别|谁(?:做|开发|造|发明|写)|哪[个家]公司|siri|小[爱度艺]|豆包|gpt|deepseek|kimi/i.test(
      text,
    )
  )
    return says(WHO)
  if (isTalk(text)) return undefined
  // 能自己换个头像吗: the app's own questions are known by a word.
  const about = ASKS_WHAT.test(text) ? undefined : aboutApp(text)
  // The app's answer was not even sought when the text asks what can be done at all; 你都会些啥 must
  // reach the help at the end.
  if (about) return says(about.said, about.choices)
  // 点哪里能看见我的目标
  const [page] = /哪|怎么/.test(text) ? findAssistantPages(text) : []
  if (page) return says(`在[${page.label}](${page.href})里，从「${page.location}」进去。`)
  // 你会打麻将吗 asks for one thing and has no word from ASKS_ALL or CAN, so the help opens with 这个我还不会.
  // A single word from either list is enough to leave that out.
  const isUnable = ASKS_ONE.test(text) && !ASKS_ALL.test(text) && !CAN.test(text)
  return { said: isUnable ? `这个我还不会。${HELP}` : HELP, question: '试试看：', choices: EXAMPLES }
}
export function tellHonestly(text: string): Reply | undefined {
  // 最近写论文写得脱发
  if (/([写改做看算])[^，,。]{1,4}\1(?:得|到|了)/.test(text)) return undefined
  // The first entry of USUAL that fits gives the answer; the empty array stands in when none does,
  // and the result is undefined.
  const [, said, choices] = USUAL.find(([about]) => about.test(text)) ?? []
  return said ? says(said, choices) : undefined
}
