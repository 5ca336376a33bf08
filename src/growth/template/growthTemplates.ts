/** The three "systems", each with its own names for the user, levels and currency. The server uses the same levels. */
export interface GrowthTemplate {
  id: string
  name: string
  tagline: string
  /** The name by which the system addresses the user. */
  userTitle: string
  personaDesc: string
  currencyName: string
  /** In ascending order. The first level starts at 0. */
  levels: readonly { title: string; requiredGrowth: number }[]
  theme: { primary: string; accent: string; pageBg: string; cardBg: string }
}

export const DEFAULT_GROWTH_TEMPLATE_ID = 'stellar'

const THRESHOLDS = [0, 100, 300, 800, 2000, 5000, 12_000, 30_000]
const realms = (titles: string) =>
  titles.split(' ').map((title, index) => ({ title, requiredGrowth: THRESHOLDS[index]! }))
const sky = (colour: string) => `linear-gradient(${colour}, var(--background) 40%)`

const TEMPLATES: readonly GrowthTemplate[] = [
  {
    id: 'stellar',
    name: '岚汐系统',
    tagline: '星轨守望者与你同行，记录即拾星。',
    userTitle: '执星者候选人',
    personaDesc: '温柔而神秘的星轨守望者，用星象意象见证你的成长。',
    currencyName: '星币',
    levels: realms('微光者 拾星者 执星者 星轨编织者 星域主宰 岚汐本体'),
    theme: {
      primary: '#8b7ff0',
      accent: '#c9b8ff',
      pageBg: sky('rgb(76 63 171 / .16)'),
      cardBg: 'rgb(139 127 240 / .1)',
    },
  },
  {
    id: 'cultivation',
    name: '修仙系统',
    tagline: '叮！上古系统已绑定宿主，红尘历练即刻开始。',
    userTitle: '宿主',
    personaDesc: '高冷略带毒舌的上古系统，督促宿主日课不辍、破境飞升。',
    currencyName: '灵石',
    levels: realms('凡人 练气 筑基 金丹 元婴 化神 渡劫 大乘'),
    theme: {
      primary: '#c9a254',
      accent: '#e8cf9a',
      pageBg: sky('rgb(60 52 32 / .35)'),
      cardBg: 'rgb(201 162 84 / .1)',
    },
  },
  {
    id: 'arena',
    name: '竞技系统',
    tagline: '赛季已开启，每一份记录都是一场晋级赛。',
    userTitle: '挑战者',
    personaDesc: '干脆利落的赛场教练，用赛程与段位推动你保持连胜。',
    currencyName: '勋章',
    levels: realms('青铜 白银 黄金 铂金 钻石 大师 宗师'),
    theme: {
      primary: '#d9703c',
      accent: '#f3b98c',
      pageBg: sky('rgb(122 55 28 / .2)'),
      cardBg: 'rgb(217 112 60 / .1)',
    },
  },
]

export const listGrowthTemplates = (): readonly GrowthTemplate[] => TEMPLATES

/** Returns the first template if the id is unknown. */
export const getGrowthTemplate = (id?: string | null): GrowthTemplate =>
  TEMPLATES.find((template) => template.id === id) ?? TEMPLATES[0]!
