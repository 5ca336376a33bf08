/** A preview of how the assistant speaks with the user's settings. Nothing of it is stored. */
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { openEventStream } from '../http/eventStream.ts'
import { personaPrompt } from '../model/prompt.ts'
import type { SignedIn } from '../session.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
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

/** The preview in tests, which have no AI model: a fixed text for each setting. */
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
  const settings = oneRecordPerUser<Persona>(world, 'assistantSettings', PERSONA)
  const routes = new Hono<SignedIn>()
  routes.get('/ai/chat/stream', async (c, next) => {
    const { sessionId, content = '' } = c.req.query()
    if (sessionId !== 'preview:settings') return next()
    const { model, testSwitch } = world
    if (!model && !testSwitch) throw badRequest('这台服务器没有接上模型，小汐说话还不会随这些设置变')
    const { userId } = c.var
    const gone = new AbortController()
    const stream = openEventStream(() => gone.abort())
    const say = (words: string) => stream.send({ type: 'content', data: words })
    const speak = async () => {
      if (model) await model.write({ instructions: personaPrompt(world, userId), requests: content }, gone.signal, say)
      else
        for (const letters of speakAs(settings.read(userId)).match(/.{1,3}/gsu) ?? []) {
          await new Promise((resolve) => setTimeout(resolve, 45 * world.pace))
          say(letters)
        }
      stream.send({ type: 'done' })
    }
    void speak()
      .catch((failure: Error) => stream.send({ type: 'error', data: { message: failure.message } }))
      .finally(stream.close)
    return stream.response
  })
  return routes
}
