/** Scene words that send messages without text: `#location` sends a place, `#share` a part of another conversation. */
import { addMessage, type MessageFields } from '../messages.ts'
import type { Scene } from './Scene.ts'

const sends = (about: string, message: () => Partial<MessageFields>): Scene => ({
  about,
  async play(writer) {
    addMessage(writer.world, writer.turn.userId, { sessionId: writer.turn.sessionId, ...message() })
    await writer.say('发好了，稍等就能看到。')
  },
})

export const sentCards: Readonly<Record<string, Scene>> = {
  '#location': sends('一条位置消息', () => ({
    type: 'location',
    locationName: '滨江步道',
    address: '上海市浦东新区滨江大道',
    latitude: 31.2357,
    longitude: 121.4972,
  })),
  '#share': sends('一段分享的对话', () => {
    const said = [
      { role: 'user', content: '周末去江边走走吗？' },
      { role: 'assistant', content: '好呀，傍晚风小，五点半出门刚好能看到日落。' },
    ]
    const createdAt = new Date().toISOString()
    const messages = said.map((message) => ({ ...message, createdAt }))
    return { type: 'share', content: '周末去江边', share: { title: '周末去江边', ownerName: '阿岚', messages } }
  }),
}
