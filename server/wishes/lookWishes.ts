/** 把记忆放到第二个 · 换成绿色的主题 · 撤销换肤 · 做一个奶油色的主题 */
import { BUILTIN_THEMES, type BuiltinThemeId } from '../../src/shell/theme/builtinThemes.ts'
import { themesOf } from '../resources/proposedThemes.ts'
import { nameColors, readColors } from '../resources/themeColors.ts'
import { TAB_NAMES } from '../settings/navLayout.ts'
import { applyTheme, createTheme, moveNavTab, restoreLook, UNDO } from '../tools/lookTools.ts'
import { asking } from './asking.ts'
import { readNumber } from './readWhen.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** As people call them besides. */
const OTHER_TABS: Partial<Record<string, string>> = { 首页: '助理', 工作台: 'zu' }
/**
 * Longest first, because a pattern takes the first name that fits and could stop at a short one
 * that begins a longer one.
 */
const TABS = [...TAB_NAMES, ...Object.keys(OTHER_TABS)].sort((a, b) => b.length - a.length).join('|')

/**
 * The first row that fits wins, so the order matters: 暗夜紫 is purple and not dark, 粉红 is rose and
 * not crimson, but 浅紫 is light.
 */
const PALETTES: readonly [words: RegExp, palette: BuiltinThemeId][] = [
  [/森林|绿/, 'forest'],
  [/浅|白|亮|日间/, 'light'],
  [/粉|马卡龙/, 'rose'],
  [/石墨|灰/, 'graphite'],
  [/红/, 'crimson'],
  [/琥珀|黄|金|橙|橘|暖/, 'amber'],
  [/紫|默认/, 'purple'],
  [/深|暗|黑|夜/, 'dark'],
]
/** 灰扑扑的，换个红火点的: what is wanted, without what is disliked. */
const WANTS = /[换想要来弄变改]|有没|[有能][^，,]{0,6}[吗不]|喜欢|还是|好看/
export function wantedLook(text: string): string {
  const clauses = text.split(/[，,。！!；;\s]+/).filter(Boolean)
  // 太暗了，换个绿的 keeps only 换个绿的. Where no clause tells a wish, all of them are kept.
  const wanted = clauses.filter(
    (each) => (WANTS.test(each) || /^[^的]{1,3}的$/.test(each)) && !/不(?:喜欢|好看|想|要)|太|有点|看腻/.test(each),
  )
  return (wanted.length ? wanted : clauses).join('，')
}
export const paletteIn = (text: string) => PALETTES.find(([words]) => words.test(text))?.[1]

/**
 * None of these pieces may catch a group: changeTheme joins all that was caught into the name of
 * the look, and a word caught here would end up in it.
 */
const THEME = '(?:主题色?|皮肤|配色|外观|界面|背景|模式)'
const CHANGE = '(?:换|改|切换?|调|变|整|来|用|设置?|打开|开启?|恢复)(?:成|到|为|回|上|一?[个下])*'
const STYLE = '(?:模式|风格?|系)'
const PLAIN = `(?:深色|浅色|暗色|亮色|暗黑|夜间|日间|黑夜|白天)${STYLE}?`

/**
 * Only the form that was heard fills its group, and the others join as nothing. A theme of one's
 * own with that name goes before the built-in ones, and of several the last in the list is taken.
 */
