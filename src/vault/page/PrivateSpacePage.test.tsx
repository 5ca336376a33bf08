/*
 * Tests the private space page and the vault code behind it against a test server, from setup and
 * unlocking to automatic locking. Most tests sign in, create a vault with a PIN, render the page
 * and act through its buttons, then check the vault store or ask the server again. Fake timers let
 * minutes pass at once. Stores, localStorage and the transfer flag live outside the page, so they
 * survive an unmount within a test and are reset after each one.
 */
import { Capacitor } from '@capacitor/core'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { signInTo } from '@/core/session/testSession'
import { bytesToBase64 } from '@/core/text/base64'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { AuthApi } from '@/services/AuthApi'
import { createTestServer } from '../../../server/testServer'
import { VaultApi } from '../api/VaultApi'
import { bindBiometric } from '../biometric/biometricBinding'
import { setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { setVaultTransferActive } from '../session/vaultLocks'
import { renewRecoveryCode, saveVaultSecret } from '../settings/saveVaultSecret'
import { vaultPages } from '../space/vaultPages'
import { setUpVault } from '../unlock/setUpVault'
import { markCodeUnsaved } from '../unlock/unsavedCode'
import { PrivateSpacePage } from './PrivateSpacePage'

/**
 * Each digit is one click on the keypad. No button confirms the entry, so its length matters.
 */
const PIN = '123456'
/**
 * The getter itself, not a snapshot: each call of store() reads the current state.
 */
const store = usePrivacyVaultStore.getState

/**
 * The account gets its password only after signing in, so the user object is older than the
 * password and hasPassword is added by hand.
 */
async function signIn() {
  const server = createTestServer()
  const user = await signInTo(server)
  await AuthApi.updatePassword({ currentPassword: '', newPassword: 'Password1' })
  return { server, auth: { user: { ...user, hasPassword: true } } as unknown as AuthContextValue }
}

/**
 * A vault without a PIN is opened with the login password, so that unlock comes before setUpVault.
 * The session returned here therefore stems from the time before the PIN, and some tests use its
 * token. The page isn't involved and starts out locked.
 */
async function startWithPin() {
  const { server, auth } = await signIn()
  const session = await VaultApi.unlockVault({ accountPassword: 'Password1' })
  const { masterKey, recoveryCode } = await setUpVault({ passcode: PIN })
  // Marks the recovery code as saved. With an unsaved code, the page would show that code after
  // the PIN instead of the files.
  markCodeUnsaved(false)
  return { server, auth, session, masterKey, recoveryCode }
}

const open = (auth: AuthContextValue) =>
  render(
    <AuthContext value={auth}>
      <PrivateSpacePage />
    </AuthContext>,
  )
const type = async (pin: string) => {
  for (const digit of pin) fireEvent.click(await screen.findByRole('button', { name: `数字 ${digit}` }))
}
/**
 * This is the text of an empty image list, so it proves that the space is open only as long as the
 * test has added no images.
 */
const unlocked = () => screen.findByText('在网盘中把图片设为隐私后会显示在这里')
/**
 * The getter has to be replaced before the event is sent, because listeners read document.hidden
 * when they are called.
 */
const showApp = (isShown: boolean) =>
  act(() => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown)
    document.dispatchEvent(new Event('visibilitychange'))
  })
/**
 * Moves the timers and the clock together. Compare vi.setSystemTime, which changes the clock
 * without firing timers.
 */
const pass = (seconds: number) => act(() => void vi.advanceTimersByTime(seconds * 1000))

beforeEach(() => void vi.useFakeTimers())
// The page is unmounted first, so that no mounted component reacts while the stores are emptied.
// The transfer flag must be reset too, or it would lengthen the time limits in the next test.
afterEach(() => {
  cleanup()
  clearAtSessionEnd('vault')
  setVaultTransferActive(false)
  vi.useRealTimers()
  vi.restoreAllMocks()
  localStorage.clear()
})

