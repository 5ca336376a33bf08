/** Two documents of an account: what the assistant is like, and what it has learnt about the user. */
import { Hono } from 'hono'
import { readBody } from '../http/readRequest.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import { listDiaries, listWritten } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import type { SignedIn } from '../session.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'
import { assistantNameOf } from './assistantSettings.ts'

interface Soul {
  status: 'idle' | 'running' | 'done' | 'failed'
  content: string
  version: number
  generatedAt: string | null
}

const DRAWING_MS = 5000

const ASSISTANT = `## 我是谁

我是小汐，住在「岚汐记」里的管家。我话不多，记性好。

## 我怎么陪你

- **先听完**，再开口
- 只说有用的，不催，也不说教
- 你写下的，我替你收好`

function describeUser(world: World, userId: string): string {
  const diaries = listWritten(world, userId)
  const tags = [...new Set(listDiaries(world, userId).flatMap((diary) => diary.tags))].slice(0, 8)
  const goals = listGoals(world, userId).slice(0, 5)
  return [
    '## 你最近的日子',
    diaries.length
      ? `写了 ${diaries.length} 篇日记，最近一篇在 ${diaries[0]!.date.slice(0, 10)}。`
      : '还没有写过日记。',
    ...(tags.length ? ['## 你常提起', tags.map((tag) => `- ${tag}`).join('\n')] : []),
    ...(goals.length ? ['## 你在走的路', goals.map(({ title }) => `- ${title}`).join('\n')] : []),
  ].join('\n\n')
}

export function soulRoutes(world: World) {
  const portraits = oneRecordPerUser<Soul>(world, 'userSoul', {
    status: 'idle',
    content: '',
    version: 0,
    generatedAt: null,
  })
  const jobs = world.records.table<{ clientId?: string; endsAt: number }>('soulJobs')
  /**
   * Returns the document about the user. If a refresh is due, this call writes the new text. A timer isn't used,
   * because a restart of the server would stop it.
   */
  const read = (userId: string) => {
    const portrait = portraits.read(userId)
    const job = jobs.all(userId).at(-1)
    if (portrait.status !== 'running' || !job || job.endsAt > Date.now()) return portrait
    return portraits.change(userId, {
      status: 'done',
      content: describeUser(world, userId),
      version: portrait.version + 1,
      generatedAt: new Date().toISOString(),
    })
  }
  return new Hono<SignedIn>()
    .get('/assistant', (c) => {
      const content = ASSISTANT.replace('小汐', () => assistantNameOf(world, c.var.userId))
      return c.json({ status: 'done', content, version: 1, generatedAt: null })
    })
    .get('/user', (c) => c.json(read(c.var.userId)))
    .post('/user/refresh', async (c) => {
      const { clientId } = await readBody<{ clientId: string }>(c)
      const fields = { clientId, endsAt: Date.now() + DRAWING_MS * world.pace }
      const { record: job, isNew } = insertOnce(jobs, c.var.userId, fields)
      if (isNew) portraits.change(c.var.userId, { status: 'running' })
      return c.json({ jobId: job.id })
    })
    .get('/user/status', (c) => {
      findOwn(jobs, c.var.userId, c.req.query('jobId') ?? '', '任务')
      return c.json(read(c.var.userId))
    })
}
