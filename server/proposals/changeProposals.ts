/** Changes to goals and to the drive that 小汐 proposes. The user accepts or rejects each of them once. */
import { Hono } from 'hono'
import type { Card } from '../assistant/ReplyWriter.ts'
import { badRequest } from '../http/errors.ts'
import { readBody } from '../http/readRequest.ts'
import { mediaOf } from '../media.ts'
import { withCompanion } from '../media/livePhotos.ts'
import { findOwn } from '../resources/collection.ts'
import { driveFoldersOf } from '../resources/driveFolderTable.ts'
import { goalsOf, type Goal, type KeyResult } from '../resources/goals.ts'
import { findNotDeleted, isNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { RecordTable, Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface Decided {
  status: 'pending' | 'accepted' | 'rejected'
}

/**
 * `removed` is set only when the proposal is accepted.
 */
interface GoalProposalFields extends Decided {
  goalId: string
  items: { krId: string; text: string }[]
  removed?: number
}

export type GoalProposal = GoalProposalFields & Stored

interface DriveProposalFields extends Decided {
  /** Each path ends with the folder's own name. */
  folders: { name: string; path: string }[]
  /**
   * `to` is the path of a folder, with names separated by "/". `filename` serves for the message
   * when the file is gone.
   */
  moves: { fileId: string; filename: string; from: string; to: string }[]
  privates: string[]
  /**
   * `applied` and `errors` are replaced by the result of `tidyDrive` when the user accepts.
   */
  applied: number | null
  errors: string[]
}

export const goalProposalsOf = (world: World) => world.records.table<GoalProposalFields>('goalProposals')
export const driveProposalsOf = (world: World) => world.records.table<DriveProposalFields>('driveProposals')

/** Asks the user whether these key results may be removed from the goal. Returns the card with the question. */
export function proposeRemoval(world: World, goal: Goal, removed: readonly KeyResult[], reason = ''): Card {
  // The text is copied, so the proposal still shows what the user was asked about if the key
  // result is edited later. The title, the reason and the kind go only into the card and aren't
  // stored.
  const items = removed.map(({ id: krId, text }) => ({ krId, text }))
  const proposal = goalProposalsOf(world).insert(goal.userId, { goalId: goal.id, status: 'pending', items })
  const about = { goalTitle: goal.title, reason, kind: 'remove_key_results' }
  return { event: 'goal_change_proposal_created', card: { ...proposal, ...about, type: 'goal_change_proposal' } }
}

/**
 * Decides both kinds of proposals. The status is checked first, so a repeated answer returns the
 * stored result and carries nothing out again, whatever the action is. `carryOut` runs before the
 * status changes: if it throws, the proposal stays pending and can be answered again.
 */
function decide<Proposal extends Decided>(
  world: World,
  table: RecordTable<Proposal>,
  proposal: Proposal & Stored,
  action: unknown,
  carryOut: () => Partial<Proposal>,
) {
  if (proposal.status !== 'pending') return { ...proposal, alreadyResolved: true }
  if (action !== 'accept' && action !== 'reject') throw badRequest('没有收到决定')
  const changes = (
    action === 'accept' ? { ...carryOut(), status: 'accepted' } : { status: 'rejected' }
  ) as Partial<Proposal>
  return { ...table.update(proposal, changes), alreadyResolved: false }
}

function removeKeyResults(world: World, { userId, goalId, items }: GoalProposal) {
  const goals = goalsOf(world)
  const goal = findNotDeleted(goals, userId, goalId, '目标')
  // Key results are matched by id, and those that have disappeared since the proposal are ignored.
  // The count is therefore taken from the lists: with three items of which one is already gone,
  // `removed` is 2.
  const keyResults = goal.keyResults.filter(({ id }) => !items.some(({ krId }) => krId === id))
  goals.update(goal, { keyResults, lastUpdate: new Date().toISOString() })
  return { removed: goal.keyResults.length - keyResults.length }
}

function tidyDrive(world: World, { userId, folders, moves, privates }: DriveProposalFields & Stored) {
  const table = driveFoldersOf(world)
  const errors: string[] = []
  // Walks down from the root, whose id is `null`, and creates the folders that are missing. For
  // "a/b" it finds or creates "a" at the root, then "b" inside it, and returns the id of "b". The
  // table is read anew for each name, so that folders created a moment ago are found and not
  // created twice.
  const openFolder = (path: string): string | null =>
    path.split('/').reduce<string | null>((parentId, name) => {
      const known = table.all(userId).find((folder) => folder.parentId === parentId && folder.name === name)
      return (known ?? table.insert(userId, { name, parentId })).id
    }, null)
  folders.forEach(({ path }) => openFolder(path))
  const files = mediaOf(world)
  // Counts the proposed folders, including those that existed already, and one for each move. Two
  // folders and three moves, one of them of a deleted file, give 4 and one error.
  let applied = folders.length
  for (const { fileId, filename, to } of moves) {
    const file = files.find(userId, fileId)
    if (file && isNotDeleted(file)) {
      const folderId = openFolder(to)
      // The files that belong together get the same folder, but count as one move.
      withCompanion(world, file).forEach((each) => files.update(each, { folderId }))
      applied += 1
    } else errors.push(`「${filename}」已经不在网盘里`)
  }
  // These files are only reported; nothing is moved for them.
  errors.push(...privates.map((name) => `「${name}」没有移动：私密空间还没有开启`))
  return { applied, errors }
}

export const goalProposalRoutes = (world: World) =>
  new Hono<SignedIn>().post('/goals/:goalId/change-proposals/:id/confirm', async (c) => {
    const table = goalProposalsOf(world)
    const proposal = findOwn(table, c.var.userId, c.req.param('id'), '提案')
    const { action } = await readBody(c)
    // The 0 comes first, so that a stored or new count replaces it. It remains when the user
    // rejects the proposal.
    return c.json({
      removed: 0,
      ...decide(world, table, proposal, action, () => removeKeyResults(world, proposal)),
    })
  })

export const driveProposalRoutes = (world: World) =>
  new Hono<SignedIn>().post('/ai/drive-proposals/:id/confirm', async (c) => {
    const table = driveProposalsOf(world)
    const proposal = findOwn(table, c.var.userId, c.req.param('id'), '提案')
    const { action } = await readBody(c)
    return c.json(decide(world, table, proposal, action, () => tidyDrive(world, proposal)))
  })
