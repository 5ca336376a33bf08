/** The routes of 小汐 besides the chat: greetings, speech, recommendations and call records. */
import { Hono } from 'hono'
import { answersIn, fallbackAnswer } from '../assistant/fallbackAnswer.ts'
import { greetingAt } from '../assistant/wording.ts'
import { recommendTodos } from '../goals/recommendTodos.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia, idOfKey, mediaOf, type Media } from '../media.ts'
import { describeSubtitle, subtitleOf, writeSubtitle } from '../media/subtitles.ts'
import { messagesOf } from '../messages.ts'
import { createQueuePerUser } from '../queues.ts'
import { transcribeMedia } from '../services/Recognition.ts'
import { VOICES } from '../services/Voice.ts'
import type { SignedIn } from '../session.ts'
import { openSteps } from '../steward/goalDays.ts'
import type { Fields, Stored } from '../storage/RecordStore.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { callRecordRoutes } from './callRecords.ts'
import { findOwn } from './collection.ts'
import { listDiaries } from './diaries.ts'
import { goalOf, listGoals } from './goals.ts'
import { todosOf } from './todos.ts'

/** The answer of users who have less than half an hour today. They get only one recommendation. */
const SHORT = 'short'
/** The maximum length of a text that is read aloud. The app sends only a few sentences with each request. */
const MAX_SPOKEN_CHARACTERS = 1000

