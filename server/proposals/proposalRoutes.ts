/** What the assistant may do only with the user's word. Confirming really carries it out, and only once. */
import { Hono } from 'hono'
import { Refusal } from '../http/refusals.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { carryOut } from './carryOut.ts'
import { isWaiting, proposalsOf, type Proposal } from './proposals.ts'

export function proposalRoutes(world: World) {
  const table = proposalsOf(world)
  const find = (userId: string, id: string): Proposal => {
    const proposal = findOwn(table, userId, id, '提案')
    const isOver = proposal.status === 'pending' && !isWaiting(proposal)
    return isOver ? table.update(proposal, { status: 'expired' }) : proposal
  }
  const requireOpen = (proposal: Proposal) => {
    if (proposal.status === 'expired') throw new Refusal(410, '提案已过期，请重新发起', 'EXPIRED')
  }
  return new Hono<SignedIn>()
    .get('/', (c) => {
      const { jobId } = c.req.query()
      const items = table.all(c.var.userId).filter((proposal) => proposal.jobId === jobId)
      return c.json({ items: items.filter(({ id }) => find(c.var.userId, id).status === 'pending') })
    })
    .get('/:id', (c) => c.json(find(c.var.userId, c.req.param('id'))))
    .post('/:id/confirm', async (c) => {
      const proposal = find(c.var.userId, c.req.param('id'))
      requireOpen(proposal)
      // A second tap, a second device or a repeated request hears what has come of the first.
      if (proposal.status === 'pending') {
        // Before anything is done: what takes a while must not be begun twice.
        table.update(proposal, { status: 'confirmed' })
        await carryOut(world, proposal, new URL(c.req.url).origin)
      }
      const { status, results } = find(c.var.userId, proposal.id)
      return c.json({ status, results })
    })
    .post('/:id/reject', (c) => {
      const proposal = find(c.var.userId, c.req.param('id'))
      requireOpen(proposal)
      const { status } = proposal.status === 'pending' ? table.update(proposal, { status: 'rejected' }) : proposal
      return c.json({ status })
    })
}
