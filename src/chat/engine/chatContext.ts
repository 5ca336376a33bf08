import type { ChatCardData } from './cards/types'
import { recentGroupChatContext } from './history/groupChatContext'
import type { ChatSurface } from './history/sessionGreeting'
import type { ChatContext } from './types'

/**
 * A page can open the chat with a suggested first question (`scenePrompt`). In these scenes, only this question is sent
 * with its context, because the user's next questions may be about anything.
 */
const SCENE_CONTEXT_SCENES = ['goal-discovery', 'diary', 'star-insight']

interface TurnSurface extends ChatSurface {
  scenePrompt?: string
}

/** Returns the record, group or scene that the assistant should know about when it answers `content`. */
export function buildChatContext(
  surface: TurnSurface,
  content: string,
  sceneOverride?: string,
): ChatContext | undefined {
  const context = surfaceContext({ ...surface, scene: sceneOverride ?? surface.scene })
  const { scenePrompt } = surface
  const isFreeTalk =
    scenePrompt && context && SCENE_CONTEXT_SCENES.includes(context.type) && content.trim() !== scenePrompt.trim()
  const kept = isFreeTalk ? undefined : context
  const group = !kept || ['general', 'assistant', 'daily_note'].includes(kept.type) ? recentGroupChatContext() : null
  return group ? { type: 'group', groupId: group.groupId } : kept
}

function surfaceContext({ sessionId, scene, diaryContext, goalContext }: ChatSurface): ChatContext | undefined {
  if (diaryContext?.id) return { type: 'diary', diaryId: diaryContext.id }
  if (goalContext?.id) return { type: 'goal', goalId: goalContext.id }
  if (scene) return { type: scene }
  if (sessionId?.startsWith('diary:')) return { type: 'diary', diaryId: sessionId.slice(6) }
  return sessionId?.startsWith('goal:') ? { type: 'goal', goalId: sessionId.slice(5) } : undefined
}

/** If the user quotes a card, adds its content as text before the question. The assistant can't read cards. */
export function quoteCardAsText(card: ChatCardData | undefined, content: string): string {
  const block = card && cardBlock(card)
  return block ? `${block}\n\n${content}` : content
}

/**
 * Removes the block that `quoteCardAsText` has added. The server stores it with the question, but the user should see
 * only their own text.
 */
export const withoutQuotedCard = (content: string): string =>
  content.replace(/^\[(日记|目标|记账)卡片\]\n[^]*?\n\[\/\1卡片\]\n\n/, '')

type Fields = Record<string, string | number | undefined>

function cardBlock(card: ChatCardData): string | undefined {
  const fields = card as unknown as Fields
  const line = (label: string, value: string | number | undefined) => (value ? `${label}：${value}` : undefined)
  const withTime = fields.time ? `${fields.date} ${fields.time}` : fields.date
  const wrap = (name: string, lines: (string | undefined)[]) =>
    [`[${name}]`, ...lines.filter((text) => text !== undefined), `[/${name}]`].join('\n')
  switch (card.type) {
    case 'diary':
      return wrap('日记卡片', [
        `日期：${withTime}`,
        line('心情', fields.mood),
        line('位置', fields.location),
        `内容：${fields.content}`,
      ])
    case 'goal':
      return wrap('目标卡片', [
        `标题：${fields.title}`,
        line('描述', fields.description),
        `进度：${fields.progress ?? 0}%`,
      ])
    case 'finance':
      return wrap('记账卡片', [
        `分类：${fields.category}${fields.subCategory ? ` - ${fields.subCategory}` : ''}`,
        `金额：${fields.financeType === 'income' ? '+' : '-'}${fields.amount}元`,
        line('描述', fields.description),
        `日期：${withTime}`,
      ])
    default:
      return undefined
  }
}
