/** 字体调大一点 · 换个形象 · 声音小一点: what only the user's own hand sets, and where. */
import { COMPANIONS } from '../../src/companion/companions.ts'
import { asking } from './asking.ts'
import { says, type Wish } from './Wish.ts'

/**
 * Answers wishes about settings that can't be changed from the chat, by saying where the user can
 * change them. PLACES pairs the source of a pattern with a reply and, for some, with choices;
 * settingWishes wraps each source with asking() and makes a row of it. SET and MORE are the loose
 * verbs and endings that sized() puts around a thing and its sizes, and both may match nothing.
 */
const SET = '(?:能不能|可以|能|再|调|开|关|放|弄|变|改|换|设|得)*'
const MORE = '(?:一?[点些]儿?|了)*'
/** 声音太大了，小一点 */
const sized = (what: string, sizes: string) =>
  `把?${what}(?:的?(?:大小|声音))?(?:也|有点|有些|太|好)*${SET}[${sizes}]${MORE}(?:[，,]?${SET}[${sizes}]${MORE})?|${SET}[${sizes}]${MORE}${what}|${what}(?:大小)?(?:在哪|怎么)${SET}`

/**
 * The names go into a pattern unescaped, so they must hold no characters special to a regular
 * expression. The reply leaves out the first one, so the order of COMPANIONS matters.
 */
const FIGURES = Object.values(COMPANIONS).map(({ name }) => name)

export const VOLUME = '音量我调不了，按设备上的音量键就行。想让声音停下来，就说「别放了」。'
const LETTERS = '字体大小要你自己选：[主题与排版](/profile/theme?tab=markdown)，点一下就变。'
/** 字体换圆一点 · 能换成楷体吗 */
const SHAPES = /圆|方|[宋楷黑仿]体|手写|可爱|好看|丑|艺术|卡通|[加变]?粗|细|换[个种一]|样式/
const ONLY_SIZE = '字体的样子我还换不了。字的大小和正文的排版能选，去[主题与排版](/profile/theme?tab=markdown)看看。'
/**
 * 字体换圆一点 speaks of shape and gets ONLY_SIZE. As soon as 大, 小 or 看不清 occurs, size wins and LETTERS
 * is said.
 */
export const aboutLetters = (text: string): string =>
  SHAPES.test(text) && !/[大小]|看不?清/.test(text) ? ONLY_SIZE : LETTERS

const PLACES: readonly [words: string, said: string, choices?: readonly string[]][] = [
  [`${sized('(?:声音|音量)', '大小高低轻响')}|[大小]一?点?儿?声${MORE}|(?:打?开|调成?)?静音(?:模式)?`, VOLUME],
  [sized('(?:字体?|字号|文字|字儿)', '大小'), LETTERS],
  [
    `${sized('(?:屏幕|亮度|屏幕亮度)', '亮暗高低')}`,
    '屏幕的亮度要在设备的设置里调。也可以换个主题，看着会舒服些。',
    ['换成深色', '换成浅色'],
  ],
  [
    `把?(?:你|小汐)?(?:换|改|变)(?:成|一?[个下种只条])*(?:[^，。]{0,6}的)?(?:你的?)?(?:形象|角色|样子|外形|造型|小人|动物|宠物|小?[猫狗兔熊]|${FIGURES.join('|')})(?:陪我)?`,
    `能换成${FIGURES.slice(1).join('、')}。打开[管家设置](/assistant-settings)，点「陪伴角色」就能选。`,
  ],
  [
    '把?(?:提示音|铃声|通知音?|震动)(?:给我|都|先)?(?:关|换|改|调)(?:掉|了|一?下|一?个)*',
    '通知和铃声在[提醒设置](/profile/ringtone)里改。',
  ],
  [
    '把?(?:你|那个|这个|屏幕上|旁边|的)*(?:小人|小?动物|宠物|小东西|形象)(?:给我)?(?:关|去|藏|隐藏|弄走|收)(?:掉|了|起来)?',
    '打开[管家设置](/assistant-settings)，在「陪伴角色」里改。',
  ],
  [
    '(?:你|小汐)?(?:换|改|起|取)(?:一?[个下])*(?:你的?)?(?:名字?|称呼)',
    '我的名字在[管家设置](/assistant-settings)里改，你的昵称在[个人信息](/profile/info)里改。',
  ],
  [
    '把?(?:底部|底下|下面|下边)?的?(?:标签|导航|菜单)栏?(?:的?顺序|的?位置)?(?:能不能|可以|能|怎么)*(?:换|改|调|排|动)(?:一下|整|顺序|位置|个)*',
    '能换，比如说「把记忆放到第二个」。也可以去[导航与标签](/profile/nav-layout)里自己拖。',
  ],
  ['(?:换|改|设置?)(?:一?[个张下])*(?:我的?)?(?:头像|昵称)', '头像和昵称都在[个人信息](/profile/info)里改。'],
]

export const settingWishes: readonly Wish[] = PLACES.map(([words, said, choices]) => ({
  heard: asking(words),
  // What answers an earlier question isn't taken as a wish for a setting, even if its words fit.
  lead: ({ isAnswer }) => (isAnswer ? undefined : says(said, choices)),
}))
