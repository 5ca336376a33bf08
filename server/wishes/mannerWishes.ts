/** 我叫王桂兰 · 来个严厉点的 · 夜里别响，十点以后我就睡了: how 小汐 speaks to the user, and when it keeps still. */
import { ASK_NAME } from '../assistant/answerTo.ts'
import { quietHoursOf, assistantSettingsOf } from '../settings/assistantSettings.ts'
import { setQuietHours } from '../tools/mannerTools.ts'
import { changeManner, takeName } from './byGist/settling.ts'
import { NUMBER } from './phrases.ts'
import { readNumber } from './readWhen.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Turns remarks about how the assistant should speak, what it should call the user and when it
 * should keep still into replies or tool calls. Names go on to takeName and complaints about tone
 * to changeManner, while quiet hours are worked out here: readQuiet reads the clock times and
 * keepQuiet decides whether to store them, ask back or answer. The pattern that leads to keepQuiet
 * is put together from the string fragments below, so changing one fragment changes which
 * sentences get there.
 */
const KEEP_STILL =
  '(?:别|不要|不许|不准|甭|莫|勿|少)(?:再|老|总是?|一直|来|乱|给我|跟我|叮叮)*(?:响|吵|叮|闹|震|弹|推(?:送|东西|消息)|打[扰搅]|烦我|找我|发(?:消息|通知|信息)|提醒(?=我?了?(?:$|[，,。！!])))'
const AT_NIGHT = `夜|晚上|今晚|睡|午休|中午|${NUMBER}点`
const BY_NAME = '免打扰|勿扰|(?:晚上|夜里|睡觉)[^，,。]{0,6}(?:静音|安静一?点$)'
/** 楼上半夜别吵就好了 · 我跟老公说晚上别打扰我 */
const OF_OTHERS = /[他她]|楼[上下]|隔壁|邻居|室友|舍友|老[公婆师板]|孩子|娃|[说问讲]|每?周[一二三四五六日天]/

/**
 * Group 1 is the hour, group 2 is 半 and group 3 the minutes after a colon. The g flag must stay,
 * because matchAll throws without it.
 */
const HOURS = new RegExp(`(${NUMBER})(?:点(?:钟|(半))?|[:：](\\d{2}))`, 'g')
const BY_DAY = /中午|午休|午睡|下午/

/** The first hour is one of the evening, the second one of the morning; at noon both are of the afternoon. */
function readQuiet(text: string): { start?: string; end?: string } {
  const isNoon = BY_DAY.test(text)
  const [start, end] = [...text.matchAll(HOURS)].map(([, told = '', half, minutes = '00'], at, { length }) => {
    const hour = readNumber(told)
    // A lone hour named as a morning one is not moved to the evening: 早上八点前别响 stays 08:00, and the
    // return below makes it the end instead of the start.
    const isEarly = length === 1 && /早[上晨]?[^，,]{0,3}点/.test(text)
    // 晚上十一点到早上七点 gives 23:00 and 07:00, since only the first hour gets twelve added. 十二点 as a
    // first hour becomes 24, which the remainder turns into 00:00. With 中午, 12 stays and 2 becomes
    // 14:00.
    const isLate = isNoon ? hour < 7 : !at && !isEarly && hour > 6 && hour < 13
    return `${String((isLate ? hour + 12 : hour) % 24).padStart(2, '0')}:${half ? '30' : minutes}`
  })
  // 早上八点前别响
  return start && !end && start > '04' && start < '12' ? { end: start } : { start, end }
}

/**
 * Returning undefined declines a sentence that matched the pattern but speaks of other people. The
 * questions are dealt with before anything is stored.
 */