// The stages share one vault, and all but one end with the space locked, so that the next can
// enter the PIN again.
test('the space locks when idle, when the app is left, and a minute after the page is left', async () => {
  const { auth } = await startWithPin()
  const page = open(auth)
  const enter = async () => {
    await type(PIN)
    await unlocked()
  }
  await enter()
  pass(175)
  // The touch happens outside this page, for example in the image viewer.
  fireEvent.pointerDown(document.body)
  // 350 seconds have passed since entering but only 175 since the touch, so the touch has
  // restarted the count. With 15 more it is 190, which is over the limit.
  pass(175)
  expect(store().unlocked).toBe(true)
  pass(15)
  expect(store().unlocked).toBe(false)

  await enter()
  // The test DOM plays no media, so a playing video is imitated by fixing the two properties.
  const video = document.body.appendChild(document.createElement('video'))
  Object.defineProperties(video, { paused: { value: false }, currentSrc: { value: 'blob:film' } })
  // Far beyond the idle limit, but a playing video counts as use. Once it is removed, 200 seconds
  // are enough to lock.
  pass(400)
  expect(store().unlocked).toBe(true)
  video.remove()
  pass(200)
  expect(store().unlocked).toBe(false)

  await enter()
  // A transfer extends the idle time but doesn't suspend it: the space is open after 1700 seconds
  // and locked after 1810.
  setVaultTransferActive(true)
  pass(1700)
  expect(store().unlocked).toBe(true)
  pass(110)
  expect(store().unlocked).toBe(false)
  setVaultTransferActive(false)

  await enter()
  // Hiding the app locks at once, without any time to return.
  showApp(false)
  expect(store().unlocked).toBe(false)
  showApp(true)

  await enter()
  page.unmount()
  // Returning after 50 seconds is within the minute, so the files appear without a PIN.
  pass(50)
  const again = open(auth)
  await unlocked()
  again.unmount()
  // Hiding the app also locks when the page is already closed and its minute is still running.
  showApp(false)
  expect(store().unlocked).toBe(false)
  showApp(true)

  const last = open(auth)
  await enter()
  last.unmount()
  // The transfer starts after the page was left and keeps the space open beyond the minute. When
  // it ends, another 60 seconds lock the space.
  setVaultTransferActive(true)
  pass(90)
  expect(store().unlocked).toBe(true)
  setVaultTransferActive(false)
  pass(60)
  expect(store().unlocked).toBe(false)

  // The audio player has its own page, so the user leaves this one.
  const listening = open(auth)
  await enter()
  listening.unmount()
  const current = { id: 'a', url: '', filename: 'a.mp3', resolveUrl: async () => '' }
  useAudioPlayerStore.setState({ isPlaying: true, current })
  // 250 seconds exceed both the minute after leaving and the idle limit, so only the playing audio
  // keeps the space open. The same time is then spent on the reopened page.
  pass(250)
  const back = open(auth)
  await unlocked()
  pass(250)
  expect(store().unlocked).toBe(true)
  back.unmount()
  useAudioPlayerStore.setState({ isPlaying: false })
  pass(60)
  expect(store().unlocked).toBe(false)

  const left = open(auth)
  await enter()
  left.unmount()
  pass(30)
  // A phone may set its clock back when the network corrects it.
  vi.setSystemTime(Date.now() - 2000)
  // Since leaving, the timers have run for 63 seconds, while the clock shows 30 - 2 + 33 = 61. A
  // timer set for 60 seconds sees only 58 on the clock, so a check that finds time left has to be
  // repeated, or the space would stay open.
  pass(33)
  expect(store().unlocked).toBe(false)
})

test('a private folder is shown above the files of every tab, and can be renamed and deleted', async () => {
  const { auth } = await startWithPin()
  open(auth)
  await type(PIN)
  const press = async (role: string, name: string) => fireEvent.click(await screen.findByRole(role, { name }))
  // Creating and renaming use a dialog with the same label and button, so one helper serves both.
  const writeName = async (name: string) => {
    fireEvent.change(await screen.findByLabelText('文件夹名称'), { target: { value: name } })
    await press('button', '确定')
  }
  await press('button', '新建文件夹')
  await writeName('证件')
  await press('button', '证件 更多操作')
  await press('menuitem', '重命名')
  await writeName('票据')
  // The folder was created on the images tab. Finding it here shows that folders don't depend on
  // the tab.
  await press('tab', '音频')
  await press('button', '票据 更多操作')
  await press('menuitem', '删除')
  // The role tells this button of the confirmation apart from the menu item with the same name.
  await press('button', '删除')
  await waitFor(() => expect(screen.queryByText('票据')).toBeNull())
})

