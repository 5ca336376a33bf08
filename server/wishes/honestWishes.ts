/** What 小汐 says of itself, of the hour, and of what it can't do: what helps instead is named, where something does. */
import { CONNECTOR_VENDORS } from '../plugins/connectorVendors.ts'
import { dayText } from '../userClock.ts'
import { readWhen } from './readWhen.ts'
import { says, type Wish } from './Wish.ts'

/**
 * Holds fixed answers about what 小汐 is and can do, and for requests it can't fulfil, together with
 * live answers for the hour and the date. The refusals are rows of pattern, answer and choices;
 * honestly turns a row into a wish whose reply doesn't depend on the hearing. IDEAS becomes
 * honestIdeas here, while USUAL is exported as plain rows. Questions of time read the clock and
 * the user's today on each call.
 */
export const HELP = `说一句就好，我会这些：

- **安排**：待办、提醒、今天的计划
- **记下来**：随记、日记、记账、要我长期记住的事
- **找回来**：在日记、照片、文件里搜
- **歇一歇**：冥想、专注、听点声音

拿不准的事我会先问你。`
/**
 * Each is a full sentence, so that choosing it works like typing it.
 */
export const EXAMPLES = ['明天下午三点提醒我取快递', '午饭花了 26 元', '找一下上周的日记']

/**
 * Taken from the vendor list, so that the answer about connections names exactly what that list
 * holds.
 */
const VENDORS = CONNECTOR_VENDORS.map(({ name }) => name).join('、')

/**
 * Shared by IDEAS and USUAL, so that the offered idea and the free request get the same answer.
 */
const RESEARCH =
  '我上不了网，外面的资料查不到。要是答案在你自己的日记和随记里，[新建一个云任务](/tasks/new)，它会翻出来整理成一份文档。'

const PUBLISH = '写发布稿我还不会。素材都在[网盘](/notes?seg=assets)里，可以先存到手机，再去小红书、抖音或视频号里发。'

/**
 * Choices are optional and are sent as the user's own words, so write them as sentences that some
 * wish can hear.
 */
type Honest = readonly [about: RegExp, said: string, choices?: readonly string[]]

/** Ideas of the app that would need a model, or the web. */
const IDEAS: readonly Honest[] = [
  [/发布稿/, PUBLISH],
  [
    /上网找[^]{0,30}(?:skill|技能)/i,
    '我上不了网，找不到网上的技能。不过可以把你自己的做法告诉我，我存成「我的技能」。',
    ['帮我创建一个技能'],
  ],
  [/调研任务|调研主题/, RESEARCH],
  [
    /工作区任务说明/,
    '任务说明我还不会替你写。打开[工作区](/goals?seg=tasks&taskview=projects)里的项目，把需求和验收标准直接写给它，就会开始做。',
  ],
  [/写过[^]{0,4}类似的/, '我还认不出哪几天相像。说一个词，人名、地点都行，写过它的日子我都能找出来。'],
  [/根据这篇日记[^]*小事/, '挑日记里让你舒服的那一件，明天再做十分钟就好。定下来以后告诉我几点，我来提醒你。'],
  [
    /连接一个常用服务|(?:怎么|帮我|我?想要?)(?:连接?|接入?|绑定)上?[^]{0,4}(?:飞书|企业微信|钉钉|微信读书)/,
    `在[应用连接](/app-connections)里设置。现在能连的有${VENDORS}，选一个，照着提示填好就行。`,
  ],
  [
    /连接没成功|(?:飞书|企业微信|钉钉|微信读书)[^]{0,4}(?:连不上|连接失败)/,
    '打开[应用连接](/app-connections)，点开没连上的那个：先看它写的错误，再把凭证重新粘贴一遍。过期的要先去对方的后台换一个。',
  ],
  [
    /照护交接|想问医生的问题清单/,
    '这些内容我还不会替你分类整理。先原样记进[随记](/notes?seg=timeline)，交接或体检时翻出来就能看。',
  ],
  [
    /^(?:请|帮我|给我|再|[，,\s])*加一?页|工作台里?[^]{0,4}加一?[页个]|(?:改|调整)(?:一?下)?我?的?工作台/,
    '这个要到[工作台](/custom)里说：把同一句话发在那一页的输入框里，做好了会先给你预览。',
  ],
]