function keepQuiet({ text, world, userId }: Hearing): Reply | undefined {
  if (OF_OTHERS.test(text)) return undefined
  const hours = readQuiet(text)
  const known = quietHoursOf(assistantSettingsOf(world).read(userId))
  const { start, end } = hours
  // Once an hour was read, the sentence counts as a wish even if it holds a question word.
  if (/哪|怎么|多少|几点到/.test(text) && !start)
    return says(
      `现在是 ${known.start} 到 ${known.end}。要改就说「晚上十一点到早上七点别吵」，也可以去[管家设置](/assistant-settings)。`,
    )
  // 周末早上别吵我睡懒觉
  if (!start && !end && /早上|懒觉/.test(text))
    return {
      ...asks('九点前不吵你，行吗？', ['早上九点前别吵', '早上八点前别吵', '早上十点前别吵']),
      wanted: does(setQuietHours, { end: '09:00' }),
    }
  // There is only one such span: that of the night isn't given up unasked.
  if (BY_DAY.test(text))
    return start && end
      ? {
          ...asks(`免打扰只能设一段，现在是 ${known.start} 到 ${known.end}。要换掉它吗？`, [
            `换成 ${start} 到 ${end}`,
            '不用了',
          ]),
          wanted: does(setQuietHours, hours),
        }
      : says(`免打扰只能设一段，现在是 ${known.start} 到 ${known.end}，在[管家设置](/assistant-settings)里能改。`)
  // For 夜里别响 no hour was read, so both bounds are undefined here; with a single hour one of them
  // is.
  return does(setQuietHours, hours)
}

export const SURNAMES =
  '王李张刘陈杨黄赵吴周徐孙马朱胡郭何高林罗郑梁谢宋唐许韩冯邓曹彭曾肖萧田董袁潘于蒋蔡余杜叶程苏魏吕丁任沈姚卢姜崔钟谭陆汪范金石廖贾夏韦付方白邹孟熊秦邱江尹薛闫段雷侯龙史陶黎贺顾毛郝龚邵万钱严覃武戴莫孔向汤'
/** 闺女给我装的这个，说有啥事儿都能跟你唠。我叫王桂兰: whoever tells their whole name is greeted by it. */
const INTRODUCED = new RegExp(
  `^(?!.*(?:提醒|[记喊]|明天|后天|[?？块元花])).*(?<=^|[，,。！!；;])(?:我|俺)(?:的?名字)?叫[${SURNAMES}][一-龥]{1,2}(?=$|[，,。！!；;])`,
)

/** 能不能别这么温柔，我容易犯困，来个严厉点的 */
const STRICTER =
  /^(?!.*(?:老师|老板|领导|[他她爸妈]))(?=.{4,40}$).*(?:(?:能不能|你|说话|跟我)[^，,。]{0,4}别[这那]?么?温柔|(?:[换来]个|对我|管我|你)[^，,。]{0,3}(?:严|凶|狠)厉?一?[点些]|^(?:严肃|正经|专业)一?[点些](?=$|[，,]))/

/** 叫我阿静就行，我每周一休息 */
const CALLED =
  /(?<=^|[，,。！!；;])(?:以后|你|您|就|可以|都)*[叫喊]我(?:[老小阿][一-龥]{1,2}|[一-龥]{1,2}(?:[姐哥叔姨婶伯总]|老师|师傅|医生|大[爷妈姐哥]))就(?:行|好|可以|[成中])/

export const mannerWishes: readonly Wish[] = [
  { heard: CALLED, lead: takeName },
  { heard: INTRODUCED, lead: takeName },
  {
    // 我不喜欢你叫我亲
    heard: /^(?:小汐|我|你|[，,])*(?:别|不要|不喜欢)你?(?:再|老)?[叫喊]我(?![^，,。]*[起醒吃去来做写了])[^，,。]{1,5}$/,
    // The user refused a name without giving another, so nothing is stored and the reply asks for
    // one.
    lead: () => says(ASK_NAME),
  },
  { heard: STRICTER, lead: changeManner },
  {
    // 你太啰嗦了妹妹
    heard:
      /^(?:小汐|[，,])*你(?:说话|讲话)?(?:也|真|太|好|有点)*(?:啰嗦|罗嗦|唠叨|话(?:有点|有些|太|真|好)?多)[^，,。]{0,4}$|^[太好真](?:啰嗦|罗嗦|唠叨|长)了?[，,](?:你|能不能|以后)?(?:少说|[说讲]?短|简[单短]|[说讲]重点|直接)[^，,。]{0,5}$/,
    lead: changeManner,
  },
  {
    heard: new RegExp(`^(?=.{3,40}$)(?:(?=.*(?:${AT_NIGHT})).*${KEEP_STILL}|.*(?:${BY_NAME}))`),
    lead: keepQuiet,
  },
]