test('after the device has slept, the first touch or the return to the page locks the space', async () => {
  const { auth } = await startWithPin()
  const page = open(auth)
  await type(PIN)
  await unlocked()
  // Only the clock jumps and no timer fires, as when a device sleeps. The touch would normally
  // prolong the session, so the elapsed time has to be checked before the touch is counted.
  vi.setSystemTime(Date.now() + 200_000)
  fireEvent.pointerDown(screen.getByText('在网盘中把图片设为隐私后会显示在这里'))
  expect(store().unlocked).toBe(false)

  await type(PIN)
  await unlocked()
  page.unmount()
  vi.setSystemTime(Date.now() + 61_000)
  open(auth)
  // There is no wait before this check: opening the page must itself notice that 61 seconds have
  // passed.
  expect(store().unlocked).toBe(false)
})

test('an unlock response that arrives after the app was left does not open the space', async () => {
  const { server, auth } = await startWithPin()
  open(auth)
  // The request succeeds, only 100 ms later, which leaves time to hide the app in between.
  server.fail({ path: '/privacy/vault/unlock', delay: 100 })
  await type(PIN)
  await screen.findByText('正在解锁...')
  showApp(false)
  showApp(true)
  expect(screen.queryByText('正在解锁...')).toBeNull()
  // Waits well beyond the delay, so that the late response has arrived before the store is
  // checked.
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(store()).toMatchObject({ unlocked: false, vaultToken: null })
})

test.each(['the response is lost', 'the page is reloaded'])('a new recovery code is shown when %s', async (what) => {
  const { server, auth } = await signIn()
  const isLost = what === 'the response is lost'
  // With applied and drop, the server carries out the setup but its answer is lost. This happens
  // once, so later requests get through.
  if (isLost) server.fail({ path: '/privacy/vault/setup', drop: true, applied: true, times: 1 })
  open(auth)
  fireEvent.change(await screen.findByPlaceholderText('登录密码'), { target: { value: 'Password1' } })
  fireEvent.click(screen.getByRole('button', { name: '解锁' }))
  for (const label of ['设置密码', '再次输入'])
    fireEvent.change(await screen.findByLabelText(label), { target: { value: PIN } })
  fireEvent.click(screen.getByRole('button', { name: '继续' }))
  // The PIN is already in force on the server, so the page asks for it instead of repeating the
  // setup.
  if (isLost) await screen.findByText('隐私空间已设置好密码，请用它解锁')
  else {
    await screen.findByText('请保存恢复码')
    // Unmounting and rendering again stands for a reload. What is in localStorage remains.
    cleanup()
    open(auth)
  }
  await type(PIN)
  await screen.findByText('请保存恢复码')
  const code = screen.getByRole('button', { name: /复制恢复码/ }).textContent
  fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: '进入隐私空间' }))
  await unlocked()
  // The server accepts the code that was displayed, so the page hasn't shown one that was
  // generated but never stored.
  expect(await VaultApi.recoveryUnlock(code)).toHaveProperty('recoveryEnvelope')
  // Locks the space again. This time the PIN leads straight to the files, because the code has
  // been confirmed as saved.
  act(() => store().clear())
  await type(PIN)
  await unlocked()
})

test('a refused setup does not replace the recovery code that another device has saved', async () => {
  const { auth, recoveryCode } = await startWithPin()
  // The vault already has a PIN, so the server rejects this setup. The code generated for it must
  // not be kept as an unsaved one, which is why the PIN below has to open the files directly.
  await expect(setUpVault({ passcode: '654321' })).rejects.toThrow()
  open(auth)
  await type(PIN)
  await unlocked()
  expect(await VaultApi.recoveryUnlock(recoveryCode)).toHaveProperty('recoveryEnvelope')
})

test('after too many wrong PINs the recovery code allows setting a new PIN, which works at once', async () => {
  const { masterKey, recoveryCode } = await startWithPin()
  for (let tries = 0; tries < 5; tries += 1)
    await expect(VaultApi.unlockVault({ passcode: '000000' })).rejects.toThrow()
  // Even the right PIN is refused now, which shows that the wrong attempts have blocked this way
  // in.
  await expect(VaultApi.unlockVault({ passcode: PIN })).rejects.toThrow('15 分钟')
  const { token } = await VaultApi.recoveryUnlock(recoveryCode)
  // No page is rendered here, so the test supplies the master key and the token that an unlock
  // would have left behind.
  await setVaultMasterKey(masterKey)
  store().setToken(token)
  await saveVaultSecret({ passcode: '654321' })
  // Setting the new PIN also ends the block, otherwise this call would be refused like the one
  // above.
  expect(await VaultApi.unlockVault({ passcode: '654321' })).toHaveProperty('keyEnvelope')
})

