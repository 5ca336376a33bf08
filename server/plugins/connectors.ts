/** A user's connections to other platforms. For tests, credentials that begin with "bad" are refused. */
import { Hono } from 'hono'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { CONNECTOR_VENDORS, type ConnectorVendor } from './connectorVendors.ts'
import { decryptSecret, encryptSecret } from './secrets.ts'

interface ConnectionFields {
  vendor: string
  name: string
  enabled: boolean
  /** Encrypted. */
  credentials: string
  configuredFields: string[]
  lastProbeOk?: boolean
  lastProbeError?: string
}
type Credentials = Record<string, string>

export const connectionsOf = (world: World) => world.records.table<ConnectionFields>('connectors')

export const describeConnection = ({
  credentials: _credentials,
  userId: _userId,
  ...connection
}: ConnectionFields & Stored) => connection

export const keepCredentials = (world: World, credentials: Credentials) => ({
  credentials: encryptSecret(world, credentials),
  configuredFields: Object.keys(credentials),
  lastProbeOk: true,
  lastProbeError: undefined,
})

const failureOf = (credentials: Credentials): string | undefined =>
  Object.values(credentials).some((value) => value.startsWith('bad')) ? '凭证无效，请检查后重试' : undefined

function readCredentials({ credentialFields }: ConnectorVendor, given: unknown): Credentials {
  const typed = (given ?? {}) as Record<string, unknown>
  const credentials = Object.fromEntries(
    credentialFields.map(({ key }) => [key, asText(typed[key]).trim()]).filter(([, value]) => value),
  ) as Credentials
  const missing = credentialFields.find(({ key, required }) => required && !credentials[key])
  if (missing) throw badRequest(`请填写${missing.label}`)
  const failure = failureOf(credentials)
  if (failure) throw badRequest(failure)
  return credentials
}

function vendorOf(key: unknown): ConnectorVendor {
  const vendor = CONNECTOR_VENDORS.find((each) => each.vendor === key)
  if (!vendor) throw notFound('平台')
  return vendor
}

export function connectorRoutes(world: World) {
  const table = connectionsOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '连接')
  return new Hono<SignedIn>()
    .get('/vendors', (c) => c.json(CONNECTOR_VENDORS))
    .get('/', (c) => c.json(table.all(c.var.userId).map(describeConnection)))
    .post('/', async (c) => {
      const body = await readBody(c)
      const vendor = vendorOf(body.vendor)
      const name = asText(body.name).trim()
      if (!name) throw badRequest('请填写名称')
      if (table.all(c.var.userId).some((each) => each.vendor === vendor.vendor && each.name === name))
        throw new ApiError(409, '该名称已存在', 'CONNECTOR_NAME_DUPLICATED')
      const credentials = keepCredentials(world, readCredentials(vendor, body.credentials))
      const connection = table.insert(c.var.userId, { vendor: vendor.vendor, name, enabled: true, ...credentials })
      return c.json(describeConnection(connection), 201)
    })
    .patch('/:id', async (c) => {
      const connection = find(c.var.userId, c.req.param('id'))
      const { enabled, credentials } = await readBody(c)
      const changes = {
        ...(typeof enabled === 'boolean' && { enabled }),
        ...(credentials !== undefined &&
          keepCredentials(world, readCredentials(vendorOf(connection.vendor), credentials))),
      }
      return c.json(describeConnection(table.update(connection, changes)))
    })
    .post('/:id/probe', (c) => {
      const connection = find(c.var.userId, c.req.param('id'))
      const error = failureOf(decryptSecret<Credentials>(world, connection.credentials))
      table.update(connection, { lastProbeOk: !error, lastProbeError: error })
      return c.json({ ok: !error, error })
    })
    .delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}
