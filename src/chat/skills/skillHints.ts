/** Skills that suit a section of the app, with the reason that is shown to the user. */
interface SceneHint {
  slugs: readonly string[]
  reason: string
}

export const SCENE_SKILL_HINTS: Partial<Record<string, SceneHint>> = {
  diary: { slugs: ['diary-organize'], reason: '你正在看日记' },
  finance: { slugs: ['data-report'], reason: '你正在看记账' },
  assets: { slugs: ['data-report'], reason: '你正在整理网盘文件' },
  tasks: { slugs: ['long-task-planner'], reason: '你正在安排任务' },
  projects: { slugs: ['long-task-planner'], reason: '你正在推进项目' },
  scheduled: { slugs: ['long-task-planner'], reason: '你正在安排定时任务' },
  goals: { slugs: ['long-task-planner'], reason: '你正在定目标' },
  insight: { slugs: ['star-insight'], reason: '你正在看星图洞察' },
  domain: { slugs: ['star-insight'], reason: '你正在看星图' },
  track: { slugs: ['star-insight'], reason: '你正在看成长轨迹' },
}

/** Words in the user's text that suggest a skill, although they aren't in its name. */
export const SKILL_KEYWORD_ROUTES: readonly (readonly [slug: string, words: readonly string[]])[] = [
  ['data-report', ['周报', '月报', '报表', '数据', '统计', '表格', 'excel', 'csv']],
  ['docx-report', ['文档', '方案', '报告', 'word', '说明书', '长文']],
  ['html-slide-deck', ['演示', '幻灯片', 'ppt', '汇报页', 'slides']],
  ['remotion-video', ['视频', '短片', '宣传片', '片头', 'mv']],
  ['web-research-brief', ['调研', '搜索', '查资料', '资料', '研究', '竞品']],
  ['diary-organize', ['日记', '整理日记', '复盘']],
  ['star-insight', ['洞察', '星图']],
  ['long-task-planner', ['计划', '拆解', '步骤', '多步', '安排']],
  ['theme-icon-pack', ['图标', '主题', '配色']],
  ['algo-filing-kit', ['备案', '算法']],
  ['software-copyright-kit', ['软著', '著作权', '版权']],
  ['custom-workspace-page', ['工作台', '页面', '表单', '看板']],
]

/** Recommended while the composer is empty. */
export const DEFAULT_CLOUD_SKILLS = [
  'long-task-planner',
  'data-report',
  'docx-report',
  'html-slide-deck',
  'web-research-brief',
]

/** Words and characters that are too common to help find a skill. */
export const CJK_STOP_WORDS = new Set(
  '帮我 我想 请帮 可以 一下 这个 那个 现在 然后 我们 怎么 什么 一个 就是 还是'.split(' '),
)
export const CJK_STOP_CHARS = new Set('的了是在和这那我你他她它个把被给让对从到与及或而但还又会能要想做很都也就之其')
export const LATIN_STOP_WORDS = new Set(
  'the and for with use when user users this that skill skills from into your you are not can will'.split(' '),
)