function changeTheme({ world, userId }: Hearing, [, ...found]: readonly string[]): Reply | undefined {
  const wanted = found.join('').replace(/[「」“”"的]/g, '')
  const own = themesOf(world)
    .all(userId)
    .reverse()
    .find(({ name }) => typeof name === 'string' && wanted.length > 1 && name.replace('的', '') === wanted)
  // A light blue is no light theme.
  const colors = readColors(wanted)
  const theme = own?.id ?? paletteIn(colors.join('') || wanted)
  if (theme) return does(applyTheme, { theme })
  // A colour that no theme has leads to a question ending in MAKE_ONE, which a later wish waits
  // for. With neither theme nor colour nothing is decided.
  return colors.length ? asks(`还没有${wanted}的主题，${MAKE_ONE}`, [`做一个${wanted}的主题`, '不用了']) : undefined
}
const MAKE_ONE = '要做一个吗？'

/** 还是原来紫色那个深色吧 · 暗夜紫 · 森林 */
const ONLY_LOOK =
  /^(?=.{2,16}$)(?:算了)?(?:还是|那个|那种|这个|原来|之前|刚才|主题|模式|颜色|森林|石墨|琥珀|马卡龙|[就用要换回成的色深浅暗亮夜黑白灰绿烟紫粉赤红金黄橙])+吧?$/
/**
 * ONLY_LOOK also fits 还是那个, which names no look, so a word that does is asked for as well.
 */
const NAMES_LOOK = /^换成|色|主题|模式|森林|石墨|琥珀|马卡龙|[深浅暗夜烟赤][紫绿粉红灰黄金橙]/

const THEME_NAMES = BUILTIN_THEMES.map(({ name }) => name)
const ALL_THEMES = `有${THEME_NAMES.join('、')}，说「换成${THEME_NAMES[0]}」这样就行。想先看看样子，去[主题与排版](/profile/theme)。你说颜色，我也能另做一个。`

const ASK_COLORS =
  '好，我来配颜色；背景图和图案我还画不了。想要什么颜色？一两种都行，比如「奶油色配绿色」，想要深色的底也告诉我。'
const PROMPT = /我想制作自己的 ?App ?主题[^]*?(?:主题预览。?|$)/

/** 奶油色、带猫咪背景 */
function makeTheme({ text }: Hearing): Reply {
  // The ready-made sentence is cut out first, so that only what was told besides it is searched
  // for colours.
  const told = text.replace(PROMPT, '')
  const colors = readColors(told).slice(0, 2)
  if (!colors.length) return says(ASK_COLORS)
  const isDark = /深|暗|黑|夜/.test(told)
  // A dark theme gets 深 before its name, unless its first colour is 黑, which says so already.
  const name = `${isDark && colors[0] !== '黑' ? '深' : ''}${nameColors(told)}`
  const [, subject = ''] = /带(?:有|着)?([^，、。]{1,8}?)的?(?:背景|图案)/.exec(told) ?? []
  // 绿色的背景 is only a colour, while 猫咪背景 is a picture, and that is handed on in `missing`.
  const hasPicture = /(?<!色的?)(?:背景|图案|图片|壁纸|照片)/.test(told)
  return does(createTheme, { name, colors, isDark, missing: hasPicture ? `${subject}背景` : undefined })
}

export const ASK_LOOK = '想换成哪一种？'
export const LOOKS = ['换成绿色的主题', '换成浅色', '换成深色']
/**
 * `as const` makes this a tuple, which can be spread into the arguments of `says`.
 */
export const BY_ITSELF = ['主题还不会自己换，说一声我就换。', ['换成深色', '换成浅色']] as const

/** What dazzles is no colour that is wanted. */
export const DAZZLES = /白底|[太好这么那]*[亮白][晃屏瞎花][晃晃的]*|[太好这么那]+[亮白]|晚上|半夜|白屏/g

const MOVING = '(?:动画(?!片)|动效|特效|会[动飘闪转晃]的)'
const GOES = '(?:[动飘闪转]|晃(?![眼得瞎]))'
const SCREEN = '(?:背景|界面|屏幕|画面|页面|图案|花纹)'
/** 动画能关吗，晃眼 · 背景能不能别动了 · 屏幕上一直动来动去的，能停了不 */
export const MOVES = new RegExp(
  `^(?!.*(?:[看追播放]动画|动画片|孩子|娃|宝)).*(?:${[
    `${MOVING}[^，,。]{0,6}(?:[关停去减少晃晕卡烦花]|太多|没了|别)`,
    `(?:[关停去]掉?了?|减少?|别要|不要)[^，,。]{0,3}${MOVING}`,
    '一[闪晃跳]一[闪晃跳][^。]{0,12}(?:[关停晕花烦]|别|不闪|去掉)',
    '[动晃飘]来[动晃飘]去[^。]{0,8}(?:[关停晕花]|别|去掉)',
    `${SCREEN}[^，,。]{0,6}(?:别|不要|不)(?:老|再|一直|总)*(?:是|在)*${GOES}`,
    `${SCREEN}[^，,。]{0,3}(?:一直|老|总)(?:是|在)*(?:那[儿里]?)?${GOES}`,
  ].join('|')})`,
)
export const STILL = '会动的效果跟着设备走：在手机或电脑的设置里打开「减少动态效果」，这里就静下来了。'

/**
 * The last form lets 背景换成绿色 pass, since a colour can be changed.
 */
const PICTURES = asking(
  '把?(?:(?:换|改|设置?)(?:一?[个张下])?(?:[^，。]{1,6}的)?(?:聊天|手机)?(?:壁纸|背景图?片?|桌面)|[用拿][^，。]{1,12}[当做作](?:聊天|手机)?(?:壁纸|背景|桌面)|(?:壁纸|背景图?)(?:能|可以)?(?:换|改|设)(?:成|为)(?![^，。]*色)[^，。了]{1,12})',
)
const NO_PICTURES = '壁纸我还换不了，能换的是整套颜色：说「换成森林」，或者去[主题与排版](/profile/theme)里挑。'

export const lookWishes: readonly Wish[] = [
  {
    heard: PICTURES,
    lead({ text, isAnswer }) {
      if (isAnswer) return undefined
      // 换个有花的背景，粉一点的
      const [color = ''] = /[粉红绿紫黄黑灰白暖](?:一?[点些]|色|嫩)/.exec(text) ?? []
      // Only a colour with 点, 些, 色 or 嫩 behind it counts: 粉一点 gives rose, and without such words
      // there is just the answer about pictures.
      const theme = paletteIn(color)
      return theme
        ? { ...does(applyTheme, { theme }), said: '\n\n带图的背景我还换不了，先换了颜色。' }
        : says(NO_PICTURES)
    },
  },
  {
    heard: MOVES,
    lead: ({ text, isAnswer }) => (isAnswer || text.length > 30 ? undefined : says(STILL)),
  },
  {
    heard: asking(
      `把?[「“\\s]*(${TABS})[」”\\s]*(?:标签|页面|那?一?[页栏个])?(?:放|移动?|挪|排|调|换|摆)(?:到|在|成|去)?(?:第([一二两三四五六七八九1-9])[个位栏]?|(最?前面?|最前头|开头|首位)|(?:最后面?|末尾|最末))(?:的?位置)?[去来]?`,
    ),
    // 第二个 fills `place` and 最前面 fills `isFirst`; where both are empty the end was named. The
    // pattern reads no place above 9, so 9 can stand for the last.
    lead(_, [, name = '', place, isFirst]) {
      const tab = OTHER_TABS[name] ?? name.toLowerCase()
      return does(moveNavTab, { tab, place: isFirst ? 1 : place ? readNumber(place) : 9 })
    },
  },
  {
    heard: asking(
      `(?:撤销|撤回|取消)(?:刚才的?|刚刚的?|本次|这次)?(?:换肤|换?主题|换?皮肤)|把?(?:主题|皮肤|颜色)?(?:换|改|变)回(?:来|去|(?:原来|之前|刚才)的?(?:样子|主题|皮肤|颜色)?)|把?(?:颜色|主题|皮肤|界面)[弄搞][^，,。]{0,2}了?[，,]*(?:恢复|还原|[变换]回来?)(?:一下)?|(?:恢复|换回|变回|改回)(?:成|到)?(?:原来|之前|一开始|最初|最开始|原先)的?(?:主题|皮肤|样子|颜色)`,
    ),
    lead: () => does(restoreLook, {}),
  },
  {
    // 算了还是原来那个
    heard: /^(?:算了)?[，,]?还是(?:用|换回?)?(?:原来|之前|以前|最开始)(?:的|那[个种套])*吧?[。!！]*$/,
    // 还是原来那个 may be about anything, so one of the four latest answers must have offered the undo.
    // `answers` begins with the newest.
    lead: ({ answers }) =>
      answers.slice(0, 4).some((said) => said.includes(UNDO)) ? does(restoreLook, {}) : undefined,
  },
  {
    after: UNDO,
    lead: ({ text }) =>
      /^(?:撤销|撤回|不喜欢|不好看|难看|(?:太|好)?丑|还是(?:原来|刚才|之前|上一?个|那个|以前))/.test(text)
        ? does(restoreLook, {})
        : undefined,
  },
  {
    heard: new RegExp(
      `^(?:都|现在|还)*(?:有|能换|可以换|能选|可以选)(?:什么|哪些|哪几[个种]|啥|几[个种])(?:别的|其他)?的?(?:${THEME}|颜色)|(?:${THEME}|颜色)(?:都|还)*(?:有|能换|可以换|能选|可以选)(?:什么|哪些|哪几[个种]|啥|几[个种])`,
    ),
    lead: () => says(ALL_THEMES, ['换成森林', '换成浅色', '换成烟紫']),
  },
  {
    // 屏幕太亮了，半夜看着晃眼
    heard:
      /^(?=.{4,40}$)(?!.*(?:白天|太阳|外面|看不清))(?=.*(?:屏|界面|背景|底|页面|手机|app|你这))(?=.*(?:刺眼|刺得|晃眼|晃得|睁不开|晃瞎|伤眼|瞎)|.*太亮.*(?:夜|晚|凌晨|关灯)|.*(?:夜|晚|凌晨|关灯).*太亮)/i,
    // In 屏幕太亮了，半夜看着晃眼 the 亮 is the complaint, but paletteIn would read it as light. With DAZZLES
    // cut out no colour is left, and dark is applied. If a colour is still found, nothing is
    // decided here.
    lead: ({ text }) =>
      paletteIn(wantedLook(text).replace(DAZZLES, '')) ? undefined : does(applyTheme, { theme: 'dark' }),
  },
  {
    heard: /^.{0,6}(?:深色|浅色|夜间|暗黑|日间|护眼).{0,4}(?:怎么|在哪|哪里).{0,6}$/,
    lead: () => says('说一声就换，也可以去[主题与排版](/profile/theme)里挑。', ['换成深色', '换成浅色']),
  },
  {
    heard: asking('(?:主题|颜色|界面)?(?:跟随系统|自动(?:变|换|切换?)(?:成|到)?(?:主题|颜色|深色?|暗色?|黑)?)'),
    lead: () => says(...BY_ITSELF),
  },
  { heard: PROMPT, lead: makeTheme },
  {
    heard: asking(
      `(?:制?做|制作|设计|生成|创建|弄|搞|来|配)(?:一?[个套款种])?[^？?]{0,60}?(?:主题|皮肤|配色)(?:[，,。][^？?]{0,40})?`,
    ),
    lead: makeTheme,
  },
  {
    heard: asking('(?:关闭|关掉|退出)(?:深色|夜间|暗黑|黑夜)(?:模式)?'),
    lead: () => does(applyTheme, { theme: 'light' }),
  },
  {
    heard: asking(
      [
        `${CHANGE}([^，。了过]{1,10}?)的?${THEME}`,
        `(?:把?${THEME}(?:的?颜色)?)?(?:能不能|可以|能)?${CHANGE}([^，。了过]{1,4}色|[亮暗深浅]一?[点些])的?`,
        `${CHANGE}(${PLAIN})|((?:深色|浅色|暗色|亮色|暗黑)${STYLE}?|(?:夜间|日间)模式|[亮暗]一?[点些])`,
        `(?:一?[个款套])?([^，。了过]{1,4}色)的?(?:主题|皮肤|界面|外观)`,
      ].join('|'),
    ),
    lead: changeTheme,
  },
  {
    heard: asking(
      `${THEME}?(?:能不能|可以|能)?(?:换|改)(?:一?[个下种套])*(?:[^，。]{0,6}的|新)?(?:主题|皮肤|配色|颜色)|不(?:喜欢|好看)(?:这个|现在的?)(?:主题|皮肤|配色|颜色|界面)`,
    ),
    lead: () => asks(ASK_LOOK, LOOKS),
  },
  {
    heard: ONLY_LOOK,
    lead({ text, isAnswer }) {
      // A bare 森林 that answers a question may mean something else, so it changes no theme.
      const theme = !isAnswer && NAMES_LOOK.test(text) && paletteIn(text)
      return theme ? does(applyTheme, { theme }) : undefined
    },
  },
  {
    after: MAKE_ONE,
    // 好 names no colour, so makeTheme reads the sentence said before it, which is the first in
    // `earlier`.
    lead: ({ text, earlier: [wanted = ''], ...hearing }) =>
      /^(?:好|要|行|嗯|可以|做)/.test(text) ? makeTheme({ ...hearing, earlier: [], text: wanted }) : undefined,
  },
  {
    after: ASK_COLORS,
    lead(hearing) {
      // Whoever leaves the choice open gets 奶油色. Other words without a colour are no answer to the
      // question, and nothing is made of them.
      const text = /随便|都[行可]|你[定选来]/.test(hearing.text) ? '奶油色' : hearing.text
      return readColors(text).length ? makeTheme({ ...hearing, text }) : undefined
    },
  },
]
