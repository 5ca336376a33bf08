/**
 * Runs the cloud tasks of all users. A round is "queued" until its user has fewer running tasks than `maxConcurrency`
 * allows. Then the server saves its start time and its planned steps. From these and the clock, `progressOf` computes
 * the progress.
 *
 * The result of a round is usually a file in the drive, and always a message in the task's conversation. Without a
 * model, the result is ready in a moment. A model may take minutes, and can also search the web (`researchOnWeb.ts`).
 * Meanwhile the app shows the steps, such as reading a file. Before it writes, a model can ask questions (`askUser.ts`).
 *
 * After a crash, the server finds the unfinished rounds in the records and continues them. The id of the result is
 * chosen at the start, so a round that is finished twice writes the same file again.
 *
 * Scene words in a request add invented steps before the real ones. Invented steps take a fixed time: `#ask` asks two
 * questions, `#login` asks for a code (any digits, or 完成), `#propose` proposes two todos, `#traffic` sends up to the
 * task's limit, `#pause` and `#fail` end the round half-way, `#slow` takes ten times as long, `#fast` a tenth. They are
 * defined in `SCENE_WORDS` of `roundPlan.ts`, and can be combined.
 *
 * Turns in a project's conversation are rounds too: they wait for the cloud PC, and work in the project's folder.
 */
import { setTimeout } from 'node:timers/promises'
import { creditsOf } from '../credits.ts'
import { ApiError, errorMessageOf } from '../http/errors.ts'
import { mediaOf } from '../media.ts'
import { addMessage } from '../messages.ts'
import { picturesAsLinks } from '../model/placeholders.ts'
import { turnIntoWebPage } from '../resources/webPages.ts'
import { perWorld } from '../storage/perWorld.ts'
import { makeVersion, stepsOfDesign } from '../workspace/design.ts'
import type { World } from '../World.ts'
import { updateChatCard } from './chatCard.ts'
import { cloudPcOf } from './cloudPc.ts'
import { findGoalThemes } from './goalThemes.ts'
import { handleUserSteps } from './handleUserSteps.ts'
import { findThread, jobsOf, type Job } from './jobs.ts'
import { makeDocument, stepsOfDocument } from './makeDocument.ts'
import { permissionsOf, type JobPermissions } from './permissions.ts'
import { stepsInFolder, workInFolder } from './projects/workInFolder.ts'
import type { ResultFile } from './ResultFile.ts'
import { createStep, planRound, type Step } from './roundPlan.ts'
import { areStepsFinished, openWait } from './roundProgress.ts'
import { fail, finalMessageFields, sendMessage } from './rounds.ts'
import { makeVideo, wantsVideo } from './video.ts'

interface Maker {
  /** The steps in which the result is made, as they are shown to the user. */
  steps: (world: World, job: Job, permissions: JobPermissions) => Step[]
  /**
   * Returns a file, or a text that is only sent as a message. Returns nothing if the user has to answer questions first;
   * it is called again after that.
   */
  make: (world: World, job: Job, stopped: AbortSignal) => Promise<ResultFile | string | undefined> | string
}

const MAKERS = {
  document: { steps: stepsOfDocument, make: makeDocument },
  video: { steps: () => [createStep('渲染成片', 'bash', 'command')], make: makeVideo },
  inFolder: { steps: stepsInFolder, make: workInFolder },
  goalThemes: { steps: () => [createStep('找值得设为目标的事', 'read_records', 'other')], make: findGoalThemes },
  workspace: { steps: stepsOfDesign, make: makeVersion },
} satisfies Record<string, Maker>

const makerOf = ({ maker, conversationId, prompt = '' }: Job): Maker =>
  MAKERS[maker ?? (conversationId ? 'inFolder' : wantsVideo(prompt) ? 'video' : 'document')]

/** Rounds whose result is being made at this moment, by their ids. */
const atWork = perWorld(() => new Map<string, AbortController>())

const isQueued = ({ status }: Job): boolean => status === 'queued'

export function workOnTasks(world: World, now: number): void {
  const open = jobsOf(world)
    .ofAllUsers()
    .filter((job) => isQueued(job) || job.status === 'running')
  for (const [id, stop] of atWork(world)) if (!open.some((job) => job.id === id)) stop.abort()
  for (const userId of new Set(open.map((job) => job.userId))) {
    const own = open.filter((job) => job.userId === userId)
    const running = own.filter((job) => !isQueued(job))
    // A task that waits for the user isn't counted, so the next one can begin.
    const working = running.filter((job) => !openWait(job, now))
    const begun = own
      .filter((job) => isQueued(job) && mayBegin(world, job, own, now))
      .slice(0, Math.max(cloudPcOf(world, userId).settings.maxConcurrency - working.length, 0))
      .map((job) => begin(world, job, now))
    for (const job of [...running, ...begun]) {
      if (areStepsFinished(job, now)) void work(world, job, now)
      else handleUserSteps(world, job, now)
    }
  }
}

/**
 * Whether a queued job can begin. A request in a project's conversation waits for the one before it, and for the cloud
 * PC, which is started here. Other tasks can always begin.
 */
