import type { CompanionId } from '@/companion/companions'

const MOTIONS = [
  { key: 'rest', label: '趴靠', hint: '输入框失焦时' },
  { key: 'idle', label: '待机', hint: '等待输入' },
  { key: 'welcome', label: '招手', hint: '初次见面' },
  { key: 'rise', label: '探出', hint: '开始输入时' },
  { key: 'settle', label: '收回', hint: '结束输入时' },
  { key: 'listen', label: '倾听', hint: '正在录音' },
  { key: 'think', label: '翻册', hint: '正在思考' },
  { key: 'answer', label: '回应', hint: '收到回复' },
  { key: 'quote', label: '示意引用', hint: '引用一条消息' },
  { key: 'speak', label: '朗读', hint: '语音播放中' },
  { key: 'notice', label: '提醒', hint: '操作需要留意' },
  { key: 'add', label: '邀请新建', hint: '看到新建入口' },
  { key: 'save', label: '收下记录', hint: '随记保存成功' },
  { key: 'celebrate', label: '庆祝', hint: '开心地回应你' },
] as const

/** Motions that last as long as a task. Only the default companion has them. */
const LASTING_MOTIONS = [
  { key: 'work', label: '工作中', hint: '后台长任务进行中，持续书写' },
  { key: 'reply', label: '回复中', hint: '正在回复消息，持续书写' },
] as const

type ShownMotion = (typeof MOTIONS)[number] | (typeof LASTING_MOTIONS)[number]
export type MotionKey = ShownMotion['key']

export const motionsOf = (id: CompanionId): readonly ShownMotion[] =>
  id === 'lanxi' ? [...MOTIONS, ...LASTING_MOTIONS] : MOTIONS
