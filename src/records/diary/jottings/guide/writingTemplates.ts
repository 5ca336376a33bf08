import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'

/** Templates that help to begin a jotting. The first one is meant for the user's very first jotting. */
export const WRITING_TEMPLATES: readonly InspirationItem[] = [
  {
    id: 'note-first-moment',
    emoji: '☀️',
    title: '今天哪一刻让你笑了？',
    subtitle: '记下那个瞬间，写一句就够了。',
    prompt: '今天让我笑的是…',
  },
  {
    id: 'note-golden-circle',
    emoji: '🎯',
    title: '黄金圈反思',
    subtitle: '从为什么出发，想清楚怎么做和做什么。',
    prompt: '为什么（Why）：\n\n怎么做（How）：\n\n做什么（What）：',
  },
  {
    id: 'note-daily-review',
    emoji: '📝',
    title: '今天的一件事',
    subtitle: '记下发生了什么、当时的感受和想留下的经验。',
    prompt: '发生了什么：\n\n我当时的感受：\n\n我想记住的是：',
  },
  {
    id: 'note-capture-idea',
    emoji: '💡',
    title: '记下一个新点子',
    subtitle: '留住点子、它从哪儿来，以及可以试的第一步。',
    prompt: '我的点子：\n\n起因：\n\n可以先试的一步：',
  },
]
