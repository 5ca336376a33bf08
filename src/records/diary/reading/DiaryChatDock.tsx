import { recordChatKey } from '@/chat/engine/scopeKeys'
import { DIARY_INSPIRATION } from '@/chat/featurePage/inspiration/pageScenes'
import { PageComposer } from '@/chat/featurePage/PageComposer'
import { chatHref } from '@/core/navigation/chatLinks'
import type { DiaryDetail } from './useDiaryDetail'

interface DiaryChatDockProps {
  diary: DiaryDetail
  /** The composer is in the detail pane, not on a page of its own. */
  isInline?: boolean
}

const MAX_INSIGHTS = 3

/** A composer for talking about a diary. The conversation continues in a chat that belongs to this diary. */
export function DiaryChatDock({ diary, isInline = false }: DiaryChatDockProps) {
  const sessionId = `diary:${diary.id}`
  const storageKey = recordChatKey('diary', diary)
  const insights = (diary.insights ?? []).slice(0, MAX_INSIGHTS).map(({ title, reason, prompt }, at) => ({
    id: `diary-insight-${at}`,
    emoji: '💬',
    title,
    subtitle: reason,
    prompt,
  }))
  return (
    <PageComposer
      pathname="/diary-detail"
      segment={storageKey}
      scene={{
        placeholder: '和岚汐聊聊这篇日记…',
        inspirationItems: insights.length ? insights : DIARY_INSPIRATION.inspirationItems,
      }}
      handoff={{ sessionId, storageKey, href: chatHref({ sessionId }) }}
      showOnDesktop
      dockMode={isInline ? 'inline' : 'fixed'}
    />
  )
}