/** What people ask any assistant for. */
export const USUAL: readonly Honest[] = [
  [
    /天气|(?:会不会|会|要)下[雨雪]吗?|(?:要|用)不?[要用]?带伞|气温|多少度|几度/,
    '天气我查不到，我连不上外面的网。怕忘了带伞的话，我可以提醒你。',
    ['明天早上八点提醒我带伞'],
  ],
  [
    /新闻|热搜|股票|股价|大盘|汇率|油价|彩票|比分|限行|快递到哪/,
    '外面的消息我看不到，不能乱说。你自己记下的事，我倒是都能帮你找。',
  ],
  [/调研|(?:上网|百度|谷歌|网上)[^]{0,4}(?:搜|查|找)|附近(?:的|有)/, RESEARCH],
  [/(?:发|做|写)[^了过]{0,8}(?:小红书|抖音|视频号|朋友圈|微博)/, PUBLISH],
  [/翻译|(?:英语|英文|日语|日文)怎么说/, '翻译我还不会，说错了反而误事。'],
  [
    /(?:写|拟|起草|润色|改)[^]{0,4}(?:邮件|文案|作文|论文|诗|代码|简历|周报|总结|演讲稿|请假条|情书|检讨|祝福语|文章)/,
    '替你写文章我还不会。你可以先把要点说给我，我记进随记，写的时候就不会漏。',
  ],
  [/(?:讲|说|来)[^]{0,4}故事|唱[^]{0,4}歌/, '这个我不拿手，硬来怕冷场。笑话倒有几个，想听就说一声。', ['讲个笑话']],
  [
    /(?:帮我|给我)?(?:订|买|点)(?:一?[张份个杯])?(?:机票|车票|火车票|高铁票|酒店|外卖|电影票|咖啡|奶茶)$|打个?车|导航|(?:给|帮我)[^]{1,8}(?:打电话|发短信|发微信)/,
    '这件事我替不了你。怕忘的话，告诉我几点，我来提醒你。',
  ],
]

const honestly = ([heard, said, choices]: Honest): Wish => ({ heard, lead: () => says(said, choices) })

/**
 * A plain day string is parsed as midnight UTC, so the weekday must be read in UTC too. In local
 * time, zones west of it would get the day before. Sunday is 0 and picks 日, Monday is 1 and picks
 * 一.
 */
const weekdayOf = (day: string) => `星期${'日一二三四五六'[new Date(day).getUTCDay()]}`
const nameOfToday = (today: string) => `${dayText(today)}${weekdayOf(today)}`

export const honestIdeas: readonly Wish[] = IDEAS.map(honestly)

export const honestWishes: readonly Wish[] = [
  {
    heard:
      /^(?:小汐|请问|那|[，,\s])*(?:你(?:都|还)?(?:能|会|可以)(?:帮我)?(?:(?:做|干)?(?:些|点)?(?:什么|啥|哪些)|干嘛)|你有(?:什么|哪些)(?:功能|本领|用)|(?:怎么用|使用)?帮助|怎么用|help|功能)(?:事情?|呢|呀|啊|忙)*(?:[?？!！。，][^，。]{0,12})?[。]?$/i,
    lead: () => ({ said: HELP, question: '试试看：', choices: EXAMPLES }),
  },
  {
    heard:
      /^(?:小汐|请问|[，,\s])*(?:你是谁|你叫什么(?:名字)?|你有名字|你是(?:什么|人|男|女|机器人|真人|AI)[^]{0,6}|介绍一下你?自己)(?:呀|啊|呢|吗|来着)?[?？]*$/i,
    lead: () => says('我是小汐，住在岚汐记里，帮你记事、找东西、安排每一天。我不是真人，不懂的事会直说。'),
  },
  {
    heard:
      /^(?:小汐|请问|告诉我|看看|[，,\s])*(?:你那[边儿里])?(?:现在|这会儿)?是?(?:几点|什么时间)(?:钟|了|呀|啊|呢|啦)*[?？]*([，,]今天[^，,]{0,4}(?:几|多少)[^，,]{1,8})?$/,
    // The date is added only if the same sentence goes on to ask for it, as in 现在几点，今天几号.
    lead: ({ clock, today }, [, asksDay]) => says(`现在 ${clock.time()}${asksDay ? `，${nameOfToday(today)}` : ''}。`),
  },
  {
    heard:
      /^(?:小汐|请问|[，,\s])*([^]{0,8}?)是?(?:几月)?(?:几号|几日|星期几|周几|礼拜几|什么日子|多少号)+(?:了|呀|啊|呢|来着)*[?？]*(?:[，,][^，,]{1,12})?$/,
    lead({ clock, today }, [, named = '']) {
      // Without a day in the words, today is meant. Otherwise readWhen turns words such as 明天 into
      // a day.
      const { day = today, rest } = readWhen(named, clock)
      // Anything left over besides 是 and 的 means that the question is about something other than a
      // plain day, such as a birthday, which the calendar can't answer.
      if (rest.replace(/[是的]/g, '')) return undefined
      // Repeats the day in the user's own words, less a final 是, which the sentence adds itself.
      return says(`${named.replace(/是$/, '') || '今天'}是${day.slice(0, 4)}年${dayText(day)}，${weekdayOf(day)}。`)
    },
  },
]
