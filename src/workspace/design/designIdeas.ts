import type { InspirationScene } from '@/chat/featurePage/inspiration/pageScenes'
import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'

export type DesignMode = 'create' | 'edit' | 'growth'

interface Idea extends Omit<InspirationItem, 'id'> {
  id: `workspace-${string}`
}

const CREATE: Idea[] = [
  {
    id: 'workspace-reading',
    emoji: '📚',
    title: '读书工作台',
    subtitle: '书单、阅读进度和摘录',
    prompt: '帮我搭一个读书工作台。用看板整理想读、在读和读完的书，再加一页随手记摘录。',
  },
  {
    id: 'workspace-learning',
    emoji: '✍️',
    title: '学习工作台',
    subtitle: '每天计划，每周复盘',
    prompt: '帮我搭一个学习工作台，包含今日计划、学习进度和错题回顾。首页一打开就能看到今天要做的事。',
  },
]

const EDIT: Idea[] = [
  {
    id: 'workspace-overview',
    emoji: '📊',
    title: '把首页变成概览',
    subtitle: '进度和快捷录入放在手边',
    prompt: '把工作台的首页改成概览，让我能看到本周记录数量，并从首页直接新增常用记录。',
  },
  {
    id: 'workspace-review',
    emoji: '🗓️',
    title: '加一个周复盘',
    subtitle: '记录成果、卡点和下一步',
    prompt: '在我的工作台里加一个「周复盘」页，能按日期记录本周成果、遇到的卡点和下一步。',
  },
  {
    id: 'workspace-board',
    emoji: '📋',
    title: '把进度做成看板',
    subtitle: '按待处理、进行中、已完成分栏',
    prompt: '把当前页的记录列表改成看板，分为待处理、进行中、已完成三栏，沿用已有记录和字段。',
  },
]

const GROWTH: Idea[] = [
  {
    id: 'workspace-growth',
    emoji: '📈',
    title: '看近三个月的体重',
    subtitle: '用折线回看变化',
    prompt: '用折线展示最近 90 天的体重测量。',
  },
]

const scene = (placeholder: string, inspirationItems: Idea[]): InspirationScene => ({
  placeholder,
  inspirationItems,
  recommendSkills: true,
  welcomeMessage: '点我看看工作台改造灵感。',
})

export const DESIGN_SCENES: Record<DesignMode, InspirationScene> = {
  create: scene('说说你想搭什么工作台…', CREATE),
  edit: scene('说说你想怎么改工作台…', EDIT),
  growth: scene('说说想看哪些成长数据…', GROWTH),
}
