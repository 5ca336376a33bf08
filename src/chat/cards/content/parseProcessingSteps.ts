export interface ProcessingStep {
  summary: string
  /** The records that the step has found or changed. */
  titles: string[]
}

/** Only lines that begin with one of these words describe a step. */
const STEP_LINE_PREFIXES =
  '查询 查到 找到 暂无 未找到 没找到 正在 已 没有 还没有 外部工具 处理请求 费用 日记 目标 待办 图片 视频 音频 文档 训练 套餐 主题 技能 网页 微信 导航 网盘 账单 记忆 卡片 日程 翻阅 查看 搜索 读取 获取 记录 整理 更新 创建 生成 分析 召集'.split(
    ' ',
  )

/** Lines with the name of a tool, or about the system prompt, are not shown. */
const HIDDEN_STEP_PATTERN = /[a-z]\w*_\w+|system prompt|tool[ _]?(?:name|call)|系统提示词/i

const isStep = (line: string): boolean =>
  STEP_LINE_PREFIXES.some((prefix) => line.startsWith(prefix)) && !HIDDEN_STEP_PATTERN.test(line)

export function parseProcessingSteps(text: string): ProcessingStep[] {
  const steps: ProcessingStep[] = []
  for (const line of text.split(/\r?\n/).map((each) => each.trim())) {
    const last = steps[steps.length - 1]
    if (last && line.startsWith('• ')) last.titles.push(line.slice(2))
    else if (isStep(line)) steps.push({ summary: line, titles: [] })
  }
  return steps
}

/** Removes repeated steps and keeps the first of each. */
export function distinctSteps(steps: readonly ProcessingStep[]): ProcessingStep[] {
  const seen = new Set<string>()
  return steps.filter(({ summary, titles }) => {
    const key = JSON.stringify([summary, ...titles])
    return !seen.has(key) && seen.add(key)
  })
}
