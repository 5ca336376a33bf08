/** Routes for the user's own workspace: its versions, the requests to change it, and the records in it. */
import { Hono } from 'hono'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { recordOnPage } from '../intents/handlers/workspaceRecords.ts'
import { createContext } from '../intents/MessageContext.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import { paginate } from '../resources/paginate.ts'
import type { SignedIn } from '../session.ts'
import { executeTool } from '../tools/Tool.ts'
import { addWorkspaceRecord } from '../tools/workspaceTools.ts'
import type { World } from '../World.ts'
import { applyVersion } from './applyVersion.ts'
import { checkSpec } from './checkSpec.ts'
import { COMPONENT_CATALOG } from './componentCatalog.ts'
import { createRecord, describeRecord, happenedAt, listRecords, removeRecord, updateRecord } from './datasetRecords.ts'
import {
  cancelGeneration,
  describeGeneration,
  generationsOf,
  startGeneration,
  type GenerationRequest,
} from './generations.ts'
import { searchRecords } from './searchRecords.ts'
import { TEMPLATES } from './templates/templates.ts'
import type { Spec } from './types.ts'
import { describeVersion, liveDataset, liveVersion, versionsOf } from './versions.ts'

/**
 * Becomes the spec of a new version when a client picks 'blank' instead of a template: one page
 * without blocks, and no datasets yet.
 */
const BLANK: Spec = {
  schemaVersion: 1,
  title: '我的工作台',
  datasets: [],
  pages: [{ id: 'overview', label: '总览', blocks: [] }],
}

/**
 * Each handler passes on `c.var.userId`, so the data read and changed is the signed-in user's. Of
 * these routes, only `/apply` calls `applyVersion`; the two routes that store a version just
 * return it.
 */
