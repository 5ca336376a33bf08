/**
 * API keys with which other programs read and write a user's records. Only the hash of a key is stored, so the key
 * itself is shown only once.
 */
import { createHash, randomBytes } from 'node:crypto'
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface ApiKey {
  name: string
  hash: string
  isActive: boolean
  lastUsedAt?: string
}

const MAX_NAME_LENGTH = 50

const apiKeysOf = (world: World) => world.records.table<ApiKey>('apiKeys')

/** A plain hash is safe here, because the keys are long and random. */
const hashOf = (key: string) => createHash('sha256').update(key).digest('hex')

/** The user to whom a key belongs, or `undefined` when it is unknown or revoked. */
export function ownerOfApiKey(world: World, authorization = ''): string | undefined {
  const hash = hashOf(authorization.replace(/^Bearer\s+/i, ''))
  const key = apiKeysOf(world)
    .ofAllUsers()
    .find((each) => each.isActive && each.hash === hash)
  if (key) apiKeysOf(world).update(key, { lastUsedAt: new Date().toISOString() })
  return key?.userId
}

const describe = ({ id, name, isActive, createdAt, lastUsedAt }: ApiKey & Stored) => ({
  id,
  name,
  isActive,
  createdAt,
  lastUsedAt,
})

export function apiKeyRoutes(world: World) {
  const table = apiKeysOf(world)
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(table.all(c.var.userId).reverse().map(describe)))
    .post('/', async (c) => {
      const name = asText((await readBody(c)).name).trim()
      if (!name) throw badRequest('请输入 API Key 名称')
      if (name.length > MAX_NAME_LENGTH) throw badRequest(`名称最多 ${MAX_NAME_LENGTH} 个字符`)
      const key = `lxj_${randomBytes(32).toString('base64url')}`
      const { id } = table.insert(c.var.userId, { name, hash: hashOf(key), isActive: true })
      return c.json({ id, name, key }, 201)
    })
    .delete('/:id', (c) => {
      table.update(findOwn(table, c.var.userId, c.req.param('id'), 'API Key'), { isActive: false })
      return c.json({ message: 'ok' })
    })
}
