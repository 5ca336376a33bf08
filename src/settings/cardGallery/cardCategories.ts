import type { ComponentType } from 'react'
import { hasCardToDraw } from '@/chat/cards/ChatCard'
import { VelmorineCalm, VelmorineGoal, VelmorineInsight, VelmorineMemory, VelmorineTask } from '@/ui/icons/brandIcons'
import { contentSpecimens } from './specimens/contentSpecimens'
import { planSpecimens } from './specimens/planSpecimens'
import { recordSpecimens } from './specimens/recordSpecimens'
import type { Specimen } from './specimens/Specimen'
import { taskSpecimens } from './specimens/taskSpecimens'
import { wellnessSpecimens } from './specimens/wellnessSpecimens'

export interface CardCategory {
  id: string
  title: string
  subtitle: string
  icon: ComponentType<{ size?: number }>
  specimens: Specimen[]
}

/** The sample cards by category. Cards that this version of the app can't show are left out. */
export const cardCategories = (): CardCategory[] =>
  [
    {
      id: 'record',
      title: '记录与回顾',
      subtitle: '聊过、想过、经历过的事，沉淀成随时能回看的记录',
      icon: VelmorineMemory,
      specimens: recordSpecimens(),
    },
    {
      id: 'plan',
      title: '目标与计划',
      subtitle: '把模糊的想法拆成目标、待办与定时提醒',
      icon: VelmorineGoal,
      specimens: planSpecimens(),
    },
    {
      id: 'content',
      title: '内容与创作',
      subtitle: '网页、音频、音乐，聊着聊着就变成能用的作品',
      icon: VelmorineInsight,
      specimens: contentSpecimens(),
    },
    {
      id: 'wellness',
      title: '身心与放松',
      subtitle: '训练、冥想与呼吸，把状态一点点调回来',
      icon: VelmorineCalm,
      specimens: wellnessSpecimens(),
    },
    {
      id: 'task',
      title: '任务与协作',
      subtitle: '复杂的事情交给云任务与智囊团，过程与结果都有回执',
      icon: VelmorineTask,
      specimens: taskSpecimens(),
    },
  ]
    .map((category) => ({ ...category, specimens: category.specimens.filter(({ card }) => hasCardToDraw(card)) }))
    .filter(({ specimens }) => specimens.length > 0)