test('a new recovery code is returned and works, even if the first response was lost', async () => {
  const { server, session, masterKey } = await startWithPin()
  await setVaultMasterKey(masterKey)
  store().setToken(session.token)
  // The server stores the new envelope but the answer is lost once. The code returned below has to
  // match what the server holds in the end.
  server.fail({ path: '/privacy/vault/keys/rewrap', drop: true, applied: true, times: 1 })
  const code = await renewRecoveryCode()
  expect(await VaultApi.recoveryUnlock(code)).toHaveProperty('recoveryEnvelope')
})

test('if another device has changed the unlock method, the page asks for the new one at once', async () => {
  const { auth } = await startWithPin()
  open(auth)
  await screen.findByText('数字密码')
  // Plays the other device by calling the API directly, so the open page learns nothing of the
  // change. The envelope is sent back unchanged, as only the unlock method matters here.
  const { token, keyEnvelope } = await VaultApi.unlockVault({ passcode: PIN })
  await apiClient.postWithVault('/privacy/vault/keys/rewrap', token, { pattern: '0-1-2-5', keyEnvelope })
  await type(PIN)
  await screen.findByText('解锁方式已改为图形密码')
  await screen.findByRole('img', { name: '图形密码' })
})

test('the space locks when the server refuses its token, also in a request for web pages', async () => {
  await startWithPin()
  // A token that the server never issued, so it is refused like an expired one.
  store().setToken('forgotten')
  await expect(vaultPages.list(null)).rejects.toThrow('请重新解锁')
  expect(store().vaultToken).toBeNull()
})

test('the device stores neither the PIN, the recovery code and the token nor the last user’s space', async () => {
  const { auth, recoveryCode } = await startWithPin()
  open(auth)
  await type(PIN)
  await unlocked()
  const kept = JSON.stringify([localStorage, sessionStorage].map((area) => Object.entries(area)))
  // Makes sure that something about the vault is stored at all. Without this, the checks for
  // secrets would also pass on empty storage.
  expect(kept).toContain('passcode')
  for (const secret of [PIN, recoveryCode, store().vaultToken!]) expect(kept).not.toContain(secret)
  cleanup()
  clearAtSessionEnd('vault')
  expect(store()).toMatchObject({ status: null, vaultToken: null, unlocked: false })
})

/** Simulates a phone that stores the keys for unlocking by fingerprint. */
async function createPhone() {
  const rsa = (name: string, usages: KeyUsage[]) =>
    crypto.subtle.generateKey(
      { name, modulusLength: 2048, publicExponent: new Uint8Array([1, 0, 1]), hash: 'SHA-256' },
      true,
      usages,
    ) as Promise<CryptoKeyPair>
  const publicKeyOf = async ({ publicKey }: CryptoKeyPair) =>
    bytesToBase64(new Uint8Array(await crypto.subtle.exportKey('spki', publicKey)))
  const wrapKey = await rsa('RSA-OAEP', ['encrypt', 'decrypt'])
  // The tests replace signKey and answer on this object, so the plugin methods below read them at
  // each call.
  const phone = {
    signKey: await rsa('RSASSA-PKCS1-v1_5', ['sign', 'verify']),
    prompts: 0,
    // A new key pair stands for the changed fingerprints. The public key registered when binding
    // no longer matches the phone's.
    addFinger: async () => {
      phone.signKey = await rsa('RSASSA-PKCS1-v1_5', ['sign', 'verify'])
    },
    // The token is the time in milliseconds, a dot and the signature of that time in base64.
    answer: async (): Promise<{ token: string }> => {
      const time = String(Date.now())
      const signature = await crypto.subtle.sign(
        'RSASSA-PKCS1-v1_5',
        phone.signKey.privateKey,
        new TextEncoder().encode(time),
      )
      return { token: `${time}.${bytesToBase64(new Uint8Array(signature))}` }
    },
  }
  const fromBase64 = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))
  // The key for wrapping stays the same, even after resetWrapKey. Only the signature key changes
  // in these tests.
  const wrap = { publicKey: await publicKeyOf(wrapKey), keyId: 'key-1' }
  Object.assign(nativePlugins, {
    biometric: {
      authenticate: () => {
        phone.prompts += 1
        return phone.answer()
      },
      getPublicKey: async () => ({ publicKey: await publicKeyOf(phone.signKey) }),
      getWrapPublicKey: async () => wrap,
      resetWrapKey: async () => wrap,
      // Simulates an old version of the phone app, which can't wrap the key. The web code does it then.
      wrapVaultKey: async () => Promise.reject(new Error('not implemented')),
      // Undoes the wrapping that the web code did with the public key. It works only if both sides
      // use RSA-OAEP with SHA-256.
      unwrapVaultKey: async ({ ciphertextB64 }: { ciphertextB64: string }) => {
        const bytes = await crypto.subtle.decrypt('RSA-OAEP', wrapKey.privateKey, fromBase64(ciphertextB64))
        return { masterKeyB64: bytesToBase64(new Uint8Array(bytes)), keyId: wrap.keyId }
      },
    },
  })
  // Makes the code believe that it runs in the Android app. Both spies are restored after the
  // test, so the others run as on the web.
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android')
  return phone
}

