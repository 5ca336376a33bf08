/**
 * The routes by which the user confirms or rejects operations of the assistant. A confirmed operation is carried out
 * only once.
 */
import { Hono } from 'hono'
import { ApiError } from '../http/errors.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { executeProposal } from './executeProposal.ts'
import { isWaiting, proposalsOf, type Proposal } from './proposals.ts'

export function proposalRoutes(world: World) {
  const table = proposalsOf(world)
  const find = (userId: string, id: string): Proposal => {
    const proposal = findOwn(table, userId, id, '提案')
    const isOver = proposal.status === 'pending' && !isWaiting(proposal)
    return isOver ? table.update(proposal, { status: 'expired' }) : proposal
  }
  const requireOpen = (proposal: Proposal) => {
    if (proposal.status === 'expired') throw new ApiError(410, '提案已过期，请重新发起', 'EXPIRED')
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
      // A second tap, another device or a repeated request only gets the result of the first confirmation.
      if (proposal.status === 'pending') {
        // The status is saved before the operations are carried out: some take a while, and a repeated request must not
        // start them again.
        table.update(proposal, { status: 'confirmed' })
        await executeProposal(world, proposal)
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
