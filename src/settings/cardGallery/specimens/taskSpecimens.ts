import { daysFromNow, type Specimen } from './Specimen'

const question = (id: string, header: string, text: string, ...labels: string[]) => ({
  id,
  header,
  question: text,
  options: labels.map((label) => ({ label, description: '' })),
  multi_select: false,
})

export const taskSpecimens = (): Specimen[] => [
  {
    name: '云任务进度卡片',
    description: '几分钟到几十分钟的云任务，当前步骤和用时都在这里，做完就变成结果。',
    tags: ['过程态', '云任务', '可补充要求'],
    card: {
      type: 'agent_progress',
      id: 'demo-progress',
      title: '把访谈录音转成带时间的文字',
      status: 'done',
      progress: 100,
      step: '已完成',
      createdAt: daysFromNow(-1).toISOString(),
      startedAt: daysFromNow(-1).toISOString(),
      completedAt: new Date(daysFromNow(-1).getTime() + 1_260_000).toISOString(),
      followUpCount: 2,
      followUpApplied: 2,
      lastFollowUp: '把口头禅去掉',
    },
  },
  {
    name: '云任务提问回看卡片',
    description: '云任务问了问题却没等到回答时，会停下并保留进度；在这里补答，它就接着做。',
    tags: ['需要确认', '可补答', '继续执行'],
    card: {
      type: 'job_question',
      id: 'demo-question',
      jobId: 'demo-progress',
      status: 'expired',
      questions: [
        question('q1', '格式', '文字稿要哪种格式？', '按说话人分段（推荐）', '逐句带时间'),
        question('q2', '口语', '口头禅要不要保留？', '去掉', '保留'),
      ],
      answers: [
        { id: 'q1', selected: ['按说话人分段（推荐）'], custom: '' },
        { id: 'q2', selected: ['去掉'], custom: '' },
      ],
      reansweredAt: daysFromNow(0).toISOString(),
      canReanswer: false,
    },
  },
  {
    name: '智囊团决议卡片',
    description: '目标卡住时，专家们在管家主持下讨论，得出决议和行动，可以采纳并写入目标。',
    tags: ['协作', '团队讨论', '可采纳'],
    card: {
      type: 'team',
      goalId: 'demo-goal',
      discussionId: 'demo-discussion',
      topic: '阳台怎么改，好看也好打理',
      participants: [
        { id: 'demo-steward', name: '小汐', title: '管家', role: 'steward', isDynamic: false },
        { id: 'demo-expert-1', name: '林知夏', title: '收纳师', role: 'expert', isDynamic: false },
        { id: 'demo-expert-2', name: '周野', title: '园艺师', role: 'expert', isDynamic: true },
      ],
      resolution: {
        summary: '先留一条能走的路，再添绿植，预算 800 元以内。',
        advice: '花架买窄的，靠墙一排；周末先量尺寸，别急着下单。',
        actions: [{ title: '量阳台的长和宽', kr: '阳台能坐下来喝茶' }, { title: '清出两箱不用的东西' }],
        expertViews: [
          { id: 'demo-expert-1', name: '林知夏', title: '收纳师', view: '先清掉三个月没碰过的东西。' },
          { id: 'demo-expert-2', name: '周野', title: '园艺师', view: '朝北只种耐阴的，绿萝和龟背竹就够。' },
        ],
      },
      inviteCandidates: [],
    },
  },
  {
    name: '目录卡片',
    description: '把整个文件夹拖进聊天，会上传到网盘；卡片写明有多少文件，点开只读浏览。',
    tags: ['网盘', '上传回执', '只读浏览'],
    card: {
      type: 'directory',
      id: 'demo-directory',
      name: '旅行照片',
      fileCount: 128,
      folderCount: 4,
      totalSize: 1_932_735_283,
    },
  },
]
