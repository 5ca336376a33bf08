import type { Specimen } from './Specimen'

export const wellnessSpecimens = (): Specimen[] => [
  {
    name: '训练课程卡片',
    description: '动作和时长排成一节课，可以在卡片上改计划，也可以直接开始跟练。',
    tags: ['工具产物', '跟练', '可编辑'],
    card: {
      type: 'workout',
      id: 'demo-workout',
      title: '午后肩颈放松',
      category: '拉伸',
      stepCount: 8,
      plannedSeconds: 720,
      coverUrl: null,
      mediaJobPending: false,
    },
  },
  {
    name: '冥想与呼吸卡片',
    description: '焦虑或睡不着时，小汐会推荐一段练习，点开始就进入沉浸播放。',
    tags: ['推荐', '呼吸练习', '助眠'],
    card: {
      type: 'meditation',
      exerciseId: 'box_breathing',
      exerciseType: 'breathing',
      title: '方块呼吸',
      icon: '🌬️',
      durationSeconds: 240,
      description: '四拍吸、四拍停、四拍呼、四拍停',
    },
  },
]