function mayBegin(world: World, { id, userId, conversationId }: Job, open: readonly Job[], now: number): boolean {
  if (!conversationId) return true
  // `open` has the oldest job first, and only the oldest request of a conversation may begin.
  if (open.find((job) => job.conversationId === conversationId)?.id !== id) return false
  cloudPcOf(world, userId, now).start()
  return cloudPcOf(world, userId, now).isOn
}

function begin(world: World, job: Job, now: number): Job {
  const { userId, title, prompt = title } = job
  const { root } = findThread(world, userId, job.id)
  const permissions = root.permissions ?? permissionsOf(world, userId)
  // The page of a project can show neither logins nor pauses, so these scene words are ignored there.
  const words = job.conversationId ? prompt.replace(/#(login|pause)\b/g, '') : prompt
  const steps = makerOf(job).steps(world, job, permissions)
  const begun = jobsOf(world).update(job, {
    status: 'running',
    startedAt: new Date(now).toISOString(),
    course: planRound(world, words, permissions, steps),
  })
  updateChatCard(world, begun, now)
  return begun
}

/**
 * If the end of a round can't be saved, for example because the disk is full, this is the time until the next attempt.
 * The result is kept meanwhile, so the model isn't asked again.
 */
const RETRY_MS = 10_000

async function work(world: World, job: Job, now: number): Promise<void> {
  const rounds = atWork(world)
  if (rounds.has(job.id)) return
  const stop = new AbortController()
  rounds.set(job.id, stop)
  const begunAt = Date.now()
  try {
    const result = await makeResult(world, job, stop.signal).catch(
      (failure: unknown) =>
        new Error(stop.signal.aborted ? '' : errorMessageOf(failure, 'cloud task', '结果没有写成，请重跑')),
    )
    if (result === undefined) return
    // `now` is the time when the work began. The time since then is added, because a model can take minutes.
    while (!settle(world, job, result, now + Date.now() - begunAt))
      await setTimeout(RETRY_MS, undefined, { ref: false })
  } finally {
    rounds.delete(job.id)
  }
}

/** Saves the end of a round. Returns false if that failed and has to be tried again. */
function settle(world: World, job: Job, result: ResultFile | string | Error, now: number): boolean {
  const { userId, id, steerings = [] } = job
  // The user may have stopped or deleted the round while the file was being written.
  const kept = jobsOf(world).find(userId, id)
  if (kept?.status !== 'running') return true
  // Messages that were sent while the file was being written aren't part of the result: they start the next round.
  const late = result instanceof Error ? [] : (kept.steerings ?? []).slice(steerings.length)
  try {
    conclude(world, late.length ? jobsOf(world).update(kept, { steerings }) : kept, result, now)
    for (const said of late) sendMessage(world, findThread(world, userId, id), said)
    return true
  } catch (failure) {
    console.error('cloud task', failure)
    return false
  }
}

async function makeResult(world: World, job: Job, stopped: AbortSignal): Promise<ResultFile | string | undefined> {
  const { resultId, error, pauses } = job.course!
  if (error && !pauses) throw new ApiError(500, error, 'TASK_FAILED')
  const result = await makerOf(job).make(world, job, stopped)
  if (typeof result === 'object') await world.files.write(resultId, result.bytes)
  return result
}

/** Saves the file, the messages and the final status together, so that no request finds only a part of them. */
function conclude(world: World, job: Job, result: ResultFile | string | Error, now: number): void {
  if (result instanceof Error) {
    fail(world, job, result.message, now)
    return
  }
  const { userId, baseFileIds = [] } = job
  const { resultId, pauses, error, steps } = job.course!
  const isFile = typeof result !== 'string'
  if (isFile) {
    const { bytes, summary: _summary, ...file } = result
    mediaOf(world).insert(userId, { ...file, id: resultId, size: bytes.length })
  }
  // The new file replaces an earlier one with the same name.
  const isReplaced = (fileId: string) => isFile && mediaOf(world).find(userId, fileId)?.filename === result.filename
  const artifactFileIds = [...(isFile ? [resultId] : []), ...baseFileIds.filter((fileId) => !isReplaced(fileId))]
  const end = pauses ? { status: 'paused', error } : { status: 'done', error: null }
  const summary = picturesAsLinks(isFile ? result.summary : result)
  const content = pauses ? `${error}，写好的部分已经留下。` : summary
  const { id: messageId } = addMessage(world, userId, { ...finalMessageFields(job), content })
  const creditsCharged = creditsOf(world, userId).charge(steps.length, 'sandbox_job')
  const completedAt = new Date(now).toISOString()
  const ended = { ...end, completedAt, creditsCharged, artifactFileIds, messageId }
  updateChatCard(world, jobsOf(world).update(job, ended), now)
  if (!isFile) return
  const shown = result.type === 'video' ? { videoFileId: resultId } : { fileFileId: resultId }
  addMessage(world, userId, { ...finalMessageFields(job), type: result.type, ...shown })
  const media = mediaOf(world).find(userId, resultId)
  // The web page is made last. Otherwise a repeated attempt of `settle` could make a second page.
  if (media?.mimeType === 'text/html') turnIntoWebPage(world, media, result.bytes, !!world.model)
}
