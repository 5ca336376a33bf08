/** All plug-ins, as plain data without imports: the code of a page is only loaded when it is opened. */

type PluginKind = 'page' | 'tool' | 'connector'

export type PluginNavPlace = 'quick' | 'connections' | 'more' | 'sidebar'

export interface PluginPageDecl {
  /** The path segments after "/p/" and the plug-in's id. Empty for its start page. */
  slug: readonly string[]
  title: string
  /** The page is locked until the user has this skill. */
  skillId?: string
}

export interface PluginNavEntry {
  places: readonly PluginNavPlace[]
  /** The sidebar group that shows the entry. */
  sidebarGroup?: string
  label: string
  description?: string
  /** The name of an icon in `getPluginIcon`. */
  icon: string
  skillId?: string
  /** Entries are sorted in ascending order. The default is 100. */
  order?: number
  /** The address to open, by default the plug-in's start page. */
  path?: string
}

export interface PluginManifest {
  id: string
  name: string
  version: string
  kind: readonly PluginKind[]
  description: string
  defaultEnabled: boolean
  pages: readonly PluginPageDecl[]
  nav?: readonly PluginNavEntry[]
  /** Addresses of these pages in earlier releases. They are locked by the same skill. */
  legacyRoutePrefixes?: readonly string[]
}

export const pluginManifests: readonly PluginManifest[] = [
  {
    id: 'habits',
    name: '习惯打卡',
    version: '1.0.0',
    kind: ['page', 'tool'],
    description: '每日/每周习惯打卡、连续天数与打卡日历',
    defaultEnabled: true,
    pages: [{ slug: [], title: '打卡', skillId: 'habits' }],
    nav: [
      { places: ['quick'], sidebarGroup: 'goals', label: '打卡', icon: 'CalendarCheck', skillId: 'habits', order: 10 },
    ],
    legacyRoutePrefixes: ['/habits'],
  },
  {
    id: 'finance',
    name: '记账',
    version: '1.0.0',
    kind: ['page', 'tool'],
    description: '收支记录、分类统计与月度分析',
    defaultEnabled: true,
    pages: [
      { slug: [], title: '记账', skillId: 'finance' },
      { slug: ['create'], title: '记一笔' },
      { slug: ['detail'], title: '账单详情' },
      { slug: ['statistics'], title: '统计分析' },
    ],
    legacyRoutePrefixes: ['/finance'],
  },
  {
    id: 'white-noise',
    name: '白噪音',
    version: '1.0.0',
    kind: ['page'],
    description: '多声音叠加混音、音量控制与预设',
    defaultEnabled: true,
    pages: [{ slug: [], title: '白噪音', skillId: 'white-noise' }],
    nav: [{ places: ['quick'], label: '白噪音', icon: 'AudioWaveform', skillId: 'white-noise', order: 20 }],
    legacyRoutePrefixes: ['/white-noise'],
  },
  {
    id: 'connectors',
    name: '外部连接器',
    version: '1.0.0',
    kind: ['page', 'tool', 'connector'],
    description: '接入飞书 / 企业微信 / 微信读书 / 钉钉，让 AI 能查你的文档与书架',
    defaultEnabled: true,
    pages: [{ slug: [], title: '外部连接器' }],
    nav: [
      {
        places: ['connections'],
        label: '外部连接器',
        description: '飞书 / 企微 / 微信读书 / 钉钉',
        icon: 'Plug',
        order: 50,
      },
    ],
  },
  {
    id: 'demo',
    name: '静态导出验证',
    version: '0.0.1',
    kind: ['page'],
    description: '仅用于验证插件动态路由在静态导出下可用',
    defaultEnabled: false,
    pages: [
      { slug: [], title: '插件根页' },
      { slug: ['sub'], title: '插件子页' },
    ],
  },
  {
    id: 'skill-packs',
    name: '我的技能',
    version: '1.0.0',
    kind: ['page'],
    description: '给助理的可复用工作方法：官方技能 + 你的技能，云任务自动加载',
    defaultEnabled: true,
    pages: [{ slug: [], title: '我的技能' }],
    nav: [
      {
        places: ['more'],
        label: '我的技能',
        description: '官方技能 + 你的技能，云任务自动加载',
        icon: 'Sparkles',
        order: 52,
      },
    ],
  },
  {
    id: 'mcp',
    name: '自定义 MCP',
    version: '1.0.0',
    kind: ['page', 'tool', 'connector'],
    description: '接入外部 MCP Server，让 AI 调用其工具',
    defaultEnabled: true,
    pages: [{ slug: [], title: '自定义 MCP' }],
    nav: [
      {
        places: ['connections'],
        label: '自定义 MCP',
        description: '接入外部 MCP Server，让 AI 调用其工具',
        icon: 'Cable',
        order: 51,
      },
    ],
  },
  {
    id: 'mcp-server',
    name: '岚汐记 MCP',
    version: '1.0.0',
    kind: ['page'],
    description: '让 Claude / Cursor 等外部 AI 客户端读写你的岚汐记数据',
    defaultEnabled: true,
    pages: [{ slug: [], title: '岚汐记 MCP' }],
    nav: [
      {
        places: ['connections'],
        label: '岚汐记 MCP',
        description: '给 Claude / Cursor 等客户端接入，读写你的数据',
        icon: 'Sparkles',
        order: 49,
      },
    ],
  },
]
