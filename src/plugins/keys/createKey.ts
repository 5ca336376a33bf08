import { ApiKeysApi, type CreatedApiKey } from '@/services/ApiKeysApi'

const LEFT_OVER = '没有收到密钥。列表里可能多出一个没人见过的，请稍后撤销它再重新创建'

/** A key is seen only in the answer that brings it. One whose answer was lost would stay valid unseen: it is revoked. */
export async function createKey(name: string): Promise<CreatedApiKey> {
  const known = new Set((await ApiKeysApi.list()).map(({ id }) => id))
  const revokeUnseen = async () => {
    const unseen = (await ApiKeysApi.list()).filter((key) => key.isActive && key.name === name && !known.has(key.id))
    await Promise.all(unseen.map(({ id }) => ApiKeysApi.revoke(id)))
    return undefined
  }
  return ApiKeysApi.create({ name }, revokeUnseen, LEFT_OVER)
}