test('the fingerprint dialog opens by itself; after the phone’s fingerprints have changed, the PIN is required first', async () => {
  const phone = await createPhone()
  const { auth, session, masterKey } = await startWithPin()
  // Binding needs an unlocked vault, so the key and the token are set first and cleared again
  // afterwards.
  await setVaultMasterKey(masterKey)
  store().setToken(session.token)
  await bindBiometric()
  store().clear()

  open(auth)
  // No PIN was typed: the fingerprint dialog has opened and answered without a click.
  await unlocked()
  act(() => store().clear())

  phone.answer = () => Promise.reject(Object.assign(new Error('cancel'), { code: '10' }))
  await screen.findByText('数字密码')
  // Cancelling the dialog is the user's choice, so the PIN pad appears without an error message.
  expect(screen.getByRole('alert').textContent).toBe('')

  cleanup()
  phone.prompts = 0
  await phone.addFinger()
  open(auth)
  await screen.findByText('指纹绑定已失效，请用图形密码解锁一次（解锁后会自动修复指纹）')
  // The page has to notice the changed key before it opens a dialog, whose answer would be
  // useless.
  expect(phone.prompts).toBe(0)
  await type(PIN)
  await unlocked()
  // The mark is removed once the binding has been renewed, which happens in the background after
  // the PIN.
  await waitFor(() => expect(localStorage.getItem('vault_rebind_pending')).toBeNull())
})

test('on Android screenshots are blocked, and the space stays covered in the task switcher', async () => {
  await createPhone()
  const calls: string[] = []
  // Records each call as text, for example "secure true", or just "hide" when there are no
  // options.
  const note = (name: string) => async (options?: { enabled: boolean }) =>
    void calls.push(`${name} ${options?.enabled ?? ''}`.trim())
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true)
  Object.assign(nativePlugins, {
    privacyScreen: { setSecure: note('secure'), setCover: note('cover'), hide: note('hide') },
  })
  const { auth } = await startWithPin()
  const page = open(auth)
  await type(PIN)
  await unlocked()
  showApp(false)
  expect(store().unlocked).toBe(false)
  // The protection is switched on once, and unlocking adds no further call. Hiding the app adds
  // the cover.
  expect(calls).toEqual(['secure true', 'cover false', 'cover true'])
  showApp(true)
  await waitFor(() => expect(calls.slice(3)).toEqual(['cover false', 'hide']))
  page.unmount()
  // Leaving the page takes the protection off at once, as no wait precedes this check.
  expect(calls.slice(5)).toEqual(['cover false', 'secure false', 'hide'])
})

test('if the fingerprint dialog does not respond, the PIN is requested', async () => {
  const phone = await createPhone()
  const { auth, session, masterKey } = await startWithPin()
  await setVaultMasterKey(masterKey)
  store().setToken(session.token)
  await bindBiometric()
  store().clear()
  // A promise that never settles, so only a time limit on the page can end the wait.
  phone.answer = () => new Promise(() => {})
  open(auth)
  // The dialog must have been requested before the clock moves, or the 30 seconds would pass
  // before the page starts to count.
  await waitFor(() => expect(phone.prompts).toBe(1))
  pass(30)
  await screen.findByText('指纹验证没有响应，请用密码解锁（下次进入隐私空间会自动重试指纹）')
  await type(PIN)
  await unlocked()
})
