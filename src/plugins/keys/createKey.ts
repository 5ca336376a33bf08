import { ApiKeysApi, type CreatedApiKey } from '@/services/ApiKeysApi'

const UNSEEN_KEY_NOTICE = '没有收到密钥。列表里可能多出一个没人见过的，请稍后撤销它再重新创建'

/** Creates a key. If the response is lost, the key is revoked: it would stay valid although nobody has seen it. */
export async function createKey(name: string): Promise<CreatedApiKey> {
  const known = new Set((await ApiKeysApi.list()).map(({ id }) => id))
  const revokeUnseen = async () => {
    const unseen = (await ApiKeysApi.list()).filter((key) => key.isActive && key.name === name && !known.has(key.id))
    await Promise.all(unseen.map(({ id }) => ApiKeysApi.revoke(id)))
    return undefined
  }
  return ApiKeysApi.create({ name }, revokeUnseen, UNSEEN_KEY_NOTICE)
}
