/** What the companion says once, when a user sees the composer of a page for the first time. */
const HINTS: Partial<Record<string, Partial<Record<string, string>>>> = {
  '/notes': {
    diary: '想回顾今天？我可以把随记串成一篇日记。',
    assets: '想找哪份文件？记得一点关键词就可以。',
    finance: '花了多少、买了什么？告诉我就能记一笔。',
    'ai-memory': '偏好、约定或重要信息，可以在这里让我记住。',
  },
  '/goals': {
    tasks: '有件事想交给我做？说说你想收到什么结果。',
    todos: '先把下一步写下来，我可以帮你排进待办。',
    goals: '想做到什么？我们可以一起拆出第一步。',
    habits: '有件事想坚持？可以从一次小小的打卡开始。',
  },
  '/profile/graph': {
    domain: '这里能看见生活的不同领域，点一颗星就能继续探索。',
    track: '这里可以回看你的行动轨迹，也能请我一起复盘。',
    insight: '想找找记录里反复出现的主题？来这里看洞察。',
  },
}

const WORKSPACE_HINT = '想整理或调整这个工作区，告诉我你想怎么用它。'

export function routeHint(pathname: string, segment: string): string | undefined {
  if (!segment) return undefined
  return pathname === '/custom' ? WORKSPACE_HINT : HINTS[pathname]?.[segment]
}
