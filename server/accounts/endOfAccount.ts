/** The end of an account: what others reach by its keys and links ends at once, everything else a moment later. */
import { groupMessagesOf, groupsOf, groupsWith } from '../groups/groupRecords.ts'
import { SESSION_GRACE_MS } from '../session.ts'
import type { World } from '../World.ts'
import { accountsOf, type Account } from './accounts.ts'

/** Records that open something without a sign-in: API keys, shared messages, shared courses. */
const WAYS_IN = ['apiKeys', 'publicShares', 'workoutShares']

export function closeAccount(world: World, account: Account): void {
  for (const name of WAYS_IN) {
    const table = world.records.table(name)
    table.all(account.id).forEach((record) => table.remove(record))
  }
  accountsOf(world).update(account, { closedAt: Date.now() })
}

/** A reply that a model was writing when the account was closed may still be put down. */
const LATE_MS = 3600_000

const running = new Set<string>()

/** Called by the clock. The last device has said goodbye by then, and may have sent what it still had. */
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
  // Others may arrive while they are removed, and nothing finds them without their records.
  for (let files = await filesOf(world, userId); files.length; files = await filesOf(world, userId))
    for (const name of files) await world.files.remove(name)
  world.records.eraseUser(userId)
}

/** Files are named after a record, some with an ending. */
async function filesOf(world: World, userId: string): Promise<string[]> {
  const names = await world.files.names()
  const ids = world.records.idsOnlyOf(userId)
  return names.filter((name) => ids.has(name.split('.')[0]!))
}

/** The others keep their group; one that is empty now goes. */
function leaveGroups(world: World, userId: string): void {
  const messages = groupMessagesOf(world)
  const own = messages.everyone().filter(({ authorId }) => authorId === userId)
  own.forEach((message) => messages.remove(message))
  const invites = world.records.table<{ inviterId: string }>('groupInvites')
  const sent = invites.everyone().filter(({ inviterId }) => inviterId === userId)
  sent.forEach((invite) => invites.remove(invite))
  for (const group of groupsWith(world, userId)) {
    const members = group.members.filter((member) => member.userId !== userId)
    if (!members.length) {
      messages.all(group.id).forEach((message) => messages.remove(message))
      groupsOf(world).remove(group)
      continue
    }
    const wasOwner = members.every(({ role }) => role !== 'owner')
    const [first, ...others] = members
    groupsOf(world).update(group, {
      members: wasOwner ? [{ ...first!, role: 'owner' }, ...others] : members,
      // The goal was the owner's.
      ...(wasOwner && { goalId: null, goalSnapshot: null, type: 'free' as const }),
    })
  }
}
