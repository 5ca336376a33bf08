/** A taste of the assistant as the user has just set it. Nothing that is said here is kept. */
import { Hono } from 'hono'
import { openEventStream } from '../eventStream.ts'
import type { SignedIn } from '../session.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { World } from '../World.ts'

interface Persona {
  addressMode: string
  customAddress?: string
  personalityStyle: string
  responseStyle: string
  emojiUsage: string
  customPrompt?: string
}
const PERSONA: Persona = {
  addressMode: 'friend',
  personalityStyle: 'humorous',
  responseStyle: 'concise',
  emojiUsage: 'minimal',
}
const ADDRESSES: Record<string, string> = { friend: '朋友', classmate: '同学', teacher: '老师' }
const FIRST_WORDS: Record<string, string> = {
  humorous: '今天的你已经超额营业了，打烊吧。',
  warm: '辛苦了，我在听。',
  professional: '先处理最影响明天的一件事：休息。',
  lively: '抱抱！先把自己哄开心！',
  calm: '不急，先坐一会儿。',
}
const EMOJI: Record<string, string> = { rich: '🌙🫖🛌✨', moderate: '🌙🫖', minimal: '🌙' }

/** The words in which each choice can be heard. */
function speakAs({ addressMode, customAddress, personalityStyle, responseStyle, emojiUsage, customPrompt }: Persona) {
  const address = addressMode === 'custom' ? customAddress : ADDRESSES[addressMode]
  return [
    address && `${address}，`,
    FIRST_WORDS[personalityStyle],
    responseStyle !== 'concise' && '泡杯热的，把手机放远一点，早一小时躺下。',
    responseStyle === 'detailed' && '身体累的时候，念头也会变重；睡一觉再看，多半没有那么难。',
    customPrompt && '你另外交代的，我也记着。',
    EMOJI[emojiUsage],
  ]
    .filter(Boolean)
    .join('')
}

export function personaPreviewRoutes(world: World) {
  const settings = ownRecord<Persona>(world, 'assistantSettings', PERSONA)
  const routes = new Hono<SignedIn>()
  routes.get('/ai/chat/stream', async (c, next) => {
    if (c.req.query('sessionId') !== 'preview:settings') return next()
    let isGone = false
    const stream = openEventStream(() => (isGone = true))
    const speak = async () => {
      for (const letters of speakAs(settings.read(c.var.userId)).match(/.{1,3}/gsu) ?? []) {
        await new Promise((resolve) => setTimeout(resolve, 45 * world.pace))
        if (isGone) return
        stream.send({ type: 'content', data: letters })
      }
      stream.send({ type: 'done' })
      stream.close()
    }
    void speak()
    return stream.response
  })
  return routes
}
