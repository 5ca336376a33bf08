import { Hono } from 'hono'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { editStar, findPath, graphOf, neighbourhood, type Graph, type Relation, type Star } from './buildGraph.ts'

const FIELDS = [
  ...(['id', 'name', 'type', 'content', 'level', 'importance', 'mentionCount'] as const),
  ...(['firstMentioned', 'lastMentioned', 'growth', 'maxGrowth'] as const),
]
const describeStar = (star: Star) => Object.fromEntries(FIELDS.map((field) => [field, star[field]]))
const describeGraph = ({ stars, relations }: Pick<Graph, 'stars' | 'relations'>) => ({
  nodes: stars.map(describeStar),
  edges: relations.map(({ id, source, target, strength }) => ({ id, source, target, strength })),
})

const QUOTE_LENGTH = 120

/** The sentence that mentions the star, otherwise the beginning of the text. */
function quote(text: string, { names = new Set() }: Star): string {
  const sentences = text.replace(/[#*_>`~]/g, '').split(/(?<=[。！？\n])/)
  const found = sentences.find((sentence) => [...names].some((name) => sentence.includes(name)))
  return (found ?? sentences.join('')).trim().slice(0, QUOTE_LENGTH)
}

export function starRoutes(world: World) {
  const routes = new Hono<SignedIn>()
  const open = (userId: string, id: string) => {
    const graph = graphOf(world, userId)
    const star = graph.stars.find((each) => each.id === id)
    if (!star) throw notFound('岚汐')
    return { graph, star }
  }

  routes.get('/visualization', (c) => c.json(describeGraph(graphOf(world, c.var.userId))))
  routes.get('/nodes', (c) => {
    const words = (c.req.query('query') ?? '').trim().toLowerCase()
    const has = (text = '') => text.toLowerCase().includes(words)
    const found = graphOf(world, c.var.userId).stars.filter(({ name, content }) => has(name) || has(content))
    const byUse = found.sort((a, b) => Number(has(b.name)) - Number(has(a.name)) || b.mentionCount - a.mentionCount)
    return c.json(byUse.slice(0, readNumber(c, 'limit', 50)).map(describeStar))
  })
  routes.get('/path', (c) => {
    const { from = '', to = '' } = c.req.query()
    const { graph } = open(c.var.userId, from)
    const path = findPath(graph, from, to).map((nodeId) => ({ nodeId }))
    return c.json({ path, length: path.length })
  })
  routes.get('/nodes/:id', (c) => {
    const { graph, star } = open(c.var.userId, c.req.param('id'))
    const describe = (relation: Relation, end: 'source' | 'target') => {
      const { id, relationType, strength, createdAt } = relation
      const other = describeStar(graph.stars.find((each) => each.id === relation[end])!)
      return { id, relationType, strength, createdAt, [end === 'target' ? 'toNode' : 'fromNode']: other }
    }
    const leaving = graph.relations.filter(({ source }) => source === star.id)
    const coming = graph.relations.filter(({ target }) => target === star.id)
    return c.json({
      node: describeStar(star),
      outgoingRelations: leaving.map((relation) => describe(relation, 'target')),
      incomingRelations: coming.map((relation) => describe(relation, 'source')),
    })
  })
  routes.get('/nodes/:id/subgraph', (c) => {
    const { graph, star } = open(c.var.userId, c.req.param('id'))
    return c.json(describeGraph(neighbourhood(graph, star.id, readNumber(c, 'depth', 2, 5))))
  })
  routes.get('/nodes/:id/evidence', (c) => {
    const { graph, star } = open(c.var.userId, c.req.param('id'))
    const records = graph.records.get(star.id) ?? []
    return c.json(
      records.map(({ sourceType, sourceId, observedAt, text }) => ({
        kind: 'observation',
        sourceType,
        sourceId,
        observedAt,
        quote: quote(text, star),
        revision: `${sourceType}:${sourceId}`,
      })),
    )
  })
  routes.put('/nodes/:id', async (c) => {
    const { star } = open(c.var.userId, c.req.param('id'))
    const { name, content } = await readBody(c)
    if (name !== undefined && !asText(name).trim()) throw badRequest('名称不能为空')
    editStar(world, c.var.userId, star.id, {
      ...(name !== undefined && { name: asText(name).trim() }),
      ...(content !== undefined && { content: asText(content) }),
    })
    return c.json(describeStar(open(c.var.userId, star.id).star))
  })
  routes.delete('/nodes/:id', (c) => {
    const { star } = open(c.var.userId, c.req.param('id'))
    editStar(world, c.var.userId, star.id, { isDeleted: true })
    return c.json({ message: 'ok' })
  })
  return routes
}
