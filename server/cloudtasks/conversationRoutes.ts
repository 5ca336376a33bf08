/** The routes of a task's conversation and its rounds. */
import { Hono } from 'hono'
import { asText, readBody, readNumber } from '../answers.ts'
import { readAttachments } from '../media.ts'
import { skillsFor } from '../plugins/followSkills.ts'
import { userSkillsOf } from '../plugins/userSkills.ts'
import { findOwn } from '../resources/collection.ts'
import { officialSkillsOf } from '../resources/officialSkills.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { describeJob, isActive, jobsOf, findThread, type Thread } from './jobs.ts'
import { permissionsOf, readPermissions } from './permissions.ts'
import { openWait, positionOf } from './position.ts'
import { findKnown } from './projects/conversations.ts'
import { answerLate, answerQuestions, replyToLogin, siteLoginsOf } from './replies.ts'
import { cancel, goOn, say } from './rounds.ts'
import { steeringReceipts } from './steerings.ts'
import { describeArtifacts, describeVersions, fork, versionNoOf, workspaceOf } from './versions.ts'

interface Message {
  content: string
  attachments: { fileId: string }[]
  skipUserMessage: boolean
  sourceMessageId: string
  clientId: string
}

const OK = { message: 'ok' }

export function taskConversationRoutes(world: World) {
  const jobs = jobsOf(world)
  const find = (userId: string, id: string) => findThread(world, userId, id)
  const describeThread = (thread: Thread) => {
    const now = Date.now()
    const rounds = thread.jobs.map((job) => {
      const { activity, ...round } = describeJob(job, now)
      // Older rounds are sent with their numbers only: the app asks for the rest when the user opens one.
      const shown = activity && job !== thread.latest ? { stats: activity.stats } : activity
      return { ...round, activity: shown, ...workspaceOf(world, thread, job) }
    })
    const wait = openWait(thread.latest, now)
    const { requestId = '', questions } = wait ?? {}
    return {
      root: rounds[0],
      jobs: rounds,
      latest: rounds.at(-1),
      prompt: thread.root.prompt ?? '',
      steerings: thread.jobs.flatMap((job) => steeringReceipts(job, now)),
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
  const describePermissions = ({ root }: Thread) => {
    const defaults = permissionsOf(world, root.userId)
    return { effective: root.permissions ?? defaults, defaults, overridden: !!root.permissions }
  }

  return new Hono<SignedIn>()
    .get('/auth-states', (c) => c.json({ states: siteLoginsOf(world).all(c.var.userId) }))
    .delete('/auth-states/:login', (c) => {
      siteLoginsOf(world).remove(findOwn(siteLoginsOf(world), c.var.userId, c.req.param('login'), '登录态'))
      return c.json(OK)
    })
    .get('/:id/thread', (c) => c.json(describeThread(find(c.var.userId, c.req.param('id')))))
    .post('/:id/messages', async (c) => {
      const { userId } = c.var
      const body = await readBody<Message>(c)
      const thread = find(userId, c.req.param('id'))
      if (findKnown(thread.jobs, body)) return c.json(OK)
      say(world, thread, {
        id: asText(body.clientId) || undefined,
        content: asText(body.content).trim(),
        fileIds: readAttachments(world, userId, body),
        messageId: body.skipUserMessage ? asText(body.sourceMessageId) : undefined,
      })
      return c.json(OK)
    })
    .post('/:id/cancel', (c) => {
      const id = c.req.param('id')
      const thread = find(c.var.userId, id)
      // The chat's card knows the task, not its round.
      cancel(world, thread, id === thread.root.id ? thread.latest.id : id)
      return c.json(OK)
    })
    .post('/:id/:how{retry|continue}', (c) => {
      const id = c.req.param('id')
      goOn(world, find(c.var.userId, id), id)
      return c.json(OK)
    })
    .post('/:id/question-reply', async (c) => {
      const { requestId, answers } = await readBody(c)
      answerQuestions(world, find(c.var.userId, c.req.param('id')), asText(requestId), answers)
      return c.json(OK)
    })
    .post('/:id/question-reanswer', async (c) => {
      const { requestId, answers } = await readBody(c)
      const thread = find(c.var.userId, c.req.param('id'))
      return c.json({ jobId: answerLate(world, thread, asText(requestId), answers) })
    })
    .post('/:id/login-reply', async (c) => {
      const { requestId, value } = await readBody(c)
      replyToLogin(world, find(c.var.userId, c.req.param('id')), asText(requestId), value)
      return c.json(OK)
    })
    .post('/:id/fork', async (c) => {
      const { id } = await fork(world, find(c.var.userId, c.req.param('id')), await readBody(c))
      return c.json({ job: { id } }, 201)
    })

    .get('/:id/activity', (c) => {
      const job = findOwn(jobs, c.var.userId, c.req.param('id'), '任务')
      return c.json({ activity: positionOf(job, Date.now()).activity })
    })
    .get('/:id/versions', (c) => c.json(describeVersions(world, find(c.var.userId, c.req.param('id')))))
    .get('/:id/artifacts', (c) => {
      const thread = find(c.var.userId, c.req.param('id'))
      const job = thread.jobs.find(({ id }) => id === c.req.query('jobId')) ?? thread.latest
      return c.json(describeArtifacts(world, c, thread, job, readNumber(c, 'limit', 60)))
    })
    .get('/:id/credits', (c) => {
      const thread = find(c.var.userId, c.req.param('id'))
      const rounds = thread.jobs.map((job) => {
        const { id: jobId, status, creditsCharged, createdAt, startedAt, completedAt } = describeJob(job)
        const ms = completedAt && startedAt ? Date.parse(completedAt) - Date.parse(startedAt) : 0
        const durationSec = ms > 0 ? Math.round(ms / 1000) : null
        const versionNo = versionNoOf(thread, job)
        // Settled when the round ends.
        const charged = isActive(job) ? 0 : creditsCharged
        return { jobId, versionNo, status, creditsCharged: charged, durationSec, createdAt, completedAt }
      })
      const totalCredits = rounds.reduce((sum, { creditsCharged }) => sum + creditsCharged, 0)
      return c.json({ totalCredits, rounds })
    })

    .get('/:id/skills', (c) => c.json(describeSkills(find(c.var.userId, c.req.param('id')))))
    .patch('/:id/skills', async (c) => {
      const { slugs } = await readBody(c)
      const { root } = find(c.var.userId, c.req.param('id'))
      const skillSlugs = Array.isArray(slugs) ? slugs.map(asText).filter(Boolean) : null
      jobs.update(root, { skillSlugs })
      return c.json(describeSkills(find(c.var.userId, root.id)))
    })
    .get('/:id/permissions', (c) => c.json(describePermissions(find(c.var.userId, c.req.param('id')))))
    .patch('/:id/permissions', async (c) => {
      const { resetToDefault, ...wished } = await readBody(c)
      const { root } = find(c.var.userId, c.req.param('id'))
      const { effective } = describePermissions(find(c.var.userId, root.id))
      jobs.update(root, { permissions: resetToDefault === true ? null : readPermissions(wished, effective) })
      return c.json(describePermissions(find(c.var.userId, root.id)))
    })
}
