/** 小汐 searches the user's diaries for things that are worth a goal. The work runs as a cloud task. */
import { Hono } from 'hono'
import { createTask } from '../cloudtasks/jobs.ts'
import { openEventStream } from '../http/eventStream.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

export const goalDiscoveryRoutes = (world: World) =>
  new Hono<SignedIn>().get('/ai/features/goal-discovery', (c) => {
    const prompt = '翻看我的日记，找出值得设为目标的事'
    const job = createTask(world, c.var.userId, { title: '目标洞察', prompt, maker: 'goalThemes' })
    const stream = openEventStream()
    stream.send({ type: 'done', data: { jobId: job.id } })
    stream.close()
    return stream.response
  })
