/** Built-in skills of every account, for servers with a model. */
import type { World } from '../World.ts'

const skill = (slug: string, name: string, description: string, whenToUse: string, body = '') => ({
  slug,
  name,
  description,
  whenToUse,
  /** The instructions for the model. */
  body,
  version: '1.0.0',
  source: 'official',
})

/**
 * A model can only write text. Skills that need more, such as making a video, have no instructions and are only offered
 * in tests.
 */
export const OFFICIAL_SKILLS = [
  skill(
    'long-task-planner',
    '长任务规划',
    '把大事拆成看得见进度的小步骤',
    '事情要分几步、几天完成时',
    `1. 先写清做成是什么样、哪天要成。没说期限就估一个，并说明是估的。
2. 从那天往回排，分成三到六段，每段写明到哪天、看到什么就算做完。
3. 只把最近一周拆细：每一步不超过一小时，拿起来就能做。
4. 指出最容易卡住的地方，给它备一条退路。
5. 在聊天里，问一句要不要把这一周的几步放进待办，要几个月的事要不要定成目标。`,
  ),
  skill(
    'data-report',
    '数据报告',
    '读表格和数字，写成带图表的报告',
    '要周报、月报或统计时',
    `1. 第一句就说结论：最要紧的一个数是多少，比上一段时间多了还是少了。
2. 数字列成表格，写明从哪天到哪天。合计和平均重新算一遍；缺的写「没有记录」，不估。
3. 最要紧的变化画成一张图：在网页里用内联 SVG 画柱子或折线，每一处标上数值；别的格式只用表格。
4. 图表后面写两三条从数字里看得出来的事。看不出原因，就不写原因。`,
  ),
  skill('docx-report', 'Word 文档', '把内容整理成排好版的文档', '要方案、说明书或长文时'),
  skill(
    'html-slide-deck',
    '演示文稿',
    '做一份能直接播放的幻灯片',
    '要汇报或分享时',
    `1. 先定下听的人要记住的那一句话，每一页都为它服务。
2. 五到十页：封面、为什么要听、两到五个要点、结尾。一页一件事，一个标题加最多三行短句。
3. 每页是一个占满屏幕的 section，用 CSS 的 scroll-snap 一页一页地翻；再写几行脚本，左右方向键也能翻。
4. 字大到后排看得清，手机竖着也放得下。颜色不超过三种，图用内联 SVG 或一个大大的数字。`,
  ),
  skill('web-research-brief', '调研简报', '查资料，写明来源，给出结论', '要了解一个话题或竞品时'),
  skill('remotion-video', '短视频', '用文字和图片做一段短片', '要宣传片或片头时'),
  skill(
    'diary-organize',
    '整理日记',
    '把零散的记录写成一篇日记',
    '想回顾一天时',
    `1. 只用这一天的记录：随记、做完的待办、说过的事。
2. 用「我」来写，按先后排，留着原来的说法和语气；重复的合在一起。
3. 没有提到的心情、天气、地点和人不补。记录少，就写得短。
4. 分两三段，不加小标题，结尾不讲道理。
5. 在聊天里，写好就存进日记；那天已经有日记，就接在后面。`,
  ),
  skill(
    'star-insight',
    '星图洞察',
    '从记录里找出联系和变化',
    '想看清自己的近况时',
    `1. 翻最近一两个月的记录，找反复出现的人、事和地方。
2. 看两样：哪些总是一起出现，哪些最近变多或变少了。
3. 每一条都带上依据：哪几天，原话怎么说。只出现过一次的不算。
4. 最多说三条，说「看起来」，不下结论，不诊断。
5. 最后留一个值得想一想的问题。`,
  ),
  skill('theme-icon-pack', '主题与图标', '配一套颜色和图标', '想换个样子时'),
  skill('algo-filing-kit', '算法备案材料', '按要求准备备案所需的文件', '产品要做算法备案时'),
  skill('software-copyright-kit', '软著申请材料', '整理申请软件著作权的文件', '要申请软著时'),
  skill('custom-workspace-page', '工作台页面', '生成表单、看板等自己的页面', '想要一个专用页面时'),
]

export const officialSkillsOf = ({ model, testSwitch }: World) =>
  model ? OFFICIAL_SKILLS.filter(({ body }) => body) : testSwitch ? OFFICIAL_SKILLS : []
