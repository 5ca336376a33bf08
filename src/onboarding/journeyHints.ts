/** The hints for new users: what each page is for, and the one thing to begin with. */
export const JOURNEY_HINTS = {
  todos: {
    title: '把下一步安排到具体的一天',
    body: '先添加一件今天能完成的小事，完成后勾选。需要持续推进的方向，再关联到目标。',
    action: '打开待办列表',
    href: '/todos',
  },
  diary: {
    title: '把一天串起来',
    body: '日记适合完整回顾。先写今天最想记住的一件事，不需要凑满一整天。',
    action: '写今天的日记',
    href: '/create-diary',
  },
  assets: {
    title: '把要用的资料放在一起',
    body: '用上传入口加入第一份文件；文件保存后再打开查看。先选一份当前真正用得上的资料。',
    action: '去网盘上传',
    href: '/drive',
  },
  connections: {
    title: '需要时再连接外部服务',
    body: '先用随记和待办体验核心功能。连接服务时，再按用途确认授权范围。',
    action: '先记一条随记',
    href: '/notes',
  },
  tasks: {
    title: '把耗时的事交给 AI',
    body: '说清楚你想要的结果，比如把几篇资料整理成一张对比表。岚汐会在后台处理，你可以回来查看进度和结果。',
    action: '新建云任务',
    href: '/tasks/new',
  },
  goals: {
    title: '目标写方向，待办写下一步',
    body: '选一个最近想推进的方向，写清做到什么算完成，再拆成一个可以开始的行动。',
    action: '创建第一个目标',
    href: '/create-goal',
  },
  star: {
    title: '星图会随着真实记录逐渐丰富',
    body: '刚开始内容少是正常的。先记录具体的人、事和想法，再回来查看关联；不必为了填满星图而记录。',
    action: '去留下一条记录',
    href: '/notes',
  },
} as const

export type JourneyHintPage = keyof typeof JOURNEY_HINTS
