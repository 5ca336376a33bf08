/** Skills that every account has. */
const skill = (slug: string, name: string, description: string, whenToUse: string) => ({
  slug,
  name,
  description,
  whenToUse,
  version: '1.0.0',
  source: 'official',
})

export const OFFICIAL_SKILLS = [
  skill('long-task-planner', '长任务规划', '把大事拆成看得见进度的小步骤', '事情要分几步、几天完成时'),
  skill('data-report', '数据报告', '读表格和数字，写成带图表的报告', '要周报、月报或统计时'),
  skill('docx-report', 'Word 文档', '把内容整理成排好版的文档', '要方案、说明书或长文时'),
  skill('html-slide-deck', '演示文稿', '做一份能直接播放的幻灯片', '要汇报或分享时'),
  skill('web-research-brief', '调研简报', '查资料，写明来源，给出结论', '要了解一个话题或竞品时'),
  skill('remotion-video', '短视频', '用文字和图片做一段短片', '要宣传片或片头时'),
  skill('diary-organize', '整理日记', '把零散的记录写成一篇日记', '想回顾一天时'),
  skill('star-insight', '星图洞察', '从记录里找出联系和变化', '想看清自己的近况时'),
  skill('theme-icon-pack', '主题与图标', '配一套颜色和图标', '想换个样子时'),
  skill('algo-filing-kit', '算法备案材料', '按要求准备备案所需的文件', '产品要做算法备案时'),
  skill('software-copyright-kit', '软著申请材料', '整理申请软件著作权的文件', '要申请软著时'),
  skill('custom-workspace-page', '工作台页面', '生成表单、看板等自己的页面', '想要一个专用页面时'),
]
