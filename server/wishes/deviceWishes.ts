/** 专注 25 分钟 · 开始专注「取快递」 · 暂停 · 别放了 · 说慢一点 */
import { VOICES } from '../assistant/speech.ts'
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
import { readTasks } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Turns what is said about the focus timer, playback and the reading voice into tool calls,
 * questions or fixed answers. Commands that name the timer or the sound go straight to their tool,
 * while bare ones such as 暂停 ask `isAboutTimer`, which searches the recent conversation.
 * Countdowns are begun through `startFor`, which keeps the longest length allowed. Many patterns
 * are wide, so their `lead` looks again and gives undefined when something else is meant. The
 * string constants are pieces for larger patterns and hold no capturing groups, as leads read
 * groups by position.
 */
const TIMER =
  '(?:专注|番茄钟?|倒?计时|计个时|定时(?!任务|提醒)|倒数|陪我(?=学习|工作|看书|读书|写作业|写论文))(?:模式|计时)?'
const SOUND = '(?:音乐|播放器?|歌曲?|白噪音|[^，。了过把关停]{0,5}声音?)'

/** What is said of the timer by name. */
const FOCUS: readonly [words: string, action: FocusAction][] = [
  [`(?:先)?(?:暂停|停一下)(?:一下)?${TIMER}|${TIMER}(?:先)?(?:暂停|停一?下)(?:一下)?(?:我.{1,10})?`, 'pause'],
  [`(?:继续|接着|恢复)(?:刚才的)?${TIMER}|${TIMER}继续`, 'resume'],
  [
    `(?:结束|停止|停掉|取消|退出|关掉|关闭)(?:这次|当前)?(?:的)?${TIMER}|把?${TIMER}先?(?:结束|停止|取消|[停关](?:掉|了(?![吗没])))|(?:别|不要|不用)再?${TIMER}了|不专注了|(?:别|不用|不要|不)再?计(?:时)?了`,
    'stop',
  ],
]

const OF_TIMER = /专注|番茄|计时|倒数|闹钟|学习|不想?学|学不|写作业|看书/
const OF_SOUND = /声|噪音|音乐|歌|听|吵|[播别]放/
/**
 * This is matched against earlier answers, so it has to change together with their wording.
 */
const SET_GOING = /^好，(?:计时|专注)|来了，会一直放着/
/** Said alone, it means what these words speak of, or else what was set going last. */
function isAboutTimer({ words, earlier, answers }: Hearing): boolean | undefined {
  // The words themselves come first, then the newest answer that set something going, then up to
  // twenty earlier sentences. The first of these to mention a timer or a sound decides, and one
  // that mentions both counts as the timer. Undefined means that nothing was found, which callers
  // must tell apart from false.
  const going = answers.slice(0, 20).find((each) => SET_GOING.test(each))
  const told = [words, going ?? '', ...earlier.slice(0, 20)].find((each) => OF_TIMER.test(each) || OF_SOUND.test(each))
  return told === undefined ? undefined : OF_TIMER.test(told)
}

/**
 * The choices are full commands that the patterns in `FOCUS` and `PLAYER` accept, so an answer
 * picked from them names its object and needs no look back.
 */
const EITHER: readonly [words: string, action: PlayerAction & FocusAction, choices: readonly string[]][] = [
  [`(?:好了?|行了?)?[，,]?先?(?:暂停|停)(?:一下|一停|一会儿?)?`, 'pause', ['暂停计时', '暂停播放']],
  [`(?:好了|回来了)?[，,]?(?:继续|恢复|接着来?)`, 'resume', ['继续计时', '继续播放']],
  [
    `(?:好了?|行了?|够了)?[，,]?(?:提前|先|就)?(?:停止|结束|[停关]掉(?:吧?[太好真][^，,。]{1,4})?|[停关]了)`,
    'stop',
    ['结束计时', '停止播放'],
  ],
]

const PLAYER: readonly [words: string, action: PlayerAction][] = [
  [`先?(?:暂停|停)(?:一下|一停)?${SOUND}|把?${SOUND}(?:先)?(?:暂停|停)(?:一下)?`, 'pause'],
  [`(?:继续|恢复)${SOUND}|(?:接着|继续)(?:放|播|听)`, 'resume'],
  [
    `(?:别|不要|不用|停止)(?:再)?(?:播放|放|播)(?:了|${SOUND})*(?:太吵了?)?|不听了|关(?:掉|了|闭|上)${SOUND}|把${SOUND}(?:关|停)了|把?${SOUND}(?:关|停)(?:掉|下来?|上)`,
    'stop',
  ],
  ['(?:放|播放|切|换)?(?:到)?下一?[首个曲]|换一?首歌?|切歌|跳过(?:这首)?', 'next'],
  ['(?:放|播放|切|换)?(?:到|回)?上一?[首个曲]', 'previous'],
]

