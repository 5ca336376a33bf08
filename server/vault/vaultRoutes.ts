/**
 * The private space: how it is set up, unlocked and turned off. The server gives out the encrypted key only for the
 * right PIN or another proof.
 */
import { Hono } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { filesWithWords } from '../media/uploadedFiles.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { listedFilesOf } from './privateFiles.ts'
import { deletePrivatePage } from './privatePages.ts'
import { deletePrivateFile, vaultFileRoutes, vaultMigrationRoutes, vaultToggleRoute } from './vaultFiles.ts'
import { privatePagesOf, vaultFolderRoutes, vaultFoldersOf } from './vaultFolders.ts'
import { vaultsOf, type VaultDevice } from './vaults.ts'
import {
  checkProof,
  checkRecoveryCode,
  checkSecret,
  readEnvelope,
  readNewSecret,
  readRecoveryCode,
  readSigningKey,
  resetSecretAttempts,
} from './vaultSecrets.ts'
import { closeVault, openVault, requireOpenVault, requireProof } from './vaultTokens.ts'
import { vaultUploadRoutes } from './vaultUploadRoutes.ts'

/** The app sends this word after the user has confirmed that all private files should be deleted. */
const PURGE_WORD = 'DELETE_ALL_PRIVATE_FILES'

const OK = { message: 'ok' }

