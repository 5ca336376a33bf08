/** The skill "MG 动画" turns pictures into a short video. Its settings are appended to the task's request as text. */
type MgAspect = '16:9' | '9:16'

interface MgTemplate {
  id: string
  name: string
  tagline: string
  aspect: MgAspect
  secondsPerShot: number
}

export interface MgSkillConfig {
  templateId: string
  /** If empty, the template's name is used. */
  title: string
  aspect: MgAspect
}

export const MG_TEMPLATES: readonly [MgTemplate, ...MgTemplate[]] = [
  {
    id: 'kids-speech',
    name: '儿童演讲图文',
    tagline: '暖色调 · 每镜慢推 · 适合儿童演讲/安全主题配片',
    aspect: '16:9',
    secondsPerShot: 7,
  },
  {
    id: 'product-story',
    name: '产品图文动画',
    tagline: '冷色调 · 干净利落 · 适合功能讲解、产品卖点',
    aspect: '16:9',
    secondsPerShot: 5,
  },
  {
    id: 'vertical-shorts',
    name: '竖版短视频',
    tagline: '深色 · 9:16 · 适合抖音/视频号投放',
    aspect: '9:16',
    secondsPerShot: 4,
  },
]

export const MG_ASPECTS = [
  { value: '16:9', label: '横版 16:9', hint: '网页 / 大屏 / 演示' },
  { value: '9:16', label: '竖版 9:16', hint: '抖音 / 视频号' },
] as const

export const mgTemplateOf = (id: string | undefined): MgTemplate =>
  MG_TEMPLATES.find((template) => template.id === id) ?? MG_TEMPLATES[0]

export function buildMgSkillBlock({ templateId, title, aspect }: MgSkillConfig): string {
  const template = mgTemplateOf(templateId)
  return [
    '--- 技能：MG 动画（Remotion）---',
    `模板：${template.name}（id: ${template.id}）`,
    '渲染入口：Remotion 合成 MGImageStory（apps/marketing/remotion/src/mg-templates）',
    `画幅：${aspect}`,
    `片头标题：${title || template.name}`,
    `每镜默认时长：${template.secondsPerShot}s`,
    '请按该模板的 props（title / aspect / slides[image, caption, seconds] / audio）组织素材并渲染，交付 mp4。',
    '--- 技能配置结束 ---',
  ].join('\n')
}
