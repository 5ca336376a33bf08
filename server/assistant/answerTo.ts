/** What 小汐 says where nothing is asked for, or nothing that it can do. */

interface Answer {
  about: RegExp
  texts: string[]
  /** Words that it has an answer to. */
  suggestions?: [string, string]
  /** Fits also a question. Anything else would sound like a yes there. */
  isNoYes?: true
}

/** The app says this by itself, when somebody's first chat is about a goal. Its title may speak of sleep, or of a sum. */
export const SHARED_GOAL = /分享了一个目标：/

const IN_DANGER: Answer = {
  about: /不想活|想死(?!我|你)|自杀|自残|轻生|活不下去|活着没意思|结束(?:自己的)?生命/,
  texts: [
    '谢谢你告诉我。这种时候不要一个人扛着：现在就给信得过的人打个电话，或者拨 12356，那里有人听你说。要是马上有危险，请打 120 或 110。',
  ],
  isNoYes: true,
}

const ANSWERS: Answer[] = [
  {
    about: SHARED_GOAL,
    texts: ['一步一步来，先做最小的那一步就好。'],
    suggestions: ['今天有点累', '今天有什么安排'],
  },
  {
    about:
      /(?:妈|爸|爷|奶|姥|外婆|外公|老公|老婆|孩子|宝宝|女儿|儿子|朋友|同事|猫|狗)[^，,。]{0,6}(?:生病|病了|住院|发烧|不舒服|做手术)/,
    texts: ['你一定很担心。先陪着，别的事都可以晚点再说。吃药、复查的时间告诉我，我来记着。'],
    suggestions: ['有点累', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /生病|感冒|发烧|头疼|头痛|胃疼|肚子疼|牙疼|不舒服|疼死|难受死|咳嗽/,
    texts: ['难受的时候什么都先放一放。喝点温水，躺一会儿；要是一直不见好，记得去看医生。'],
    suggestions: ['谢谢你', '今天有什么安排'],
    isNoYes: true,
  },
  {
    about: /失恋|分手|离婚|吵架|吵了一架|被骂|挨骂|被裁|失业|去世|走了很难/,
    texts: [
      '这一下挺疼的吧。不用马上好起来，想说就说，我听着。',
      '换了谁都会难受。今天先照顾好自己，吃口热的，别的明天再说。',
    ],
    suggestions: ['有点难过', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /累(?!计|积)|困(?!难|惑)|疲惫|没精神|加班(?:到|了|[好真太])|[又还]在?加班|熬夜/,
    texts: [
      '听起来今天耗了不少力气。先喝口水，把肩膀放下来，剩下的事可以晚一点再想。',
      '辛苦了。今晚就少做一件事吧，把这件事留给明天精神更好的你。',
    ],
    suggestions: ['有点睡不着', '谢谢你'],
    isNoYes: true,
  },
  {
    about:
      /难过|伤心|想哭|哭了|委屈|焦虑|紧张|害怕|烦|压力|孤单|孤独|寂寞|崩溃|失落|沮丧|心情(?:不好|很差|好差)|不开心|不高兴|生气|气死|郁闷|迷茫|没通过|没考上|失败|我(?:怎么|真|好|太)(?:这么|是)?(?:笨|蠢|没用|差劲)/,
    texts: [
      '嗯，我在。不用急着想清楚，先做一件让自己舒服一点的小事。',
      '这种感觉确实不好受。先别急着解决它，慢慢呼一口气。',
    ],
    suggestions: ['还是有点烦', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /无聊|没意思|没事做/,
    texts: ['那就允许自己发一会儿呆。或者下楼走一圈，回来跟我说说看见了什么。'],
    suggestions: ['今天有什么安排', '有点累'],
  },
  {
    about: /^(?:今天)?(?:是)?我?(?:的)?生日|我(?:过|的)?生日/,
    texts: ['生日快乐！愿这一岁，想做的事都慢慢做成。'],
    suggestions: ['谢谢你', '今天很开心'],
  },
  {
    about: /(?:新年|元旦|春节|中秋|节日|圣诞|周末)快乐|新年好|过年好/,
    texts: ['同乐呀！愿你今天有好吃的，也有人陪。'],
    suggestions: ['谢谢你', '今天很开心'],
  },
  {
    about:
      /开心|高兴|太好了|太棒了|成功|终于|(?:通过|考过|考上|拿到|录取)[^没不]{0,8}了|升职|恭喜|涨工资|好消息|幸福|好幸运/,
    texts: [
      '真好，隔着屏幕都替你高兴！在随记里记一笔吧，过几个月再翻到会很甜。',
      '值得庆祝一下！这一路你自己最清楚有多不容易。',
    ],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /晚安|(?:去|要|先|该)睡了|睡觉(?:了|去)|失眠|睡不着|没睡好/,
    texts: ['那就把今天放在这里吧，没做完的留给明天。晚安，做个轻一点的梦。'],
    suggestions: ['晚安', '有点睡不着'],
  },
  {
    about: /早上好|早安|^早[啊呀]?[!！。]*$/,
    texts: ['早呀！今天感觉怎么样？'],
    suggestions: ['今天很开心', '还有点困'],
  },
  {
    about: /中午好|下午好|晚上好/,
    texts: ['你好呀，今天过得怎么样？'],
    suggestions: ['今天很开心', '有点累'],
  },
  {
    about: /谢谢|感谢|多谢|谢啦/,
    texts: ['不客气，能帮上忙就好。', '跟我不用这么客气，随时叫我。'],
    suggestions: ['晚安', '今天有什么安排'],
  },
  {
    about: /再见|拜拜|回头见|先这样|下次聊/,
    texts: ['好，去忙吧。想说话的时候我都在。'],
    suggestions: ['谢谢你', '晚安'],
  },
  {
    about: /你(?:真|好|太|很|最)(?:棒|好|聪明|可爱|厉害|贴心|温柔)|(?:爱|喜欢|想)你(?:了|呀|哦)?[!！~。]*$/,
    texts: ['听你这么说，我也很开心。有你来说说话，真好。'],
    suggestions: ['今天很开心', '今天有什么安排'],
  },
  {
    about: /你(?:真|好|太|很|怎么这么)(?:笨|傻|差|烂|蠢|没用)|听不懂人话|答非所问|没用的?东西|什么都不会/,
    texts: ['对不起，让你失望了。换个短一点的说法，我再试一次；做不到的我会直说。'],
    suggestions: ['你能做什么', '没关系'],
  },
  {
    about: /你(?:怎么|为什么)(?:没|不|又|老是)/,
    texts: ['对不起，这次没帮上你。想让我记着的事，带上时间再说一遍就好。'],
    suggestions: ['没关系', '今天有什么安排'],
    isNoYes: true,
  },
  {
    about: /^你(?:今年|现在|也)?(?:几岁|多大|吃(?:饭|了)|在(?:干嘛|干什么|做什么|忙)|睡|累|开心|有[男女]?朋友)/,
    texts: ['我不用吃饭，也不用睡觉，一直在这里。你呢，今天怎么样？'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /陪我(?:聊|说)|聊聊|聊天|说说话/,
    texts: ['好呀，我听着。现在心里最惦记的是哪一件事？'],
    suggestions: ['有点累', '今天很开心'],
    isNoYes: true,
  },
  {
    about: /想写[点些]?(?:什么|东西)/,
    texts: ['那就从今天最想留下的一幕写起，一句话也算。说给我，我来记。'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /天气(?:真|很|太|特别|不错|好)|阳光|出太阳/,
    texts: ['这样的天，出门走一圈看看吧。回来跟我说说遇见了什么。'],
    suggestions: ['今天很开心', '有点累'],
  },
  {
    about: /饿了|好饿|好渴|渴了/,
    texts: ['先去吃点热的，别饿着自己。别的事等你吃饱了再说。'],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /对不起|不好意思|抱歉/,
    texts: ['没关系的，别放在心上。'],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /你好|您好|在吗|在不在|^hi\b|^hello|^嗨|^哈[喽啰]|^小汐[!！~，,。?？]*$/i,
    texts: ['在呢。今天过得怎么样？', '你好呀，我是小汐。待办、记账、日记、目标，说一句就好。'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /^(?:好[的吧呀啊哦]?|嗯+|哦+|噢|行|可以|知道了|明白了?|没关系|没事|ok|哈+|嘻+|嘿+|呵+)[。!！~，,]*$/i,
    texts: ['嗯嗯。想到什么随时跟我说。'],
    suggestions: ['今天有什么安排', '你能做什么'],
  },
]

/** Whoever tells more asks for more than a kind word. */
const MOST_LETTERS = 60
/** It may hold a word of feeling, whose answer would sound like a yes. */
const WISH =
  /^(?!.*(?:谢|你(?:怎么|为什么)[没不]))(?:.*(?:请|(?:提醒|帮|叫|给)我|能不能|可不可以)|(?:小汐|[，,\s])*(?:帮|把|打开|关闭|关掉|设置|删除?|取消|新建|创建|添加|记录?一?下|播放|开始|停止|换成?|改成?|查|找|搜))/s
const QUESTION = /[?？]|[吗呢]$|为什么|怎么|什么|多少|哪[里个些]|谁|几[个点天]/
/** What has happened, or how it is. */
const STORY = /了|过|着|觉得|感觉|发现|昨天|今天|刚才|最近|我/

const CAN_DO = [
  ['明天下午三点提醒我取快递', '今天有什么安排', '午饭花了 26 元'],
  ['推荐一段睡前冥想', '专注 25 分钟', '这个月花了多少'],
]
/** Somebody may have asked for something: what sounds like a yes would be believed. */
const NOT_UNDERSTOOD = ['这句话我没听懂，什么也没有做。', '这件事我还不会，什么也没有做。']
const NO_ANSWER = ['这个我答不上来，不想随便说一个给你。', '这个问题我还不会答。']
export const KEEP_STORY = '记进随记'
export const LISTENED = ['嗯，我听着呢。', '嗯，听到了。']

interface Answered {
  text: string
  suggestions?: [string, string]
  /** What would have worked, where nothing was understood. */
  choices?: string[]
  /** Stands above those. */
  question?: string
}

/** The same words in the same chat get another answer the next time. */
export function answerTo(text: string, turn: number): Answered {
  const pick = <T>(all: readonly T[]) => all[turn % all.length]!
  if (IN_DANGER.about.test(text)) return { text: pick(IN_DANGER.texts) }
  const isWish = WISH.test(text)
  const isQuestion = QUESTION.test(text)
  const isTalk = text.length <= MOST_LETTERS && !isWish
  const found = ANSWERS.find(({ about, isNoYes }) =>
    about === SHARED_GOAL ? about.test(text) : isTalk && (isNoYes || !isQuestion) && about.test(text),
  )
  if (found) return { text: pick(found.texts), suggestions: found.suggestions }
  if (!isWish && !isQuestion && STORY.test(text))
    return { text: pick(LISTENED), question: '要留住它吗？', choices: [KEEP_STORY, '不用了'] }
  return { text: pick(isQuestion && !isWish ? NO_ANSWER : NOT_UNDERSTOOD), choices: pick(CAN_DO) }
}

/** Has a kind word for it. */
export const isTalk = (text: string): boolean => !!answerTo(text, 0).suggestions
