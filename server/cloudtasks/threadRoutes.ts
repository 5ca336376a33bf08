/** The routes of one task: its rounds, messages, questions, versions and settings. */
import { Hono, type Context } from 'hono'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { skillsFor } from '../plugins/skillPrompts.ts'
import { userSkillsOf } from '../plugins/userSkills.ts'
import { findOwn } from '../resources/collection.ts'
import { officialSkillsOf } from '../resources/officialSkills.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { describeJob, findThread, jobsOf, type Job, type Thread } from './jobs.ts'
import { permissionsOf, readPermissions } from './permissions.ts'
import { answerLate, reply, siteLoginsOf } from './replies.ts'
import { describeSteerings, findKnown, readRequest } from './requests.ts'
import { openWait } from './roundProgress.ts'
import { cancel, repeatOrContinue, sendMessage } from './rounds.ts'
import { describeArtifacts, describeVersions, fork, workspaceOf } from './versions.ts'

const OK = { message: 'ok' }

export function threadRoutes(world: World) {
  const jobs = jobsOf(world)
  const find = (c: Context<SignedIn>) => findThread(world, c.var.userId, c.req.param('id')!)
  const describeThread = (thread: Thread) => {
    const now = Date.now()
    const rounds = thread.jobs.map((job) => {
      const { activity, ...round } = describeJob(job, now)
      // For older rounds, only the number of steps is sent. The app requests the steps when the user opens the round.
      const shown = activity && job !== thread.latest ? { stats: activity.stats } : activity
      return { ...round, activity: shown, ...workspaceOf(world, thread, job) }
    })
    const wait = openWait(thread.latest, now)
    const { requestId = '', questions } = wait ?? {}
    return {
      root: rounds[0],
      jobs: rounds,
      latest: rounds.find(({ id }) => id === thread.latest.id),
      prompt: thread.root.prompt ?? '',
      steerings: thread.jobs.flatMap((job) => describeSteerings(job, now)),
      pendingLogin: wait?.kind === 'login' ? { requestId, prompt: '请登录，任务要读你存在那里的文章' } : null,
      pendingQuestion: wait?.kind === 'question' ? { requestId, questions } : null,
    }
  }

  const describeSkills = ({ root, latest }: Thread) => {
    const { skillSlugs: selection = null } = root
    return {
      effective: selection ?? skillsFor(world, root).map(({ slug }) => slug),
      selection,
      available: { user: userSkillsOf(world).all(root.userId), official: officialSkillsOf(world) },
      editable: !root.archivedAt,
      appliesTo: latest.status === 'queued' ? 'current_claim' : 'next_round',
    }
  }
  const describePermissions = ({ userId, permissions }: Job) => {
    const defaults = permissionsOf(world, userId)
    return { effective: permissions ?? defaults, defaults, overridden: !!permissions }
  }

  return new Hono<SignedIn>()
    .get('/auth-states', (c) => c.json({ states: siteLoginsOf(world).all(c.var.userId) }))
    .delete('/auth-states/:login', (c) => {
      siteLoginsOf(world).remove(findOwn(siteLoginsOf(world), c.var.userId, c.req.param('login'), '登录态'))
      return c.json(OK)
    })
    .get('/:id/thread', (c) => c.json(describeThread(find(c))))
    .post('/:id/messages', async (c) => {
      const request = readRequest(world, c.var.userId, await readBody(c))
      const thread = find(c)
      if (!findKnown(thread.jobs, request.id)) sendMessage(world, thread, request)
      return c.json(OK)
    })
    .post('/:id/cancel', (c) => {
      const { root, latest } = find(c)
      // The card in the chat sends the id of the task, not that of its latest round.
      if ([root.id, latest.id].includes(c.req.param('id'))) cancel(world, latest)
      return c.json(OK)
    })
    .post('/:id/:how{retry|continue}', (c) => {
      repeatOrContinue(world, find(c), c.req.param('id'))
      return c.json(OK)
    })
    .post('/:id/:to{login-reply|question-reply}', async (c) => {
      const body = await readBody(c)
      reply(world, find(c), body)
      return c.json(OK)
    })
    .post('/:id/question-reanswer', async (c) => {
      const body = await readBody(c)
      return c.json({ jobId: answerLate(world, find(c), body) })
    })
    .post('/:id/fork', async (c) => {
      const body = await readBody(c)
      const { id } = await fork(world, find(c), body)
      return c.json({ job: { id } }, 201)
    })

    .get('/:id/activity', (c) => {
      const { activity } = describeJob(findOwn(jobs, c.var.userId, c.req.param('id'), '任务'))
      return c.json({ activity })
    })
    .get('/:id/versions', (c) => c.json(describeVersions(world, find(c))))
    .get('/:id/artifacts', (c) => {
      const thread = find(c)
      const job = thread.jobs.find(({ id }) => id === c.req.query('jobId')) ?? thread.latest
      return c.json(describeArtifacts(world, c, thread, job, readNumber(c, 'limit', 60)))
    })
    .get('/:id/credits', (c) => {
      const { versions: rounds } = describeVersions(world, find(c))
      return c.json({ totalCredits: rounds.reduce((sum, { creditsCharged }) => sum + creditsCharged, 0), rounds })
    })

    .get('/:id/skills', (c) => c.json(describeSkills(find(c))))
    .patch('/:id/skills', async (c) => {
      const { slugs } = await readBody(c)
      jobs.update(find(c).root, { skillSlugs: Array.isArray(slugs) ? slugs.map(asText).filter(Boolean) : null })
      return c.json(describeSkills(find(c)))
    })
    .get('/:id/permissions', (c) => c.json(describePermissions(find(c).root)))
    .patch('/:id/permissions', async (c) => {
      const { resetToDefault, ...wished } = await readBody(c)
      const { root } = find(c)
      const { effective } = describePermissions(root)
      const permissions = resetToDefault === true ? null : readPermissions(wished, effective)
      return c.json(describePermissions(jobs.update(root, { permissions })))
    })
}
