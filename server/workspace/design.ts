/** What the agent does with a request to change the workspace: its result is a new version. */
import { Refusal } from '../answers.ts'
import type { Plan } from '../cloudtasks/course.ts'
import { jobsOf, type Job } from '../cloudtasks/jobs.ts'
import { receiptsOf } from '../cloudtasks/projects/conversations.ts'
import type { World } from '../World.ts'
import { redesign } from './redesign.ts'
import type { Design } from './types.ts'
import { fateOf, liveVersion, versionsOf, type Version } from './versions.ts'

const SECOND = 1000

export const DESIGN_PLAN: Plan = {
  steps: [
    { text: '读现在的页面', ms: 2 * SECOND, tool: 'read_file', work: 'read', thought: '已有的记录和字段都要留住。' },
    { text: '排字段和组件', ms: 4 * SECOND, tool: 'write_file', work: 'create' },
    { text: '检查每一页', ms: 2 * SECOND, tool: 'read_file', work: 'read' },
  ],
}

/** The version has its name from the start, so a round that ends a second time makes no other. */
export const versionMadeBy = (world: World, { userId, course }: Job) =>
  course && versionsOf(world).find(userId, course.resultId)

/** Gives back what the agent says of it. */
export function makeVersion(world: World, job: Job): string {
  const { summary } = versionMadeBy(world, job) ?? makeAnew(world, job)
  return `${summary}。到「zu」里预览，满意再应用`
}

function makeAnew(world: World, job: Job): Version {
  const { userId, prompt = '', course } = job
  const design = job.design ?? goOnFrom(world, job)
  const base = versionsOf(world).find(userId, design.baseVersionId ?? '')
  let { spec, summary } = redesign(base?.spec, { ...design, prompt })
  const added = receiptsOf(job, Date.now()).filter(({ status }) => status === 'applied')
  for (const { content } of added)
    try {
      const more = redesign(spec, { pageId: design.pageId, prompt: content })
      spec = more.spec
      summary += `，${more.summary}`
    } catch (failure) {
      // What was asked first is done all the same.
      if (!(failure instanceof Refusal)) throw failure
      summary += `，没有照做「${content}」`
    }
  jobsOf(world).update(job, { design })
  return versionsOf(world).insert(userId, { id: course!.resultId, spec, summary, source: 'ai' })
}

/** What a plain message goes on from: a failed request is tried again, a result that still waits is built on. */
function goOnFrom(world: World, job: Job): Design {
  const earlier = jobsOf(world)
    .all(job.userId)
    .filter(({ id, conversationId }) => conversationId === job.conversationId && id !== job.id)
  const last = earlier.filter(({ createdAt }) => createdAt <= job.createdAt).at(-1)
  const result = last && versionMadeBy(world, last)
  if (last?.design && !result) return last.design
  const base = result && fateOf(world, result) === 'ready' ? result : liveVersion(world, job.userId)
  return { baseVersionId: base?.id }
}
