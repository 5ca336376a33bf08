import { toLocalDateKey } from '@/core/text/dateTexts'
import { daysFromNow, type Specimen } from './Specimen'

const todo = (id: number, title: string, days: number, completed: boolean, goalId: string | null = null) => ({
  id: `demo-todo-${id}`,
  goalId,
  title,
  date: toLocalDateKey(daysFromNow(days)),
  completed,
  estimatedSeconds: 1800,
})

export const planSpecimens = (): Specimen[] => [
  {
    name: '目标卡片',
    description: '目标会拆成几条关键成果并显示进度；你提到目标，或目标有了进展，它就会出现。',
    tags: ['目标拆解', '关键成果', '进度可视化'],
    card: {
      type: 'goal',
      id: 'demo-goal',
      title: '这个春天跑完 100 公里',
      description: '每周三次，不赶配速',
      category: '健康',
      progress: 67,
      createdDate: daysFromNow(-40).toISOString(),
      targetDate: daysFromNow(20).toISOString(),
      daysLeft: 20,
      totalDays: 60,
      isActive: true,
      keyResults: [
        { id: 'demo-kr-1', text: '每周跑三次', completed: true, order: 0 },
        { id: 'demo-kr-2', text: '一次跑满 8 公里', completed: true, order: 1 },
        { id: 'demo-kr-3', text: '累计 100 公里', completed: false, order: 2 },
      ],
    },
  },
  {
    name: '目标变更提案卡片',
    description: '小汐会列出建议移除的关键成果和理由，你确认之前什么都不会变。',
    tags: ['需要确认', '不自动执行', '可回看'],
    card: {
      type: 'goal_change_proposal',
      id: 'demo-goal-change',
      goalId: 'demo-goal',
      goalTitle: '跑步 100 公里',
      kind: 'remove_key_results',
      status: 'pending',
      reason: '你说过不赶配速，这两条三周没有动过',
      items: [
        { krId: 'demo-kr-4', text: '每天早上六点出门' },
        { krId: 'demo-kr-5', text: '配速进到 5 分 30 秒' },
      ],
    },
  },
  {
    name: '待办日历卡片',
    description: '说出来的待办会落到七天的日历上，直接在卡片里就能勾选。',
    tags: ['日历视图', '可勾选', '目标关联'],
    card: {
      type: 'todo',
      isSpecimen: true,
      anchorDate: toLocalDateKey(),
      todos: [
        todo(1, '晨跑 5 公里', 0, true, 'demo-goal'),
        todo(2, '给妈妈打个电话', 0, false),
        todo(3, '整理桌面', 0, false),
        todo(4, '买回程的车票', 1, false),
        todo(5, '还图书馆的书', -1, true),
      ],
    },
  },
  {
    name: '卡点突破卡片',
    description: '待办搁置太久时，管家每次只挑最要紧的一件；点开聊几句，就拆成今天能做的一步。',
    tags: ['一次一个', '需要行动', 'SMART 拆解'],
    card: {
      type: 'breakthrough',
      id: 'demo-breakthrough',
      todoId: 'demo-todo-6',
      title: '预约周末的牙医',
      goalId: null,
      goalTitle: '',
      overdueDays: 3,
      date: toLocalDateKey(daysFromNow(-3)),
      reason: '已经推迟了两次，先打一个电话就好。',
      handled: false,
    },
  },
  {
    name: '定时任务卡片',
    description: '每周、每天固定要做的事，到点由小汐执行；下次时间写在卡片上，也能随时停用。',
    tags: ['定时提醒', '到点执行', '可停用'],
    card: {
      type: 'schedule_task',
      // An empty id prevents the card from requesting its current state from the server.
      id: '',
      title: '整理一周的随记',
      enabled: true,
      triggerType: 'time',
      scheduleText: '每周日 20:00',
      nextRunAt: daysFromNow(2).toISOString(),
      remainingSlots: 4,
    },
  },
]
