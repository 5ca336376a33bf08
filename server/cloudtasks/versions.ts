/** The versions of a cloud task. Each round (one request, and the work for it) keeps its files as a version. */
import type { Context } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { describeMedia, mediaOf, remainingMedia } from '../media.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { createTask, describeJob, isActive, messagesIn, sessionOf, type Job, type Thread } from './jobs.ts'
import { filesOf, requestsUpTo } from './rounds.ts'

const versionNoOf = ({ root, jobs }: Thread, job: Job): number =>
  (root.forkFrom?.versionNo ?? 0) + jobs.indexOf(job) + 1

/** The files of a version, without those that are in the drive's trash at the moment. */
const outputsOf = (world: World, job: Job) =>
  remainingMedia(world, job.userId, filesOf(job)).filter(({ deletedAt }) => !deletedAt)

/** The length of the conversation up to this version, which the app shows in the list of versions. */
const conversationLength = (world: World, job: Job): number =>
  messagesIn(world, job.userId, sessionOf(job))
    .filter(({ timestamp }) => timestamp <= (job.completedAt ?? ''))
    .reduce((sum, { content }) => sum + content.length, 0)

export function describeVersions(world: World, thread: Thread) {
  const { root, latest, jobs } = thread
  const versions = jobs.map((job) => {
    const { id: jobId, createdAt, startedAt, completedAt = null, creditsCharged = 0 } = job
    const outputCount = outputsOf(world, job).length
    const ms = completedAt && startedAt && Date.parse(completedAt) - Date.parse(startedAt)
    return {
      jobId,
      versionNo: versionNoOf(thread, job),
      status: describeJob(job).status,
      createdAt,
      completedAt,
      durationSec: ms ? Math.round(ms / 1000) : null,
      creditsCharged,
      outputCount,
      hasWorkspace: outputCount > 0,
      memoryChars: conversationLength(world, job),
    }
  })
  const { status } = describeJob(latest)
  return { status, title: root.title, versions, currentVersionJobId: latest.id, latestJobId: latest.id }
}

export function describeArtifacts(world: World, c: Context, { root }: Thread, job: Job, limit: number) {
  const outputs = outputsOf(world, job)
    .slice(0, limit)
    .map((media) => {
      const { id: fileId, filename, mimeType, size, url, thumbnailUrl, createdAt } = describeMedia(world, c, media)
      return { fileId, filename, mimeType, size, url, thumbnailUrl, createdAt }
    })
  return { status: describeJob(job).status, title: root.title, outputs }
}

/** What the app shows about the files of a round, and how many versions of the task have files. */
export function workspaceOf(world: World, { jobs }: Thread, job: Job) {
  const files = outputsOf(world, job)
  const [first] = files
  return {
    artifactCount: files.length,
    workspaceVersions: jobs.filter((each) => filesOf(each).length).length,
    workspaceHeadSha: first?.id.replaceAll('-', '') ?? null,
    snapshotBytes: files.reduce((sum, { size }) => sum + size, 0),
    ...(job.status === 'done' &&
      first && { artifactFileId: first.id, artifactName: first.filename, artifactBytes: first.size }),
  }
}

/**
 * Creates a new task from a version. It gets copies of the version's files, so its changes don't affect the original
 * task.
 */
export async function fork(world: World, thread: Thread, wish: Fields): Promise<Job> {
  const { root, jobs } = thread
  const source = jobs.find(({ id }) => id === wish.versionJobId)
  if (!source) throw badRequest('找不到这个版本')
  if (isActive(source)) throw badRequest('这个版本还在执行中，完成后再分叉')
  const prompt = asText(wish.prompt).trim()
  if (!prompt) throw badRequest('请填写迭代需求')
  const versionNo = versionNoOf(thread, source)
  const baseFileIds: string[] = []
  // `coverId` and `webPage` aren't copied, because the cover and the web page belong to the original file.
  for (const output of outputsOf(world, source)) {
    const { id, createdAt: _createdAt, userId, coverId: _coverId, webPage: _webPage, ...file } = output
    if ((await world.files.size(id)) === undefined) continue
    const copy = mediaOf(world).insert(userId, file)
    await world.files.write(copy.id, world.files.stream(id))
    baseFileIds.push(copy.id)
  }
  const { permissions, projectId, skillSlugs } = root
  return createTask(world, root.userId, {
    title: asText(wish.title).trim() || `${root.title} · V${versionNo + 1}`,
    prompt,
    permissions,
    projectId,
    skillSlugs,
    baseFileIds,
    forkFrom: { title: root.title, versionNo },
    earlierRequests: requestsUpTo(world, thread, source),
  })
}