export function assistantRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  const chat = (userId: string) => messagesOf(world).all(userId)

  routes.post('/chat', async (c) => {
    const { content, message } = await readBody(c)
    const text = asText(content) || asText(message)
    return c.json({ message: fallbackAnswer(text, answersIn(chat(c.var.userId))).said })
  })
  routes.post('/greeting', async (c) => {
    const hello = greetingAt(userClock(world, c.var.userId).time())
    const { scene } = await readBody(c)
    const question = scene === 'goal' ? '这个目标最近走到哪儿了？' : '今天想从哪件小事聊起？'
    return c.json({ message: `${hello}，我在。${question}` })
  })
  routes.get('/unread-greeting-count', (c) => {
    const since = c.req.query('since')
    const isNew = (each: Stored & { noticeType?: unknown }) => !!each.noticeType && (!since || each.createdAt > since)
    const count = chat(c.var.userId).filter(isNew).length
    return c.json({ hasNew: count > 0, count })
  })
  routes.get('/notices', (c) => {
    const notices = chat(c.var.userId).filter(({ noticeType }) => noticeType)
    return c.json(notices.reverse().slice(0, readNumber(c, 'limit', 5)))
  })

  const recordingOf = (userId: string, { audioFileId, videoFileId, audioUrl }: Record<string, unknown>): Media => {
    const id = asText(audioFileId ?? videoFileId) || idOfKey(asText(audioUrl).replace(/\?.*/, ''))
    const [media] = findMedia(world, userId, [id].filter(Boolean))
    if (!media) throw badRequest('没有收到录音')
    return media
  }
  /** Removes filler words. 那个 and the like only count as fillers before a pause. */
  const polish = (text: string) => text.replace(/(?<=^|[，。！？、\s])(?:嗯|呃|那个|就是说)[，、\s]+/g, '').trim()
  routes.post('/voice/stt', async (c) => {
    const { text } = await transcribeMedia(world, recordingOf(c.var.userId, await readBody(c)))
    return c.json({ text, confidence: 0.92 })
  })
  routes.post('/voice/polish', async (c) => {
    const { text, messageId } = await readBody(c)
    const polishedText = polish(asText(text))
    const message = messagesOf(world).find(c.var.userId, asText(messageId))
    // If the message already has a text, the user has corrected it meanwhile, so that text is kept.
    if (message && !message.content) messagesOf(world).update(message, { content: polishedText })
    return c.json({ polishedText })
  })
  routes.post('/voice/stt-polish', async (c) => {
    const { text } = await transcribeMedia(world, recordingOf(c.var.userId, await readBody(c)))
    return c.json({ text, polishedText: polish(text), confidence: 0.92 })
  })
  const speaking = createQueuePerUser()
  routes.post('/voice/tts', async (c) => {
    const { text, voiceId, speechRate } = await readBody(c)
    const words = asText(text).trim()
    if (!words) throw badRequest('没有可以朗读的文字')
    if (words.length > MAX_SPOKEN_CHARACTERS) throw badRequest(`一次最多朗读 ${MAX_SPOKEN_CHARACTERS} 个字`)
    const manner = { format: 'mp3', voiceId: asText(voiceId), speechRate: Number(speechRate) || 0 } as const
    const sound = await speaking(c.var.userId, () => world.speak(words, manner))
    return c.json({ audioBase64: Buffer.from(sound).toString('base64') })
  })
  routes.get('/voice/tts/options', (c) => c.json({ voices: VOICES, defaultVoiceId: VOICES[0]?.id }))
  routes.get('/voice/tts/preview-samples', (c) => c.json({ samples: [] }))

  routes.get('/audio/:id/subtitle', async (c) => {
    const audio = findOwn(mediaOf(world), c.var.userId, c.req.param('id'), '文件')
    // Looping sounds, such as rain, have no words, so they aren't transcribed. Music is transcribed only once: the
    // result is stored even if it is empty.
    const known = audio.loops
      ? undefined
      : (subtitleOf(world, audio) ?? (await writeSubtitle(world, audio).catch(() => undefined)))
    return c.json(describeSubtitle(known))
  })

  routes.route('/call/records', callRecordRoutes(world))

  // The next three routes make a text from the user's own records. If there are none, the status is `none`.
  const review = (lines: string[]) =>
    lines.length > 0 ? { status: 'ready', content: lines.join('\n') } : { status: 'none', content: '' }
  routes.get('/daily-review', (c) => {
    const date = c.req.query('date') ?? ''
    const diaries = listDiaries(world, c.var.userId).filter((diary) => diary.date.startsWith(date))
    return c.json(review(diaries.map(({ content }) => `- ${content.slice(0, 80)}`)))
  })
  routes.get('/today-goal-recommendation', (c) => {
    const [goal] = listGoals(world, c.var.userId).filter(({ isActive }) => isActive)
    const [next] = goal ? openSteps(goal) : []
    return c.json(review(goal ? [`今天可以推进「${goal.title}」${next ? `：${next}` : ''}。`] : []))
  })
  routes.get('/future-growth-summary', (c) => {
    const done = todosOf(world)
      .all(c.var.userId)
      .filter(({ completed }) => completed).length
    return c.json(review(done ? [`你已经完成了 ${done} 件待办，照这个节奏走下去就很好。`] : []))
  })
  routes.post('/recommend-todos-questions', (c) => {
    const options = [
      { value: SHORT, label: '半小时以内' },
      { value: 'long', label: '一两个小时' },
    ]
    return c.json({ questions: [{ id: 'time', text: '今天能留出多少时间？', options }] })
  })
  routes.post('/recommend-todos', async (c) => {
    const { goalId, answers } = await readBody(c)
    const told = Array.isArray(answers) ? (answers as Fields[]) : []
    const goals = listGoals(world, c.var.userId).filter((goal) => goal.isActive && (!goalId || goal.id === goalId))
    // If the model fails, the error is ignored, and the code below makes simple recommendations.
    const thought = await recommendTodos(world, c.var.userId, goals, told).catch(() => undefined)
    if (thought) return c.json({ recommendations: thought })
    for (const { questionId, value } of told) {
      const stuck = todosOf(world).find(c.var.userId, asText(questionId))
      if (!stuck) continue
      // The title of the todo may already begin with these words. They aren't added a second time.
      const title = `先做一小步：${stuck.title.replace(/^先做一小步：/, '')}`
      const step = { title, goalId: goalOf(world, stuck)?.id, estimatedSeconds: Number(value) }
      return c.json({ recommendations: [step] })
    }
    const recommendations = goals
      .flatMap((goal) => openSteps(goal).map((title) => ({ title, goalId: goal.id, estimatedSeconds: 1800 })))
      .slice(0, told.some(({ value }) => value === SHORT) ? 1 : 3)
    // These are recommended if no goal has an open key result.
    const first = ['花十分钟写下要做的三步', '先做最小的那一步'].map((title) => ({ title, estimatedSeconds: 600 }))
    return c.json({ recommendations: recommendations.length ? recommendations : first })
  })
  return routes
}
