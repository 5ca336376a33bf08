import { defineCatalog } from '@json-render/core'
import { schema } from '@json-render/react'
import { z } from 'zod'
import { ChatChoiceProps, ChatSuggestionProps, XiaohongshuDraftProps } from './chatPropsSchemas'

const text = z.string()
const optionalText = z.string().optional()

/** The slots of `Card` and `Stack`, the only components that can contain others. */
const holder = ['default']
const leaf: string[] = []

/** All components that the assistant can use in a reply. The descriptions are for the model that writes the blocks. */
export const ChatUiCatalog = defineCatalog(schema, {
  components: {
    AppTheme: {
      props: z.object({ themeId: text, title: text }),
      slots: leaf,
      description: '已保存的 App 主题预览与应用卡片',
    },
    OperationApproval: {
      props: z.object({ proposalId: z.string().regex(/^[\w-]{1,100}$/) }),
      slots: leaf,
      description: '由服务端生成的操作授权卡片。',
    },
    ChatSuggestion: {
      props: ChatSuggestionProps,
      slots: leaf,
      description: '助理聊天中的可选下一步，由服务端提供。',
    },
    ChatChoice: {
      props: ChatChoiceProps,
      slots: leaf,
      description: '需要用户确认或二选一时的按钮卡，由服务端提供；用户点选项就等于发出这句话。',
    },
    XiaohongshuDraft: {
      props: XiaohongshuDraftProps,
      slots: leaf,
      description: '由网盘发布工具生成的小红书 / 抖音 / 视频号发布稿和素材确认卡（platform 标明目标平台）。',
    },
    Card: {
      props: z.object({ title: text, subtitle: optionalText }),
      slots: holder,
      description: '卡片容器，带标题与可选副标题；children 为卡片内容。',
    },
    Stack: {
      props: z.object({ direction: z.enum(['row', 'column']), gap: z.enum(['sm', 'md', 'lg']).optional() }),
      slots: holder,
      description: '布局容器：direction 控制横向或纵向排列。',
    },
    Grid: {
      props: z.object({ columns: z.number().int().min(2).max(3).optional(), items: z.array(text) }),
      slots: leaf,
      description: '多列短文布局：2-3 列并排展示短句。',
    },
    Heading: {
      props: z.object({ text, level: z.number().int().min(1).max(3).optional() }),
      slots: leaf,
      description: '小标题文本。',
    },
    Text: { props: z.object({ text }), slots: leaf, description: '普通正文文本（纯文本，不支持 HTML）。' },
    Divider: { props: z.object({ label: optionalText }), slots: leaf, description: '分隔线，可带文字标签。' },
    Code: {
      props: z.object({ code: text, language: optionalText }),
      slots: leaf,
      description: '代码块（等宽字体展示，不做语法高亮）。',
    },
    Metric: {
      props: z.object({ label: text, value: text, unit: optionalText, hint: optionalText }),
      slots: leaf,
      description: '关键指标：label + 数值 + 可选单位/补充说明。',
    },
    Progress: {
      props: z.object({ label: text, value: z.number().min(0).max(100), caption: optionalText }),
      slots: leaf,
      description: '进度条：label + 0-100 的进度值 + 可选说明。',
    },
    List: {
      props: z.object({
        items: z.array(z.object({ title: text, meta: optionalText, done: z.boolean().optional() })),
        ordered: z.boolean().optional(),
      }),
      slots: leaf,
      description: '清单列表：每项 title + 可选 meta 说明 + 是否完成。',
    },
    Table: {
      props: z.object({ columns: z.array(text), rows: z.array(z.array(text)) }),
      slots: leaf,
      description: '表格：columns 表头 + rows 二维字符串数组。',
    },
    KeyValue: {
      props: z.object({ items: z.array(z.object({ label: text, value: text })) }),
      slots: leaf,
      description: '键值对列表：左标签右内容的紧凑信息。',
    },
    Timeline: {
      props: z.object({ items: z.array(z.object({ title: text, meta: optionalText, time: optionalText })) }),
      slots: leaf,
      description: '时间线 / 步骤：按顺序展示带时间标签的条目。',
    },
    Badge: {
      props: z.object({
        items: z.array(z.object({ text, tone: z.enum(['default', 'primary', 'success', 'warn']).optional() })),
      }),
      slots: leaf,
      description: '标签组：一排小胶囊标签。',
    },
    Rating: {
      props: z.object({ label: text, value: z.number(), max: z.number().optional() }),
      slots: leaf,
      description: '评分：label + 星级评分 + 满分。',
    },
    Callout: {
      props: z.object({ tone: z.enum(['info', 'warn', 'success']), title: optionalText, text }),
      slots: leaf,
      description: '提示条：tone 区分信息/警示/成功。',
    },
    Quote: {
      props: z.object({ text, author: optionalText }),
      slots: leaf,
      description: '引用块：左侧竖线 + 引文 + 可选出处。',
    },
    Image: {
      props: z.object({ url: text, alt: optionalText, caption: optionalText }),
      slots: leaf,
      description: '图片：仅 https 地址，可带说明文字。',
    },
    Chart: {
      props: z.object({
        type: z.enum(['bar', 'line', 'area', 'pie', 'donut']).optional(),
        labels: z.array(text),
        series: z.array(z.object({ name: text, values: z.array(z.number()) })),
      }),
      slots: leaf,
      description: '图表：柱状图 bar / 折线图 line / 面积图 area / 饼图 pie / 环形图 donut，最多 8 个标签 3 条序列。',
    },
    Button: {
      props: z.object({
        label: text,
        action: z.enum(['navigate', 'copy']),
        value: text,
        variant: z.enum(['primary', 'outline']).optional(),
      }),
      slots: leaf,
      description: '操作按钮：站内跳转或复制文本。',
    },
    ChoiceGroup: {
      props: z.object({
        decisionId: text,
        options: z
          .array(
            z.object({
              id: text,
              label: text,
              reason: text,
              impact: optionalText,
              recommended: z.boolean().optional(),
            }),
          )
          .min(1)
          .max(3),
      }),
      slots: leaf,
      description: '决策选项：2-3 个带理由的选项，用户点击即完成选择并进入下一步。',
    },
  },
  actions: {},
})

type Catalogued = (typeof ChatUiCatalog)['data']['components']
export type ChatUiComponentName = keyof Catalogued

/**
 * The arguments of a component. The model has written the props and nothing has validated them, so any may be missing.
 */
export interface UiElement<Name extends ChatUiComponentName> {
  props: Partial<z.infer<Catalogued[Name]['props']>>
  children?: React.ReactNode
}

/** Whether the catalogue has a component of this name. */
export const isCatalogComponent = (name: string): boolean => ChatUiCatalog.componentNames.includes(name)
