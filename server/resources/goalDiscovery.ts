/** 小汐 looks through the user's records for goals worth setting. The work goes on as a cloud task. */
import { Hono } from 'hono'
import { openEventStream } from '../eventStream.ts'
import { addMessage } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { listDiaries } from './diaries.ts'
import { listGoals } from './goals.ts'
import { jobsOf } from './remoteJobs.ts'

const WORK_MS = 4_000
const MOST_SHOWN = 3

/** What the user wrote of most, in the words of the diaries' tags. */
function findThemes(world: World, userId: string): string[] {
  const counts = new Map<string, number>()
  for (const tag of listDiaries(world, userId).flatMap(({ tags }) => tags ?? []))
    counts.set(tag, (counts.get(tag) ?? 0) + 1)
  const known = listGoals(world, userId).map(({ title }) => title)
  return [...counts]
    .filter(([tag]) => !known.some((title) => title.includes(tag)))
    .sort((one, other) => other[1] - one[1])
    .map(([tag, count]) => `「${tag}」出现了 ${count} 次，可以为它设一个目标`)
    .slice(0, MOST_SHOWN)
}

export const goalDiscoveryRoutes = (world: World) =>
  new Hono<SignedIn>().get('/ai/features/goal-discovery', (c) => {
    const { userId } = c.var
    const jobs = jobsOf(world)
    const job = jobs.insert(userId, { title: '目标洞察', status: 'running', currentStep: '正在翻看你的日记' })
    const finish = () => {
      const themes = findThemes(world, userId)
      const result = themes.length ? themes.join('\n') : '日记里还没有反复出现的主题，多写几天再来看看'
      addMessage(world, userId, { role: 'assistant', sessionId: `task:${job.id}`, content: result })
      jobs.update(job, { status: 'done', currentStep: null, completedAt: new Date().toISOString() })
    }
    setTimeout(finish, WORK_MS * world.pace).unref()
    const stream = openEventStream()
    stream.send({ type: 'done', data: { jobId: job.id } })
    stream.close()
    return stream.response
  })
