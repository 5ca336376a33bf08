/** The steps of a round that need the user. Each is done once, also by a server that was killed over it. */
import { encode } from 'uqr'
import { paint } from '../assistant/drawPicture.ts'
import { mediaOf, remainingMedia } from '../media.ts'
import { addMessage, mediaIdsOf, messagesOf } from '../messages.ts'
import { propose, proposalsOf, type Proposal } from '../proposals/proposals.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { leaveQuestionCard, updateChatCard } from './chatCard.ts'
import { jobsOf, sessionOf, sessionOfJob, type Job, type Thread } from './jobs.ts'
import { openWait, reachedSteps } from './position.ts'
import { LOGIN_DOMAIN } from './waits.ts'

export function attend(world: World, job: Job, now: number): void {
  if (reachedSteps(job, now).some(({ proposes }) => proposes)) proposeTodos(world, job)
  const wait = openWait(job, now)
  if (wait?.kind === 'login') showLogin(world, job, wait.requestId)
  if (!wait || now - wait.since < wait.patienceMs) {
    updateChatCard(world, job, now)
    return
  }
  const error = wait.kind === 'login' ? '等待登录超时' : '等待确认超时'
  const status = job.conversationId ? 'failed' : 'paused'
  const paused = jobsOf(world).update(job, { status, error, completedAt: new Date(now).toISOString() })
  if (job.conversationId) {
    const own = { id: `ptev_${job.id}_1`, role: 'assistant', sessionId: sessionOfJob(job) } as const
    addMessage(world, job.userId, { ...own, content: `没有做完：${error}` })
    return
  }
  if (wait.kind === 'question') leaveQuestionCard(world, paused, wait)
  updateChatCard(world, paused, now)
}

function proposeTodos(world: World, { id, conversationId, userId, startedAt }: Job): void {
  // A project's turns propose in the name of their conversation.
  const jobId = conversationId ?? id
  const isOwn = (proposal: Proposal) => proposal.jobId === jobId && proposal.createdAt >= (startedAt ?? '')
  if (proposalsOf(world).all(userId).some(isOwn)) return
  const date = userClock(world, userId).day()
  const operations = ['把初稿读一遍', '发给一起去的朋友'].map((title) => ({
    type: 'create_todo',
    summary: '',
    payload: { title, date },
  }))
  propose(world, userId, { sessionId: null, jobId, operations })
}

const QUIET = 4
const LOGIN_PICTURE = 'task-login'

/** The site's page with its code to scan, as a message of the task. */
function showLogin(world: World, { id, rootId, userId }: Job, requestId: string): void {
  const sessionId = sessionOf(rootId ?? id)
  const isShown = messagesOf(world)
    .all(userId)
    .some(({ clientId }) => clientId === requestId)
  if (isShown) return
  const { data, size } = encode(`https://${LOGIN_DOMAIN}/login/${requestId}`)
  const cells = size + 2 * QUIET
  const width = cells * 8
  const bytes = paint(width, width, (x, y) => {
    const isDark = data[Math.floor(y * cells) - QUIET]?.[Math.floor(x * cells) - QUIET]
    return isDark ? [24, 24, 32] : [255, 255, 255]
  })
  const fields = { type: 'image', filename: '登录截图.png', mimeType: 'image/png', purpose: LOGIN_PICTURE }
  const image = mediaOf(world).insert(userId, { ...fields, size: bytes.length, width, height: width })
  void world.files.write(image.id, bytes)
  const own = { role: 'assistant', type: 'image', sessionId } as const
  addMessage(world, userId, { ...own, imageFileId: image.id, clientId: requestId })
}

/** They go with the task; the files that it made stay, and so does what the user has sent to it. */
export const loginPicturesOf = (world: World, { root }: Thread): string[] => {
  const shown = messagesOf(world)
    .all(root.userId)
    .filter(({ role, sessionId }) => role === 'assistant' && sessionId === sessionOf(root.id))
  return remainingMedia(world, root.userId, shown.flatMap(mediaIdsOf))
    .filter(({ purpose }) => purpose === LOGIN_PICTURE)
    .map(({ id }) => id)
}
