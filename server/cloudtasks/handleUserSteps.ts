/**
 * Handles the steps of a cloud task's running round that involve the user: proposed todos, questions and logins. Each
 * proposal or message is created only once, even if the server is killed and restarted meanwhile.
 */
import { encode } from 'uqr'
import { mediaOf, remainingMedia } from '../media.ts'
import { addMessage, mediaIdsOf } from '../messages.ts'
import { proposalsOf, propose, type Proposal } from '../proposals/proposals.ts'
import { paint } from '../scenes/drawPicture.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { assumeAnswers } from './askUser.ts'
import { leaveQuestionCard, updateChatCard } from './chatCard.ts'
import { jobsOf, messagesIn, sessionOf, type Job } from './jobs.ts'
import { openWait, reachedSteps } from './roundProgress.ts'
import { fail } from './rounds.ts'
import { LOGIN_DOMAIN } from './waits.ts'

export function handleUserSteps(world: World, job: Job, now: number): void {
  if (reachedSteps(job, now).some(({ proposes }) => proposes)) proposeTodos(world, job)
  const wait = openWait(job, now)
  if (wait?.kind === 'login') showLogin(world, job, wait.requestId)
  if (!wait || now - wait.since < wait.patienceMs) {
    updateChatCard(world, job, now)
    return
  }
  if (wait.goesOn) {
    assumeAnswers(world, job, wait, now)
    return
  }
  const error = wait.kind === 'login' ? '等待登录超时' : '等待确认超时'
  if (job.conversationId) {
    fail(world, job, error, now)
    return
  }
  const paused = jobsOf(world).update(job, { status: 'paused', error, completedAt: new Date(now).toISOString() })
  if (wait.kind === 'question') leaveQuestionCard(world, paused, wait)
  updateChatCard(world, paused, now)
}

function proposeTodos(world: World, { id, conversationId, userId, startedAt }: Job): void {
  // In a project, proposals belong to the conversation, not to the single turn.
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

/** Width of the white margin around the QR code, in cells. Cameras don't recognise a code without it. */
const EDGE = 4
const LOGIN_PICTURE = 'task-login'

/** Adds an image message to the task, with the QR code that the user scans to log in at the site. */
function showLogin(world: World, job: Job, requestId: string): void {
  const { userId } = job
  const sessionId = sessionOf(job)
  if (messagesIn(world, userId, sessionId).some(({ clientId }) => clientId === requestId)) return
  const { data, size } = encode(`https://${LOGIN_DOMAIN}/login/${requestId}`)
  const cells = size + 2 * EDGE
  const width = cells * 8
  const bytes = paint(width, width, (x, y) => {
    const isDark = data[Math.floor(y * cells) - EDGE]?.[Math.floor(x * cells) - EDGE]
    return isDark ? [24, 24, 32] : [255, 255, 255]
  })
  const fields = { type: 'image', filename: '登录截图.png', mimeType: 'image/png', purpose: LOGIN_PICTURE }
  const image = mediaOf(world).insert(userId, { ...fields, size: bytes.length, width, height: width })
  void world.files.write(image.id, bytes)
  addMessage(world, userId, { role: 'assistant', type: 'image', sessionId, imageFileId: image.id, clientId: requestId })
}

/**
 * The login pictures of a task. They are deleted together with the task; the files that the task made and those that
 * the user sent are kept.
 */
export const loginPicturesOf = (world: World, root: Job): string[] =>
  remainingMedia(world, root.userId, messagesIn(world, root.userId, sessionOf(root)).flatMap(mediaIdsOf))
    .filter(({ purpose }) => purpose === LOGIN_PICTURE)
    .map(({ id }) => id)