export function vaultRoutes(world: World) {
  const vaults = vaultsOf(world)
  const countFiles = (userId: string) => listedFilesOf(world, userId).length + privatePagesOf(world, userId).length
  const hasWords = (userId: string) => {
    const withWords = filesWithWords(world, userId)
    const fileIds = [
      ...listedFilesOf(world, userId),
      ...privatePagesOf(world, userId).map(({ fileId }) => ({ id: fileId })),
    ]
    return fileIds.some(({ id }) => withWords.has(id ?? ''))
  }
  const deviceId = (header: string | undefined) => {
    if (!header) throw badRequest('缺少设备标识')
    return header
  }
  const devicesOf = (userId: string) => vaults.find(userId)?.devices ?? []
  const changeDevice = (userId: string, id: string, device: VaultDevice | undefined) => {
    const others = devicesOf(userId).filter((one) => one.id !== id)
    vaults.change(userId, { devices: device ? [...others, device] : others })
  }
  const close = (userId: string) => {
    // The names of the folders can only be read with the key that is deleted now, so the folders are deleted, too.
    for (const folder of vaultFoldersOf(world).all(userId)) vaultFoldersOf(world).remove(folder)
    vaults.remove(userId)
    closeVault(world, userId)
  }

  const routes = new Hono<SignedIn>()
    .get('/status', (c) => {
      const { userId } = c.var
      const vault = vaults.find(userId)
      const device = vault?.devices.find(({ id }) => id === c.req.header('X-Device-Id'))
      return c.json({
        enabled: !!vault,
        methods: vault ? [vault.method] : [],
        biometricAvailable: 'android',
        biometricEnabled: !!device,
        hasBiometricKey: !!device?.wrapped,
        biometricPublicKey: device?.signingKey ?? null,
        privacyFileCount: countFiles(userId),
        hasWords: hasWords(userId),
      })
    })
    .post('/setup', async (c) => {
      const body = await readBody(c)
      const { userId } = c.var
      requireProof(world, c.var)
      const vault = {
        ...(await readNewSecret(body)),
        keyEnvelope: readEnvelope(body.keyEnvelope),
        recovery: await readRecoveryCode(body.recoveryCode),
        recoveryEnvelope: readEnvelope(body.recoveryEnvelope),
        devices: [],
      }
      if (vaults.find(userId)) throw new ApiError(409, '隐私空间已经设置过密码', 'VAULT_EXISTS')
      vaults.create(userId, vault)
      return c.json(OK, 201)
    })
    .post('/unlock', async (c) => {
      const body = await readBody(c)
      const vault = vaults.find(c.var.userId)
      await checkSecret(world, c.var.userId, vault, body)
      return c.json({ ...openVault(world, c.var), keyEnvelope: vault?.keyEnvelope })
    })
    .post('/unlock/biometric', async (c) => {
      const body = await readBody(c)
      const vault = vaults.find(c.var.userId)
      const device = vault?.devices.find(({ id }) => id === c.req.header('X-Device-Id'))
      const lastProofAt = checkProof(device, body.biometricToken)
      changeDevice(c.var.userId, device!.id, { ...device!, lastProofAt })
      const { wrapped } = device!
      return c.json({
        ...openVault(world, c.var),
        keyEnvelope: vault?.keyEnvelope,
        deviceWrappedMk: wrapped?.deviceId === body.deviceId ? wrapped?.wrappedMk : undefined,
      })
    })
    .post('/recovery/unwrap', async (c) => {
      const { code } = await readBody(c)
      const vault = vaults.find(c.var.userId)
      await checkRecoveryCode(world, c.var.userId, vault, code)
      return c.json({ ...openVault(world, c.var), recoveryEnvelope: vault?.recoveryEnvelope })
    })

  routes.route('/', vaultToggleRoute(world))
  routes.use(requireOpenVault(world))
  return routes
    .get('/keys', (c) => c.json({ keyEnvelope: vaults.find(c.var.userId)?.keyEnvelope }))
    .post('/keys/rewrap', async (c) => {
      const body = await readBody(c)
      const { userId } = c.var
      if (!vaults.find(userId)) throw badRequest('端到端加密尚未初始化')
      const hasNewSecret = body.passcode !== undefined || body.pattern !== undefined
      const hasNewCode = body.recoveryCode !== undefined
      if (!hasNewSecret && !hasNewCode) throw badRequest('缺少新的密码或恢复码')
      // A request for a new recovery code also contains a key envelope. It may be outdated, because another device may
      // have changed the PIN meanwhile. So it is only stored if the request also sets a new PIN or pattern.
      vaults.change(userId, {
        ...(hasNewSecret && { ...(await readNewSecret(body)), keyEnvelope: readEnvelope(body.keyEnvelope) }),
        ...(hasNewCode && {
          recovery: await readRecoveryCode(body.recoveryCode),
          recoveryEnvelope: readEnvelope(body.recoveryEnvelope),
        }),
      })
      if (hasNewSecret) {
        resetSecretAttempts(world, userId)
        // Locks the space on the user's other devices. Somebody who has unlocked it there with the old secret could
        // otherwise set another one.
        closeVault(world, userId, c.var.sessionId)
      }
      return c.json(OK)
    })
    .post('/biometric', async (c) => {
      const body = await readBody(c)
      const id = deviceId(c.req.header('X-Device-Id'))
      const known = devicesOf(c.var.userId).find((device) => device.id === id)
      const device = body.enabled
        ? { ...known, id, signingKey: readSigningKey(body.publicKey), lastProofAt: known?.lastProofAt ?? 0 }
        : undefined
      changeDevice(c.var.userId, id, device)
      return c.json(OK)
    })
    .post('/device-keys', async (c) => {
      const body = await readBody(c)
      const id = deviceId(c.req.header('X-Device-Id'))
      const device = devicesOf(c.var.userId).find((one) => one.id === id)
      if (!device) throw badRequest('这台设备还没有开启指纹解锁')
      const wrapped = {
        deviceId: asText(body.deviceId),
        publicKey: asText(body.publicKey),
        wrappedMk: asText(body.wrappedMk),
      }
      if (!wrapped.deviceId || !wrapped.wrappedMk) throw badRequest('设备密钥格式不正确')
      changeDevice(c.var.userId, id, { ...device, wrapped })
      return c.json(OK)
    })
    .delete('/device-keys/:id', (c) => {
      const device = devicesOf(c.var.userId).find(({ wrapped }) => wrapped?.deviceId === c.req.param('id'))
      if (device) changeDevice(c.var.userId, device.id, { ...device, wrapped: undefined })
      return c.json(OK)
    })
    .post('/disable', (c) => {
      const count = countFiles(c.var.userId)
      if (count) throw new ApiError(409, `隐私空间还有 ${count} 个文件，请先全部移出`, 'VAULT_NOT_EMPTY')
      close(c.var.userId)
      return c.json(OK)
    })
    .post('/disable/purge', async (c) => {
      if ((await readBody(c)).confirm !== PURGE_WORD) throw badRequest('缺少确认')
      const { userId } = c.var
      const files = listedFilesOf(world, userId)
      const pages = privatePagesOf(world, userId)
      const deletedFolders = vaultFoldersOf(world).all(userId).length
      for (const file of files) await deletePrivateFile(world, file)
      for (const page of pages) await deletePrivatePage(world, page)
      close(userId)
      world.records.eraseTraces()
      const deletedFiles = files.length + pages.length
      return c.json({ deletedFiles, deletedFolders, removedObjects: deletedFiles })
    })
    .route('/files', vaultFileRoutes(world))
    .route('/files', vaultUploadRoutes(world))
    .route('/folders', vaultFolderRoutes(world))
    .route('/', vaultMigrationRoutes(world))
}