export function customWorkspaceRoutes(world: World) {
  const versions = versionsOf(world)
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => {
    const { userId } = c.var
    const active = liveVersion(world, userId)
    return c.json({
      id: userId,
      active: active && describeVersion(active),
      generations: generationsOf(world, userId)
        .reverse()
        .slice(0, 50)
        .map((job) => describeGeneration(world, job)),
    })
  })
  routes.get('/templates', (c) => c.json(TEMPLATES))
  routes.get('/components', (c) => c.json(COMPONENT_CATALOG))

  routes.get('/history', (c) => {
    const { items, nextCursor } = paginate(
      versions.all(c.var.userId),
      c.req.query('cursor'),
      ({ createdAt }) => createdAt,
    )
    // The specs are left out of the list. A client that needs one asks for that version by its id.
    const list = items.map(({ id, summary, source, createdAt }) => ({ id, summary, source, createdAt }))
    return c.json({ items: list, nextCursor })
  })
  routes.get('/versions/:id', (c) =>
    c.json(describeVersion(findOwn(versions, c.var.userId, c.req.param('id'), '这个版本'))),
  )
  routes.post('/versions/compose', async (c) => {
    const { spec, summary, clientId } = await readBody(c)
    const made = {
      spec: checkSpec(spec),
      summary: asText(summary).slice(0, 100),
      source: '组件拼装' as const,
      clientId,
    }
    return c.json(describeVersion(insertOnce(versions, c.var.userId, made).record), 201)
  })
  routes.post('/versions', async (c) => {
    const { templateId, clientId } = await readBody(c)
    const template = TEMPLATES.find(({ id }) => id === templateId)
    // After this check, a missing template can only mean 'blank', which is why the next lines can
    // fall back to `BLANK`.
    if (!template && templateId !== 'blank') throw notFound('这个模板')
    const spec = template?.spec ?? BLANK
    const summary = template ? `使用模板「${spec.title}」` : '从空白开始'
    const made = { spec, summary, source: 'template' as const, clientId }
    return c.json(describeVersion(insertOnce(versions, c.var.userId, made).record), 201)
  })
  routes.post('/apply', async (c) => {
    const { versionId, expectedVersionId } = await readBody(c)
    applyVersion(world, c.var.userId, {
      versionId: asText(versionId),
      expectedVersionId: asText(expectedVersionId) || null,
    })
    return c.json({ message: 'ok' })
  })

  routes.post('/generations', async (c) => {
    const { requestId, prompt, baseVersionId, mode, pageId } = await readBody<GenerationRequest>(c)
    // Trimming comes first, so a prompt of mere spaces counts as empty, and spaces around it don't
    // count towards the 4000 characters.
    const asked = asText(prompt).trim()
    if (!asked || !asText(requestId)) throw badRequest('先说说想怎么改')
    if (asked.length > 4000) throw badRequest('需求最多 4000 字符，可以分轮描述')
    // Called only for its failure on an unknown version. Without it, the job would find no spec
    // for the id and silently start without the user's base.
    if (baseVersionId) findOwn(versions, c.var.userId, asText(baseVersionId), '这个版本')
    const request = { requestId: asText(requestId), prompt: asked, baseVersionId, mode, pageId }
    // A repeated `requestId` gets its existing job back, even while that job is running. A new one
    // is refused as long as another generation is active. The response describes the job; its
    // `versionId` only appears once the job is done.
    return c.json(describeGeneration(world, startGeneration(world, c.var.userId, request)), 201)
  })
  routes.post('/generations/:id/cancel', (c) => {
    // Only generations are searched, so the id of another kind of job counts as not found.
    cancelGeneration(world, c.var.userId, c.req.param('id'))
    return c.json({ message: 'ok' })
  })

  routes.post('/records/search', async (c) => {
    // Without a live version, the search runs over no datasets instead of failing.
    const datasets = liveVersion(world, c.var.userId)?.spec.datasets ?? []
    return c.json(searchRecords(world, c.var.userId, { datasets, query: await readBody(c) }))
  })
  /** Adds a record if the text clearly is one. Otherwise the response is empty, and nothing has changed. */
  routes.post('/records/from-text', async (c) => {
    const { userId } = c.var
    const { text, clientId } = await readBody(c)
    const input = recordOnPage(createContext(world, userId, asText(text), []))
    if (!input) return c.json({})
    const context = { world, userId, sessionId: null, origin: '', clientId: asText(clientId) || undefined }
    const { said, result } = await executeTool(addWorkspaceRecord, context, input)
    // The fields of `result` are spread last, so they would replace a `said` of the same name.
    return c.json({ said, ...result })
  })
  const path = '/datasets/:key/records'
  routes.get(path, (c) => {
    // The key from the path only serves to find the dataset. Records are then read and written by
    // `dataset.id`, as in the other routes below.
    const dataset = liveDataset(world, c.var.userId, c.req.param('key'))
    const all = listRecords(world, c.var.userId, dataset.id)
    // The first boolean field counts as the mark for completed records. Later boolean fields are
    // ignored.
    const done = dataset.fields.find(({ type }) => type === 'boolean')
    // Pages follow the time of the event, not of its entry: a run entered today with yesterday's
    // `occurred_at` is placed under yesterday.
    const { items, nextCursor } = paginate(all, c.req.query('cursor'), happenedAt)
    return c.json({
      items: items.map(describeRecord),
      nextCursor,
      total: all.length,
      completed: done ? all.filter(({ values }) => values[done.id] === true).length : 0,
    })
  })
  routes.post(path, async (c) => {
    const { id, values } = await readBody(c)
    const dataset = liveDataset(world, c.var.userId, c.req.param('key'))
    // If the id already exists in this dataset, the stored record comes back unchanged and the
    // values sent are ignored, still with status 201.
    return c.json(describeRecord(createRecord(world, c.var.userId, { dataset, id: asText(id), values })), 201)
  })
  routes.patch(`${path}/:id`, async (c) => {
    const { revision, values } = await readBody(c)
    const dataset = liveDataset(world, c.var.userId, c.req.param('key'))
    // `revision` is the one the client last saw. If it sends 3 and 3 is stored, the values are
    // merged into the record, which becomes revision 4; fields that weren't sent keep their
    // values. A second device that still sends 3 then gets a 409.
    const change = { dataset, id: c.req.param('id'), revision, values }
    return c.json(describeRecord(updateRecord(world, c.var.userId, change)))
  })
  routes.delete(`${path}/:id`, (c) => {
    const dataset = liveDataset(world, c.var.userId, c.req.param('key'))
    // The revision comes from the query as text, and `checkRevision` converts it, so '3' matches
    // 3. If it is missing, it becomes NaN, which equals no revision, and the record stays.
    removeRecord(world, c.var.userId, { dataset, id: c.req.param('id'), revision: c.req.query('revision') })
    return c.json({ message: 'ok' })
  })
  return routes
}
