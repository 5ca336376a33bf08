/** What 小汐 does besides chatting: greeting, listening and speaking, remembering, recommending, keeping calls. */
import { Hono, type Context } from 'hono'
import { asText, badRequest, readBody, readNumber } from '../answers.ts'
import { answerTo } from '../assistant/answers.ts'
import { changeKeptCards } from '../assistant/keptCards.ts'
import { listen, speak, VOICES } from '../assistant/speech.ts'
import { describeMedia, findMedia, mediaOf } from '../media.ts'
import { addMessage, messagesOf } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { collection, findOwn } from './collection.ts'
import { listDiaries } from './diaries.ts'
import { listGoals } from './goals.ts'
import { todosOf } from './todos.ts'

interface CallRecord {
  sessionId?: string
  durationSec: number
  transcript: { role: string; content: string }[]
  summaryStatus: string
  summary: string
  audioFileId?: string
}

/** How long a call's summary takes to write. */
const SUMMARY_MS = 8000

export function assistantRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  const calls = world.records.table<CallRecord>('callRecords')
  const chat = (userId: string) => messagesOf(world).all(userId)

  routes.post('/chat', async (c) => {
    const { content, message } = await readBody(c)
    const text = asText(content) || asText(message)
    return c.json({ message: answerTo(text, chat(c.var.userId).length).text })
  })
  routes.post('/greeting', async (c) => {
    const hour = new Date().getHours()
    const hello = hour < 5 ? '这么晚还没睡呀' : hour < 11 ? '早上好' : hour < 18 ? '下午好' : '晚上好'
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

  const recordingOf = (userId: string, body: Record<string, unknown>) => {
    const ids = [body.audioFileId ?? body.videoFileId].filter(Boolean)
    const [media] = findMedia(world, userId, ids)
    if (!media && !body.audioUrl) throw badRequest('没有收到录音')
    return media?.id ?? asText(body.audioUrl)
  }
  const polish = (text: string) => text.replace(/(嗯|呃|那个|就是说)[，、\s]*/g, '').trim()
  routes.post('/voice/stt', async (c) =>
    c.json({ text: listen(recordingOf(c.var.userId, await readBody(c))), confidence: 0.92 }),
  )
  routes.post('/voice/polish', async (c) => c.json({ polishedText: polish(asText((await readBody(c)).text)) }))
  routes.post('/voice/stt-polish', async (c) => {
    const text = listen(recordingOf(c.var.userId, await readBody(c)))
    return c.json({ text, polishedText: polish(text), confidence: 0.92 })
  })
  routes.post('/voice/tts', async (c) => {
    const { text, speechRate } = await readBody(c)
    if (!asText(text).trim()) throw badRequest('没有可以朗读的文字')
    return c.json({ audioBase64: speak(asText(text), Number(speechRate) || 0).toString('base64') })
  })
  routes.get('/voice/tts/options', (c) => c.json({ voices: VOICES, defaultVoiceId: VOICES[0]?.id }))
  routes.get('/voice/tts/preview-samples', (c) => c.json({ samples: [] }))

  const subtitleOf = (userId: string, id: string) => {
    const { duration } = findOwn(mediaOf(world), userId, id, '文件')
    const text = listen(id)
    return { hasSubtitle: true, text, segments: [{ startMs: 0, endMs: (duration || 5) * 1000, text }] }
  }
  for (const kind of ['audio', 'video'])
    routes.get(`/${kind}/:id/subtitle`, (c) => c.json(subtitleOf(c.var.userId, c.req.param('id'))))
  routes.post('/video/transcribe', async (c) =>
    c.json(subtitleOf(c.var.userId, asText((await readBody(c)).videoFileId))),
  )

  const describeCall = (c: Context, { audioFileId, ...call }: CallRecord & Stored) => {
    const audio = audioFileId ? mediaOf(world).find(call.userId, audioFileId) : undefined
    const described = { ...call, audioUrl: audio && describeMedia(world, c, audio).url }
    const isWriting = Date.parse(call.createdAt) + SUMMARY_MS * world.pace > Date.now()
    return isWriting ? { ...described, summary: '', summaryStatus: 'pending' } : described
  }
  routes.post('/call/records', async (c) => {
    const { sessionId, durationSec = 0, transcript = [] } = await readBody<CallRecord>(c)
    const said = transcript.filter(({ role }) => role === 'user').map(({ content }) => `- ${content}`)
    const summary = said.length > 0 ? `你提到了：\n\n${said.join('\n')}` : ''
    const fields = { sessionId, durationSec, transcript, summary, summaryStatus: 'done' }
    const call = calls.insert(c.var.userId, fields)
    const card = { ...describeCall(c, call), type: 'call' }
    addMessage(world, c.var.userId, { role: 'assistant', type: 'card', sessionId: sessionId ?? null, card })
    return c.json({ callRecordId: call.id }, 201)
  })
  routes.get('/call/records', (c) => {
    const records = calls.all(c.var.userId).reverse()
    const start = records.findIndex(({ id }) => id === c.req.query('cursor')) + 1
    const end = start + (readNumber(c, 'limit', 20, 100) || 20)
    const items = records.slice(start, end).map((call) => describeCall(c, call))
    const hasMore = end < records.length
    return c.json({ items, nextCursor: hasMore ? items.at(-1)!.id : null, hasMore })
  })
  routes.get('/call/records/:id', (c) => {
    const record = describeCall(c, findOwn(calls, c.var.userId, c.req.param('id'), '通话记录'))
    if (record.summaryStatus !== 'pending') changeKeptCards(world, c.var.userId, record.id, record)
    return c.json(record)
  })
  routes.patch('/call/records/:id/audio', async (c) => {
    const call = findOwn(calls, c.var.userId, c.req.param('id'), '通话记录')
    const audioFileId = asText((await readBody(c)).audioFileId)
    findMedia(world, c.var.userId, [audioFileId])
    return c.json(describeCall(c, calls.update(call, { audioFileId })))
  })

  routes.route(
    '/memories',
    collection(world.records.table('memories'), {
      defaults: () => ({ kind: 'other', pinned: false, importance: 1, source: 'manual' }),
    }),
  )

  // Made of the user's own records; with none there is nothing to say, and the status tells so.
  const review = (lines: string[]) =>
    lines.length > 0 ? { status: 'ready', content: lines.join('\n') } : { status: 'none', content: '' }
  routes.get('/daily-review', (c) => {
    const date = c.req.query('date') ?? ''
    const diaries = listDiaries(world, c.var.userId).filter((diary) => diary.date.startsWith(date))
    return c.json(review(diaries.map(({ content }) => `- ${content.slice(0, 80)}`)))
  })
  routes.get('/today-goal-recommendation', (c) => {
    const [goal] = listGoals(world, c.var.userId).filter(({ isActive }) => isActive)
    const next = goal?.keyResults.find(({ completed }) => !completed)
    return c.json(review(goal ? [`今天可以推进「${goal.title}」${next ? `：${next.text}` : ''}。`] : []))
  })
  routes.get('/future-growth-summary', (c) => {
    const done = todosOf(world)
      .all(c.var.userId)
      .filter(({ completed }) => completed).length
    return c.json(review(done ? [`你已经完成了 ${done} 件待办，照这个节奏走下去就很好。`] : []))
  })
  routes.post('/recommend-todos-questions', (c) => {
    const time = [
      { value: 'short', label: '半小时以内' },
      { value: 'long', label: '一两个小时' },
    ]
    const place = [
      { value: 'home', label: '在家' },
      { value: 'outside', label: '在外面' },
      { value: 'other', label: '其他' },
    ]
    return c.json({
      questions: [
        { id: 'time', text: '今天能留出多少时间？', options: time },
        { id: 'place', text: '今天大部分时间在哪里？', options: place },
      ],
    })
  })
  routes.post('/recommend-todos', async (c) => {
    const { goalId } = await readBody(c)
    const goals = listGoals(world, c.var.userId).filter((goal) => goal.isActive && (!goalId || goal.id === goalId))
    const steps = goals.flatMap((goal) => goal.keyResults.map((keyResult) => ({ goal, keyResult })))
    const recommendations = steps
      .filter(({ keyResult }) => !keyResult.completed)
      .slice(0, 3)
      .map(({ goal, keyResult }) => ({ title: keyResult.text, goalId: goal.id, estimatedSeconds: 1800 }))
    return c.json({ recommendations })
  })
  return routes
}
