import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import { truncateText } from '@/core/text/plainText'
import { collapseWhitespace } from './speechText'

const EXCERPT_CHARS = 800

/** Returns preset prompts about a text that is being read. Each prompt contains an excerpt of the text. */
export function readAloudPresets(text: string): InspirationItem[] {
  const words = collapseWhitespace(text).trim()
  if (!words) return []
  const excerpt = truncateText(words, EXCERPT_CHARS)
  return [
    {
      id: 'read-aloud-key-points',
      emoji: '💡',
      title: '提炼三个要点',
      subtitle: '把这段长内容压缩成三句话。',
      prompt: `请把下面这段内容提炼成三个要点，每条一句话：\n\n${excerpt}`,
    },
    {
      id: 'read-aloud-relevance',
      emoji: '🔍',
      title: '挑出和我最相关的一条',
      subtitle: '结合我的记录，说明为什么值得关注。',
      prompt: `请结合我的记录，从下面这段内容里挑出最和我相关的一条，并说明理由：\n\n${excerpt}`,
    },
    {
      id: 'read-aloud-todos',
      emoji: '✅',
      title: '变成能落地的待办',
      subtitle: '把内容拆成今天能做的事。',
      prompt: `请把下面这段内容整理成可执行的待办，按优先级排序，并标出今天能完成的：\n\n${excerpt}`,
    },
    {
      id: 'read-aloud-ask',
      emoji: '💬',
      title: '就这段内容提问',
      subtitle: '带上原文，直接问管家。',
      prompt: `我想就下面这段内容提问，请先读一遍再回答：\n\n${excerpt}\n\n我的问题是：`,
    },
  ]
}
