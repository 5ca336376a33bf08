/** Deletes accounts. API keys and public links stop working at once, everything else is erased a moment later. */
import { groupMessagesOf, groupsOf, groupsWith } from '../groups/groupRecords.ts'
import { SESSION_GRACE_MS } from '../session.ts'
import type { World } from '../World.ts'
import { accountsOf, type Account } from './accounts.ts'

/** Records that give access without a sign-in: API keys, shared messages, shared courses. */
const WAYS_IN = ['apiKeys', 'publicShares', 'workoutShares']

export function closeAccount(world: World, account: Account): void {
  for (const name of WAYS_IN) {
    const table = world.records.table(name)
    table.all(account.id).forEach((record) => table.remove(record))
  }
  accountsOf(world).update(account, { closedAt: Date.now() })
}

/**
 * The data is erased a second time after an hour, because a model may still have been writing a reply when the account
 * was closed.
 */
const LATE_MS = 3600_000

const running = new Set<string>()

/**
 * Erases the data of deleted accounts. It waits a few seconds after the account was closed, so that devices can finish
 * their last requests.
 */
export function eraseClosedAccounts(world: World, now: number): void {
  for (const account of accountsOf(world).all()) {
    const { id, closedAt, erasedAt } = account
    if (!closedAt || closedAt + (erasedAt ? LATE_MS : SESSION_GRACE_MS) > now || running.has(id)) continue
    running.add(id)
    erase(world, id)
      .then(() => {
        if (erasedAt) accountsOf(world).remove(account)
        else accountsOf(world).update(account, { erasedAt: now })
        world.records.eraseTraces()
      })
      .catch((error: unknown) => console.error('erase account', error))
      .finally(() => running.delete(id))
  }
}

async function erase(world: World, userId: string): Promise<void> {
  leaveGroups(world, userId)
  for (const invited of accountsOf(world).invitedBy(userId)) accountsOf(world).update(invited, { invitedBy: 'deleted' })
  // New files may arrive while these are removed. All files must be deleted before the records, because they are found
  // by the ids of the records.
  for (let files = await filesOf(world, userId); files.length; files = await filesOf(world, userId))
    for (const name of files) await world.files.remove(name)
  world.records.eraseUser(userId)
}

/** The names of the user's files. Each begins with the id of a record, and some have a suffix. */
async function filesOf(world: World, userId: string): Promise<string[]> {
  const names = await world.files.names()
  const ids = world.records.idsOnlyOf(userId)
  return names.filter((name) => ids.has(name.split('.')[0]!))
}

/** The other members keep their groups. Empty groups are deleted. */
function leaveGroups(world: World, userId: string): void {
  const messages = groupMessagesOf(world)
  messages.removeMany(messages.ofAllUsers().filter(({ authorId }) => authorId === userId))
  const invites = world.records.table<{ inviterId: string }>('groupInvites')
  const sent = invites.ofAllUsers().filter(({ inviterId }) => inviterId === userId)
  sent.forEach((invite) => invites.remove(invite))
  for (const group of groupsWith(world, userId)) {
    const members = group.members.filter((member) => member.userId !== userId)
    if (!members.length) {
      messages.removeMany(messages.all(group.id))
      groupsOf(world).remove(group)
      continue
    }
    const wasOwner = members.every(({ role }) => role !== 'owner')
    const [first, ...others] = members
    groupsOf(world).update(group, {
      members: wasOwner ? [{ ...first!, role: 'owner' }, ...others] : members,
      // The linked goal belonged to the owner, so the group loses it.
      ...(wasOwner && { goalId: null, goalSnapshot: null, type: 'free' as const }),
    })
  }
}