/**
 * The group at the end takes what follows the timer word: a task, a bare number or nothing.
 */
const START = asking(
  `(?:开始|进入|开启|打开|开|来|设|定)?${SOME}的?${TIMER}${SOME}(?:[:：，,\\s]*([^，。！!？?]{1,40}?))?`,
)
const LEARN = asking('(?:开始)?(?:学习|看书|读书|写作业|复习|背单词|刷题|工作|休息)')
/**
 * Words like these show that the text after the timer word is talk about it and not the name of a
 * task.
 */
const NO_TASK = /[了过吗呢]|什么|怎么|^[力度点]|^不/
const HOW_LONG = '计多久？'

/** 专注写报告半小时 */
function startFocus(hearing: Hearing): Reply | undefined {
  // The habit that 小汐 has just asked for may be called so.
  if (hearing.isAnswer && !/开|来/.test(hearing.text)) return undefined
  // The length is taken out first, so that the patterns below see the sentence without it.
  const { minutes: told, rest } = readMinutes(hearing.text)
  // A length with a mere activity such as 学习 is enough, even if no timer is named. One over the
  // limit goes on to the test below.
  if (told && told <= MOST_FOCUS_MINUTES && /开始|要|想|陪/.test(rest) && LEARN.test(rest)) return startFor(told)
  // 帮我计个四十分钟
  const found = START.exec(rest.replace(/计个?$|看着点?儿?时间$/, '计时'))
  if (!found) return undefined
  const words = (found[1] ?? '').replace(/[「」“”"《》\s]/g, '')
  // In 专注 25 no unit is given, so one to three digits standing alone are taken as minutes.
  const minutes = told ?? (/^\d{1,3}$/.test(words) ? Number(words) : undefined)
  // A bare 计时 needs a length and asks for it, while 专注, 番茄 and 陪我 may start without one.
  if (!minutes && !words && !/专注|番茄|陪我/.test(rest)) return asks(HOW_LONG, ['计时 5 分钟', '计时 25 分钟'])
  const isAbout = ({ title }: { title: string }) => title.replace(/\s/g, '').includes(words)
  const todo = words && words !== String(minutes) && hearing.todos().find(isAbout)
  // "专注当下" is no wish.
  const isWish = todo || !words || (!NO_TASK.test(words) && (minutes !== undefined || /开|来|陪/.test(rest)))
  return isWish ? startFor(minutes, todo ? todo.id : undefined) : undefined
}

export function startFor(minutes?: number, todoId?: string): Reply {
  if (minutes && minutes > MOST_FOCUS_MINUTES)
    return asks(`一次最多 ${MOST_FOCUS_MINUTES / 60} 小时，先来多久？`, ['专注 1 小时', '专注 3 小时'])
  return todoId ? does(startTodoFocus, { todoId, minutes }) : does(controlFocus, { action: 'start', minutes })
}

/** 我要画图了，四十五分钟后叫我停: whoever begins now wants to hear when the time is up, and of nothing else. */
const WHEN_OVER =
  /^(?!.*(?:提前|明天|[周每天]))(?=.*(?:^|[，,。！!])(?:现在|马上|接下来|这就|先|开始|准备|我?[要想去]|我|(?:困了[，,]?)?[眯睡躺歇趴看写学练背读跑]).*(?:到点|到时间?|时间一?到|(?:分钟|小时|钟头)[之以]?后)[^，,]{0,6}(?:叫|喊|告诉|提醒|催)我?(?:一?[声下])?(?:停|休息|歇[^，,]{0,3}|结束|收工)?[吧哈啊。！!]*$)/

const LASTING = '(?:[\\d一二两三四五六七八九十]{1,3}个?(?:半)?(?:分钟|小时|钟头)|半个?(?:小时|钟头)|一刻钟)'
/** 面试提纲拖三天了，现在写，给我40分钟 · 改不动了，陪我再撑半个小时吧 · 再学一个小时就睡，你看着点 */
const WORKS_NOW = new RegExp(
  `^(?!.*(?:都[^，,]{0,3}不|冥想|打坐|静|呼吸|放松|拉伸|运动|瑜伽|散步|睡(?!$|[，,])|躺|眯|聊|陪我坐))(?:${[
    `(?:.*[，,。！!；;])?(?:你|就|再|先|那|来)*(?:[给陪]|帮(?=我[定计设]))(?:着)?我(?:再|一起|先|来)*(?!睡|躺|走|散步|聊|说)[^，,。了\\d一二两三四五六七八九十半]{0,6}${LASTING}(?:[，,]?[^，,。后前]{0,8})$`,
    `.*(?:现在|马上|这就)(?:就|才|要|得)*(?:开始|开工|动手|弄|写|做|学|背|看|改|赶)[^，,。了]{0,6}[，,]?(?:先)?(?:来|弄|写|做|学|背|看|改|赶|定|计)?个?${LASTING}[吧。!！]*$`,
    `(?:.*[，,。！!；;])?我?(?:再|先)(?:学|写|背|看|做|刷|改|练|弄|赶)[^，,。了]{0,6}${LASTING}[^，,。]{0,6}[，,](?:你|帮我)?(?:[看盯]着|掐着|计)[^，,。]{0,4}$`,
  ].join('|')})`,
)

const ALARM = '的?(?:闹钟|闹铃)'
const SET = '(?:定|设置?|上|调|开|来|弄|加)(?:一?个)?'

/** One of ten minutes is a countdown, one for seven o'clock a reminder. */
function setAlarm(hearing: Hearing, found: readonly string[]): Reply | undefined {
  // The time may stand before or after 闹钟, in one of two groups; `join` turns the unfilled one
  // into an empty text.
  const when = found.slice(1).join('')
  const { minutes, rest } = readMinutes(when)
  // 十分钟后 leaves just 后, which is stripped, so it becomes a countdown of ten minutes. Other remains
  // mean that a time of day or something more was said.
  if (minutes && !rest.replace(/[之以后]/g, '')) return startFor(minutes)
  const { time, about, rest: others } = readWhen(when, hearing.clock)
  const hour = time ?? about
  // Hours are compared as text, so they need two digits: 07:00 is before '12' and becomes 起床,
  // 19:00 becomes 看时间. Without an hour it is 看时间 too.
  const wish = `${when}提醒我${hour && hour < '12' ? '起床' : '看时间'}`
  if (/^每|^工作日/.test(when)) return asks('每天都响的，这样说就可以：', [wish])
  // The wish is rewritten as a reminder and read like one that was typed. With three or more
  // characters left over, the sentence says more than an hour and is declined.
  return hour && others.length < 3 ? readTasks({ ...hearing, text: wish }) : undefined
}

export const keepStill = (): Reply => ({
  ...does(controlAudio, { action: 'stop' }),
  said: '\n\n我只打字，不出声。',
})
export const READ_ALOUD = '点一下我说的话，下面的小喇叭会念给你听。想直接说话，可以[打电话](/call)给我。'

export const chooseVoice = (): Reply =>
  asks(
    '想换成哪个？',
    VOICES.map(({ name }) => `声音换成${name}`),
  )

const speak = (how: string) =>
  asking(
    `(?:说话|说|讲|读|念|朗读|语速|声音)(?:得|的)?[再放调]*${how}(?:一?[点些]儿?|下来)?|再?${how}(?:一点|一些|点儿?)[说讲读念]|${how}一点`,
  )

/** 还剩多久 after a timer was set: it comes before what is reckoned until some day. */
export const timeLeft: Wish = {
  heard:
    /^.{0,12}(?:(?:还剩下?|还有|剩下?|过了|走了|计时了?|专注了?)(?:多久|多长时间|多少(?:分钟|时间|$)|几分钟)(?:了|结束|到点?|呀|啊|呢)*|(?:停|开始|结束|到)了(?:吗|没有?))[?？]*$/,
  // Naming the timer is enough. Otherwise the sentence must be under ten characters, begin like a
  // question about time, not end in 多少, and follow talk of the timer, since 还剩多久 may be about some
  // other thing.
  lead: (hearing) =>
    new RegExp(TIMER).test(hearing.text) ||
    (/^(?:现在|时间|计时)*[还剩过走到停开]/.test(hearing.text) &&
      !hearing.text.endsWith('多少') &&
      hearing.text.length < 10 &&
      isAboutTimer(hearing))
      ? says('计时在你的设备上走，我看不到。还剩多久、专注了多久，[专注计时](/focus)里都有。')
      : undefined,
}

export const deviceWishes: readonly Wish[] = [
  ...FOCUS.map(([words, action]): Wish => ({ heard: asking(words), lead: () => does(controlFocus, { action }) })),
  { heard: /专注|番茄|[计定]时|倒数|陪我|计个|看着点?儿?时间|开始|我[要想]/, lead: startFocus },
  {
    // 煮鸡蛋八分钟
    heard: /^[煮蒸炖泡敷焖烤腌醒热灸煎][^，,。了过]{0,12}$/,
    // 煮鸡蛋八分钟 gives 8 minutes and leaves 煮鸡蛋, three characters. A remainder of six or more is taken
    // for a story or a recipe and not for a countdown.
    lead({ text }) {
      const { minutes, rest } = readMinutes(text)
      return minutes && rest.length < 6 ? startFor(minutes) : undefined
    },
  },
  {
    // 再加五分钟
    heard: asking(`(?:再|多|往后|给我)*(?:加|延长?|多来|推迟?)(?:上|个)?${LASTING}`),
    lead: (hearing) =>
      isAboutTimer(hearing) ? says('走着的计时加不了时间。等它走完，再说一声要几分钟就好。') : undefined,
  },
  {
    // 来一个吧, after the timer was spoken of
    heard: asking('(?:来|开|弄|整|试)(?:上|个|试|一?[下个次])'),
    // Only the sentence directly before counts here, because 来一个 could follow up on nearly
    // anything.
    lead: ({ earlier: [before = ''] }) => (/番茄|专注|计时/.test(before) ? startFor() : undefined),
  },
  {
    heard: WHEN_OVER,
    lead({ text }) {
      // A 点 or colon left after the minutes are taken out points to an hour of the day, which
      // isn't a countdown. 到点 is removed first, as it just means that the time is up, and 点了 is
      // let through.
      const { minutes, rest } = readMinutes(text)
      return minutes && !/[点:：](?!了)\d*/.test(rest.replace(/到点/g, '')) ? startFor(minutes) : undefined
    },
  },
  { heard: WORKS_NOW, lead: ({ text }) => startFor(readMinutes(text).minutes) },
  {
    after: HOW_LONG,
    // This takes the answer to the question about the length; a longer sentence has probably moved
    // on to something else.
    lead({ text }) {
      const { minutes, rest } = readMinutes(text)
      return minutes && rest.length < 6 ? startFor(minutes) : undefined
    },
  },
  {
    heard: asking(`(?:${SET})?${ALARM}[，,]?([^，。]{2,20}?)|(?:${SET})?([^，。]{2,20}?)${ALARM}(?:帮我)?(?:${SET})?`),
    lead: setAlarm,
  },
  ...EITHER.map(([words, action, choices]): Wish => ({
    heard: asking(words),
    // Undefined has to be tested before the choice below, or an unclear 暂停 would go to the player.
    lead(hearing) {
      const isTimer = isAboutTimer(hearing)
      if (isTimer === undefined) return asks('是哪一个？', choices)
      return isTimer ? does(controlFocus, { action }) : does(controlAudio, { action })
    },
  })),
  {
    heard: asking('(?:今天|先|我)*(?:不学|不想[学写看做背练]|学完|学不动|学不下去|不写|不看)了'),
    // The words are blanked because 不学了 itself matches `OF_TIMER` and would settle the matter
    // alone. So a timer is stopped only if the conversation before was about one.
    lead: ({ earlier, ...hearing }) =>
      isAboutTimer({ ...hearing, earlier, words: '' }) ? does(controlFocus, { action: 'stop' }) : undefined,
  },
  ...PLAYER.map(([words, action]): Wish => ({ heard: asking(words), lead: () => does(controlAudio, { action }) })),
  {
    // 我在图书馆，你别出声
    heard: asking(
      '先?(?:别|不要|不用)(?:再)?(?:出声|发出?声音?|说话|念|读|响|吵)(?:出来|了|儿)*(?:[，,]?打字就[行好可以]*)?',
    ),
    lead: keepStill,
  },
  {
    heard: asking(
      '(?:把?[字它这个些话上面的]*)?[念读](?:一?[下遍]|出来)?(?:(?:刚才|刚刚|上面)的?(?:[那这]?[段句些条])?(?:话|字)?)?(?:给我?)?(?:听听?)?',
    ),
    // A lone 念 or 读 is too little to go by; 给, 出来, 一下 or 一遍 shows that reading aloud is wanted.
    lead: ({ text }) => (/给|出来|一?[下遍]/.test(text) ? says(READ_ALOUD) : undefined),
  },
  {
    // 能不能开口讲话，我眼睛不好
    heard: asking(
      '(?:你|会|开)*(?:怎么不(?:说话|出声|吭声)|(?:开口|出声|张嘴|用嘴|用语音|语音)[跟和给]?我?(?:讲话|说话|讲|说|聊天?|回答?我?|回复我?|播报)?|(?:把话|把字)?(?:说|讲|念|读)出(?:来|声)[^，,。]{0,4})',
    ),
    // Polite forms such as 能不能 and phrases such as 眼睛不好 contain 不 without refusing anything. They
    // are taken out before the test for a refusal.
    lead: ({ text }) =>
      /[没不别]/.test(text.replace(/能不能|可不可以|会不会|怎么不|不好/g, '')) ? undefined : says(READ_ALOUD),
  },
  {
    // 你回的话要是能念出来就好了
    heard:
      /^(?!.*(?:别|不要|没[念读说]|老师|[他她][^，,]{0,3}(?:要是|能))).*[你您字][^，,。]{0,10}(?:能|直接)[^，,。]{0,6}(?:[念读说讲]出(?:来|声)|(?:[念读]|[说讲]话?)给[我他她]们?听|[跟和]我[说讲]话|出声(?!音))[^，,。]{0,5}(?:$|[，,。])|(?:^|[，,。])能[念读]给[我他她]们?听/,
    lead: () => says(READ_ALOUD),
  },
  {
    heard: /(?:[男女]声|音色)[^，,。]{0,3}有?(?:几|哪|什么|啥)|有(?:几|哪|什么|啥)[^，,。]{0,4}(?:[男女]声|音色)/,
    lead: () => chooseVoice(),
  },
  {
    // 就暖声吧
    heard: asking(`(?:就|换成?|用|选|要|那个|叫)*(${VOICES.map(({ name }) => name).join('|')})(?:的|那个)?(?:声音)?`),
    // The pattern's names come from `VOICES` itself, so the lookup finds one.
    lead: (_, [, named]) => does(setVoice, { voiceId: VOICES.find(({ name }) => name === named)!.id }),
  },
  {
    // 还是女的吧
    heard: asking('(?:换回?)?([男女])(?:的|声|生)(?:声音?)?(?:好听?|舒服)?'),
    // 女的 alone says nothing about voices, so it counts just after the question about them or the
    // answer that confirmed a change.
    lead: ({ question }, [, gender]) =>
      /^好，以后朗读|^想换成哪个/.test(question)
        ? does(setVoice, { voiceId: gender === '男' ? 'nuannan' : 'zhixingnv' })
        : undefined,
  },
  {
    // 说话别那么慢
    heard: asking('(?:你|说话|说|讲|读|念|语速)*(?:得|的)?(?:别|不要)(?:再|说|讲|念)*(?:那么|这么|太)*([快慢])'),
    // The complaint is turned round: 别那么慢 asks for 快一点, and 别那么快 for 慢一点.
    lead: (_, [, how]) => does(setVoice, { rate: how === '快' ? '慢一点' : '快一点' }),
  },
  { heard: speak('慢'), lead: () => does(setVoice, { rate: '慢一点' }) },
  {
    heard: asking(
      '(?:恢复|换成|用|调回|回到)?正常(?:的)?(?:语速|速度)(?:说话?)?|(?:说话|语速)(?:恢复|调回)?正常一?点?',
    ),
    lead: () => does(setVoice, { rate: '正常' }),
  },
  {
    heard: asking(
      '(?:用|说话)?的?是?(?:什么|哪个|哪种|谁的)(?:声音|音色|语速)|的?(?:声音|音色|语速)是?(?:什么|哪个|多少|多快)',
    ),
    // "什么声音？" may be about a noise.
    lead: ({ text }) => (/现在|用/.test(text) ? does(showVoice, {}) : undefined),
  },
]
