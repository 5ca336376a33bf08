/** What the agent does with a request to change the workspace. The result is a new version. */
import { jobsOf, type Job } from '../cloudtasks/jobs.ts'
import { createStep, type Step } from '../cloudtasks/roundPlan.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import type { World } from '../World.ts'
import { damagedVersion, redesign, startingSpec, type DesignRequest } from './redesign.ts'
import type { Design, Spec } from './types.ts'
import { liveVersion, versionsOf, versionStatus, type Version } from './versions.ts'
import { writeSpec } from './writeSpec.ts'

const SECOND = 1000

const PLAYED: Step[] = [
  { text: '读现在的页面', ms: 2 * SECOND, tool: 'read_file', work: 'read', thought: '已有的记录和字段都要留住。' },
  { text: '想好要记什么', ms: 2 * SECOND, tool: 'todo_write', work: 'plan' },
  { text: '排字段和组件', ms: 4 * SECOND, tool: 'write_file', work: 'create' },
]

/** Without a model, the steps last for fixed times. With a model, the last step lasts until the model has finished. */
export const stepsOfDesign = ({ model }: World): Step[] =>
  model ? [createStep('读现在的页面', 'read_file', 'read'), createStep('排字段和组件', 'write_file', 'create')] : PLAYED

/**
 * Finds the version that a job has created. If the server crashes before the job is marked as finished, the job runs
 * again, finds its version here and creates no second one.
 */
export const versionMadeBy = (world: World, { userId, course }: Job) =>
  course && versionsOf(world).find(userId, course.resultId)

/** Returns what the agent says about the new version. */
export async function makeVersion(world: World, job: Job, stopped: AbortSignal): Promise<string> {
  const { summary } = versionMadeBy(world, job) ?? (await createVersion(world, job, stopped))
  return `${summary}。到「zu」里预览，满意再应用`
}

async function createVersion(world: World, job: Job, stopped: AbortSignal): Promise<Version> {
  const { userId, prompt = '', course } = job
  const asked = job.design ?? designToContinue(world, job)
  const design = asked.isAboutLive ? { ...asked, baseVersionId: liveVersion(world, userId)?.id } : asked
  jobsOf(world).update(job, { design })
  const base = versionsOf(world).find(userId, design.baseVersionId ?? '')?.spec
  const added = (job.steerings ?? []).map(({ content }) => content)
  const page = base?.pages.find(({ id }) => id === design.pageId)
  const wish = {
    base: startingSpec(base),
    recorded: liveVersion(world, userId)?.spec.datasets ?? [],
    requests: [...(page ? [`我在看「${page.label}」页。`] : []), prompt, ...added].join('\n\n'),
  }
  const isDamaged = world.playsScenes && prompt.includes('#damaged')
  const { spec, summary } = isDamaged
    ? damagedVersion(wish.base)
    : world.model && !design.mode
      ? await writeSpec(world.model, wish, stopped)
      : redesignInTurn(base, { ...design, prompt }, added)
  // The user has changed the workspace while the model was writing. The new version would undo that, so the model starts
  // again. The user pays only once, when the task has ended.
  if (design.isAboutLive && liveVersion(world, userId)?.id !== design.baseVersionId)
    return createVersion(world, job, stopped)
  if (!spec) throw badRequest(summary)
  const version = { id: course!.resultId, spec, summary: summary.replace(/。$/, ''), source: 'ai' } as const
  return versionsOf(world).insert(userId, version)
}

function redesignInTurn(base: Spec | undefined, request: DesignRequest, added: readonly string[]) {
  let { spec, summary } = redesign(base, request)
  for (const prompt of added)
    try {
      const more = redesign(spec, { pageId: request.pageId, prompt })
      spec = more.spec
      summary += `，${more.summary}`
    } catch (failure) {
      // If a later request can't be carried out, the changes of the earlier ones are kept.
      if (!(failure instanceof ApiError)) throw failure
      summary += `，没有照做「${prompt}」`
    }
  return { spec, summary }
}

/**
 * Chooses the version to change if the request doesn't name one. If the last request failed, this is the version that
 * it should have changed. Otherwise it is the result of that request, or the live version if the result was already
 * applied or replaced.
 */
function designToContinue(world: World, job: Job): Design {
  const earlier = jobsOf(world)
    .all(job.userId)
    .filter(({ id, conversationId }) => conversationId === job.conversationId && id !== job.id)
  const last = earlier.filter(({ createdAt }) => createdAt <= job.createdAt).at(-1)
  const result = last && versionMadeBy(world, last)
  if (last?.design && !result) return last.design
  const isNotApplied = result && versionStatus(world, result) === 'ready'
  return isNotApplied ? { baseVersionId: result.id } : { isAboutLive: true }
}
